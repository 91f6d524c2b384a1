package checks;

import android.content.Intent;
import android.content.res.Configuration;
import android.net.Uri;
import android.os.Build;
import android.os.Bundle;
import com.getcapacitor.BridgeActivity;
import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.google.firebase.messaging.RemoteMessage;
import com.pelnora.quorvel12.MainActivity;
import com.pelnora.quorvel12.PushService;
import java.io.BufferedReader;
import java.io.InputStreamReader;
import java.lang.reflect.Method;
import java.util.ArrayList;
import java.util.Map;

/**
 * Stands where the bridge and the system stand: reads one command a line from the test, which plays page and user, and
 * writes answers and events.
 */
public class Page {

    private static BridgeActivity activity;

    public static void main(String[] arguments) throws Exception {
        BufferedReader commands = new BufferedReader(new InputStreamReader(System.in, "UTF-8"));
        for (String line = commands.readLine(); line != null; line = commands.readLine()) {
            Map<String, Object> command = new JsonReader(line).readObject();
            int id = (Integer) command.get("id");
            String name = (String) command.get("name");
            Object value = command.get("value");
            if (name.equals("call")) call(id, (String) command.get("method"), value);
            else answer(id, "resolved", new JSObject().put("value", carryOut(name, value)));
        }
    }

    private static void call(int id, String method, Object arguments) throws Exception {
        Method called;
        try {
            called = activity.plugin.getClass().getMethod(method, PluginCall.class);
        } catch (NoSuchMethodException unknown) {
            called = null;
        }
        PluginCall call = new PluginCall(id, arguments == null ? Map.of() : ((JSObject) arguments).members());
        if (called == null || !called.isAnnotationPresent(PluginMethod.class)) call.reject("not implemented", "UNIMPLEMENTED");
        else called.invoke(activity.plugin, call);
    }

    private static Object carryOut(String name, Object value) throws Exception {
        switch (name) {
            case "start" -> start((JSObject) value);
            case "intent" -> system("handleOnNewIntent", Intent.class, intentOf((JSObject) value));
            case "tapNotification" -> system("handleOnNewIntent", Intent.class, Phone.pending);
            case "listen" -> activity.plugin.listen((String) value);
            case "cover" -> system("handleOnPause", null, null);
            case "uncover" -> system("handleOnResume", null, null);
            case "show" -> system("handleOnStart", null, null);
            case "hide" -> system("handleOnStop", null, null);
            case "back" -> Phone.backButton.run();
            case "keyboard" -> {
                Phone.keyboard = (Integer) value;
                Phone.window.run();
            }
            case "textSize" -> {
                Configuration configuration = new Configuration();
                configuration.fontScale = (Integer) value / 100f;
                system("handleOnConfigurationChanged", Configuration.class, configuration);
            }
            case "memory" -> Phone.memory = (Integer) value;
            case "time" -> Phone.time = (Integer) value;
            case "pageEnds" -> {
                return activity.bridgeBuilder.listener.onRenderProcessGone(null, null);
            }
            case "push" -> {
                new PushService().onMessageReceived(new RemoteMessage());
                new PushService().onNewToken("new token");
            }
            case "install" -> Phone.install((JSObject) value);
            case "version" -> Build.VERSION.SDK_INT = (Integer) value;
            case "willing" -> Phone.isWilling = (Boolean) value;
            case "full" -> Phone.isFull = (Boolean) value;
            case "ringer" -> Phone.ringerMode = (Integer) value;
            case "mediaVolume" -> Phone.mediaVolume = (Integer) value;
            case "pushToken" -> Phone.pushToken = (String) value;
            case "accountFailure" -> Phone.accountFailure = value == null ? null
                : (androidx.credentials.exceptions.GetCredentialException)
                    Class.forName("androidx.credentials.exceptions." + value).getConstructor().newInstance();
            case "files" -> {
                return new ArrayList<>(Phone.files.keySet());
            }
            case "opened" -> {
                ArrayList<String> opened = new ArrayList<>(Phone.opened);
                Phone.opened.clear();
                return opened;
            }
            default -> throw new IllegalArgumentException(name);
        }
        return null;
    }

    /** Starts the application anew, as the system does. */
    private static void start(JSObject intent) throws Exception {
        activity = new MainActivity();
        activity.setIntent(intentOf(intent));
        Method onCreate = MainActivity.class.getDeclaredMethod("onCreate", Bundle.class);
        onCreate.setAccessible(true);
        onCreate.invoke(activity, intent.opt("isRestored") == null ? null : new Bundle());
    }

    private static Intent intentOf(JSObject description) {
        String address = description.getString("link");
        Intent intent = new Intent(description.getString("action"), address == null ? null : Uri.parse(address));
        if (description.opt("isFromRecents") != null) intent.flags = Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY;
        intent.type = description.getString("type");
        if (description.opt("extras") instanceof JSObject extras) intent.getExtras().values.putAll(extras.members());
        String picture = description.getString("picture");
        if (picture != null) {
            intent.getExtras().values.put(Intent.EXTRA_STREAM, Uri.parse(picture));
            Phone.files.put(picture, description.opt("size") instanceof Integer size ? new byte[size] : "picture".getBytes());
        }
        intent.isUnreadable = description.opt("isUnreadable") != null;
        return intent;
    }

    /** Calls a method that only the system may call. */
    private static void system(String name, Class<?> type, Object argument) throws Exception {
        Class<?> host = activity.plugin.getClass();
        Method method = type == null ? host.getDeclaredMethod(name) : host.getDeclaredMethod(name, type);
        method.setAccessible(true);
        if (type == null) method.invoke(activity.plugin);
        else method.invoke(activity.plugin, argument);
    }

    public static void callBack(Plugin plugin, String name, PluginCall call) {
        try {
            Method method = plugin.getClass().getDeclaredMethod(name, PluginCall.class);
            method.setAccessible(true);
            method.invoke(plugin, call);
        } catch (ReflectiveOperationException failure) {
            throw new IllegalStateException(failure);
        }
    }

    public static void answer(int id, String outcome, JSObject data) {
        write(new JSObject().put("id", id).put("outcome", outcome).put("data", data));
    }

    public static void hear(String event, JSObject data) {
        write(new JSObject().put("event", event).put("data", data));
    }

    private static synchronized void write(JSObject line) {
        String text = line.toString();
        if (text.length() > Phone.memory) throw new OutOfMemoryError();
        System.out.println(text);
    }
}
