package com.pelnora.quorvel12;

import static com.pelnora.quorvel12.Answers.answer;
import static com.pelnora.quorvel12.Answers.answerLater;
import static com.pelnora.quorvel12.Answers.carryOut;
import static com.pelnora.quorvel12.Answers.valueOf;

import android.content.ClipData;
import android.content.ClipboardManager;
import android.content.Context;
import android.content.Intent;
import android.content.SharedPreferences;
import android.content.res.Configuration;
import android.os.Build;
import android.security.NetworkSecurityPolicy;
import android.webkit.WebSettings;
import android.webkit.WebView;
import androidx.activity.OnBackPressedCallback;
import com.getcapacitor.JSObject;
import com.getcapacitor.PermissionState;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;
import com.getcapacitor.annotation.Permission;
import com.getcapacitor.annotation.PermissionCallback;
import com.google.firebase.messaging.FirebaseMessaging;
import com.google.mlkit.vision.text.Text;
import java.util.Base64;
import java.util.function.Consumer;

/**
 * What the page asks of the phone, and what it hears from it. The page's side, which says what each method is for, is
 * src/platform/android/host.ts; what needs a decision is decided there.
 */
@CapacitorPlugin(
    name = "QuorvelHost",
    permissions = {
        @Permission(alias = QuorvelHost.NOTIFICATIONS, strings = { "android.permission.POST_NOTIFICATIONS" }),
        @Permission(alias = QuorvelHost.GALLERY, strings = { "android.permission.WRITE_EXTERNAL_STORAGE" })
    }
)
public class QuorvelHost extends Plugin {

    static final String NOTIFICATIONS = "notifications";
    static final String GALLERY = "gallery";

    /** The one with the open page, for the service that receives push messages. */
    private static volatile QuorvelHost open;

    private final Inbox<String> links = new Inbox<>(link -> send("link", link));
    private final Inbox<JSObject> openedMessages = new Inbox<>(message -> send("pushOpened", message));
    private final Inbox<Intent> shares = new Inbox<>(share -> read(share, read -> send("sharedText", read)));

    private DeviceChannel device;
    private Notifications notifications;
    private NotificationSound notificationSound;
    private PageFrame frame;
    private volatile boolean isVisible;

    /** The bridge hands over the intent that started the application right after this, as it does with later ones. */
    @Override
    public void load() {
        device = new DeviceChannel(getActivity());
        notifications = new Notifications(getContext());
        notificationSound = new NotificationSound(getContext());
        WebView page = getBridge().getWebView();
        // Only debug packages may use plain HTTP; their page, which itself comes over HTTPS, has to be allowed to mix.
        if (NetworkSecurityPolicy.getInstance().isCleartextTrafficPermitted()) {
            page.getSettings().setMixedContentMode(WebSettings.MIXED_CONTENT_ALWAYS_ALLOW);
        }
        frame = new PageFrame(getActivity(), page, insets -> send("insets", insets));
        getActivity().getOnBackPressedDispatcher().addCallback(getActivity(), new OnBackPressedCallback(true) {
            @Override
            public void handleOnBackPressed() {
                if (hasListeners("back")) notifyListeners("back", new JSObject());
                else getActivity().moveTaskToBack(true);
            }
        });
        open = this;
    }

    // What reaches the page

    @Override
    protected void handleOnNewIntent(Intent intent) {
        super.handleOnNewIntent(intent);
        receive(intent);
    }

    private void receive(Intent intent) {
        if (Intent.ACTION_VIEW.equals(intent.getAction()) && intent.getDataString() != null) {
            links.receive(intent.getDataString());
        } else if (Intent.ACTION_SEND.equals(intent.getAction())) {
            shares.receive(intent);
        } else {
            receiveTap(intent);
        }
    }

    private void receiveTap(Intent intent) {
        try {
            if (Notifications.isPushMessage(intent)) {
                openedMessages.receive(Notifications.messageOf(intent));
            } else if (intent.hasExtra(Notifications.PAYLOAD)) {
                send("notificationTap", intent.getStringExtra(Notifications.PAYLOAD));
            }
        } catch (RuntimeException unreadable) {
            // Any app can start this one, and put in objects that only it knows.
        }
    }

    /** The other app may take its time to hand over a picture: nothing else waits for it. */
    private void read(Intent share, Consumer<JSObject> receiver) {
        new Thread(() -> Shares.read(getContext(), share, receiver)).start();
    }

    @Override
    protected void handleOnStart() {
        super.handleOnStart();
        isVisible = true;
    }

    @Override
    protected void handleOnStop() {
        super.handleOnStop();
        isVisible = false;
    }

    /** A dialog of the system takes the front too: what the user changed in it is read again afterwards. */
    @Override
    protected void handleOnResume() {
        super.handleOnResume();
        notifyListeners("foreground", valueOf(true));
    }

    @Override
    protected void handleOnPause() {
        super.handleOnPause();
        notifyListeners("foreground", valueOf(false));
    }

    @Override
    protected void handleOnConfigurationChanged(Configuration configuration) {
        super.handleOnConfigurationChanged(configuration);
        frame.limitTextSize(configuration);
    }

    @Override
    protected void handleOnDestroy() {
        super.handleOnDestroy();
        notificationSound.release();
        if (open == this) open = null;
    }

    static void onPushToken(String token) {
        QuorvelHost host = open;
        if (host != null) host.send("pushToken", token);
    }

    /** The phone itself shows what arrives while the application can't be seen. */
    static void onPushMessage(JSObject message) {
        QuorvelHost host = open;
        if (host != null && host.isVisible) host.send("pushMessage", message);
    }

    /** An event that waits for the page to listen. */
    private void send(String event, Object value) {
        notifyListeners(event, valueOf(value), true);
    }

    // The device channel

    @PluginMethod
    public void callDevice(PluginCall call) {
        String method = call.getString("method", "");
        if (method.equals("takeSharedText")) {
            read(shares.takeFirst(), share -> call.resolve(valueOf(share)));
        } else if (method.equals("saveImage") && !maySaveImages()) {
            requestPermissionForAlias(GALLERY, call, "saveImageIfAllowed");
        } else {
            answer(call, () -> device.answer(method, call.getObject("args", new JSObject())));
        }
    }

    /** Newer versions let every application add pictures. */
    private boolean maySaveImages() {
        return Build.VERSION.SDK_INT >= 29 || getPermissionState(GALLERY) == PermissionState.GRANTED;
    }

    @PermissionCallback
    private void saveImageIfAllowed(PluginCall call) {
        answer(call, () -> maySaveImages() && device.saveImage(call.getObject("args", new JSObject())));
    }

    // What the page keeps

    private SharedPreferences texts() {
        return getContext().getSharedPreferences("page", Context.MODE_PRIVATE);
    }

    @PluginMethod
    public void keptTexts(PluginCall call) {
        answer(call, () -> {
            JSObject texts = new JSObject();
            texts().getAll().forEach((key, text) -> texts.put(key, text));
            return texts;
        });
    }

    @PluginMethod
    public void keepText(PluginCall call) {
        // The system may end the application at any moment: nothing is written later.
        answer(call, () -> texts().edit().putString(call.getString("key"), call.getString("text")).commit());
    }

    // The application and its phone

    @PluginMethod
    public void packageInfo(PluginCall call) {
        answer(call, device::packageInfo);
    }

    @PluginMethod
    public void buildInfo(PluginCall call) {
        answer(call, device::buildInfo);
    }

    @PluginMethod
    public void launchLink(PluginCall call) {
        answer(call, links::takeFirst);
    }

    @PluginMethod
    public void openExternally(PluginCall call) {
        answer(call, () -> device.openAddress(call.getString("address")));
    }

    @PluginMethod
    public void leave(PluginCall call) {
        carryOut(call, () -> getActivity().moveTaskToBack(true));
    }

    @PluginMethod
    public void copyText(PluginCall call) {
        carryOut(call, () -> clipboard().setPrimaryClip(ClipData.newPlainText("", call.getString("text"))));
    }

    @PluginMethod
    public void copiedText(PluginCall call) {
        answer(call, () -> {
            ClipData copied = clipboard().getPrimaryClip();
            return copied == null ? null : copied.getItemAt(0).coerceToText(getContext()).toString();
        });
    }

    private ClipboardManager clipboard() {
        return getContext().getSystemService(ClipboardManager.class);
    }

    @PluginMethod
    public void recogniseText(PluginCall call) {
        answerLater(call, () -> {
            byte[] picture = Base64.getDecoder().decode(call.getString("picture"));
            return TextReader.read(getContext(), picture);
        }, Text::getText);
    }

    @PluginMethod
    public void allowLandscape(PluginCall call) {
        carryOut(call, () -> frame.allowLandscape(call.getBoolean("value", false)));
    }

    @PluginMethod
    public void showDarkBars(PluginCall call) {
        carryOut(call, () -> frame.showDarkBars(call.getBoolean("value", false)));
    }

    @PluginMethod
    public void giveHaptic(PluginCall call) {
        carryOut(call, () -> frame.giveHaptic(call.getString("kind")));
    }

    // Google accounts

    @PluginMethod
    public void pickGoogleAccount(PluginCall call) {
        GoogleAccounts.pick(getActivity(), call);
    }

    @PluginMethod
    public void forgetGoogleAccount(PluginCall call) {
        GoogleAccounts.forget(getContext(), call);
    }

    // Push messages and notifications

    @PluginMethod
    public void requestPushPermission(PluginCall call) {
        boolean mustAsk = Build.VERSION.SDK_INT >= 33 && getPermissionState(NOTIFICATIONS) != PermissionState.GRANTED;
        if (mustAsk) requestPermissionForAlias(NOTIFICATIONS, call, "goOn");
        else call.resolve();
    }

    /** Whatever the user answered. */
    @PermissionCallback
    private void goOn(PluginCall call) {
        call.resolve();
    }

    @PluginMethod
    public void pushToken(PluginCall call) {
        FirebaseMessaging messaging;
        try {
            messaging = FirebaseMessaging.getInstance();
        } catch (IllegalStateException builtWithoutPush) {
            call.resolve(valueOf(null));
            return;
        }
        answerLater(call, messaging::getToken, token -> token);
    }

    @PluginMethod
    public void launchMessage(PluginCall call) {
        answer(call, openedMessages::takeFirst);
    }

    @PluginMethod
    public void createChannel(PluginCall call) {
        carryOut(call, () -> notifications.createChannel(
            call.getString("id"), call.getString("name"), call.getString("description")
        ));
    }

    @PluginMethod
    public void deleteChannel(PluginCall call) {
        carryOut(call, () -> notifications.deleteChannel(call.getString("id")));
    }

    @PluginMethod
    public void showNotification(PluginCall call) {
        carryOut(call, () -> notifications.show(
            call.getInt("id", 0), call.getObject("channel"),
            call.getString("title"), call.getString("body"), call.getString("payload")
        ));
    }

    @PluginMethod
    public void playNotificationSound(PluginCall call) {
        answer(call, () -> notificationSound.play(call.getString("address"), call.getFloat("volume", 100f) / 100));
    }
}
