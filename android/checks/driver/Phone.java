package checks;

import android.content.Intent;
import android.content.pm.ApplicationInfo;
import android.content.pm.PackageInfo;
import android.media.AudioManager;
import androidx.credentials.exceptions.GetCredentialException;
import com.getcapacitor.JSObject;
import java.util.ArrayList;
import java.util.HashMap;
import java.util.HashSet;
import java.util.LinkedHashMap;
import java.util.List;
import java.util.Map;
import java.util.Set;

/** The state of the phone that the platform's stand-ins show. */
public class Phone {

    /** What the user saw happen since the test last looked. */
    public static final List<String> opened = new ArrayList<>();
    public static final Map<String, PackageInfo> packages = new HashMap<>();
    public static final Set<String> permissions = new HashSet<>();
    public static final Map<String, byte[]> files = new LinkedHashMap<>();
    public static final Map<String, String> preferences = new HashMap<>();

    /** Does the user grant what is asked for? */
    public static boolean isWilling;
    public static boolean isFull;
    public static int ringerMode = AudioManager.RINGER_MODE_NORMAL;
    public static int mediaVolume = 5;
    public static int keyboard;
    /** How long a text may get on its way to the page. */
    public static int memory = Integer.MAX_VALUE;
    /** In milliseconds, since the phone was switched on. */
    public static int time;
    public static String pushToken;
    public static String clientId;
    public static GetCredentialException accountFailure;

    public static Runnable backButton;
    public static Runnable window;
    /** Carried out by a tap on the notification. */
    public static Intent pending;

    private static final Map<Class<?>, Object> services = new HashMap<>();

    private Phone() {}

    public static <T> T service(Class<T> type) {
        return type.cast(services.computeIfAbsent(type, each -> {
            try {
                return each.getConstructor().newInstance();
            } catch (ReflectiveOperationException failure) {
                throw new IllegalStateException(failure);
            }
        }));
    }

    /** No app answers to addresses of the scheme "nobody". */
    public static boolean opens(Intent intent) {
        return intent.getData() == null || !intent.getData().getScheme().equals("nobody");
    }

    static void install(JSObject app) {
        PackageInfo info = new PackageInfo();
        info.packageName = app.getString("package");
        info.versionName = app.getString("version");
        info.versionCode = 7;
        info.lastUpdateTime = 1_700_000_000_000L;
        info.applicationInfo = new ApplicationInfo(app.getString("label"));
        packages.put(info.packageName, info);
    }
}
