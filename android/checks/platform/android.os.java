package android.os;

import checks.Phone;
import java.io.File;
import java.util.HashMap;
import java.util.Map;
import java.util.Set;

public interface Parcelable {}

public class CancellationSignal {}

public class Bundle {
    public final Map<String, Object> values = new HashMap<>();

    public Set<String> keySet() {
        return values.keySet();
    }

    public String getString(String key) {
        return values.get(key) instanceof String text ? text : null;
    }
}

public class Environment {
    public static final String DIRECTORY_PICTURES = "Pictures";
    public static final String storage = System.getProperty("java.io.tmpdir");

    public static File getExternalStoragePublicDirectory(String type) {
        return new File(storage, type);
    }
}

public class SystemClock {
    public static long elapsedRealtime() {
        return Phone.time;
    }
}

public class Build {
    public static String FINGERPRINT = "maker/phone/phone:16/release-keys";
    public static String MODEL = "Phone 7";
    public static String PRODUCT = "phone";
    public static String HARDWARE = "chip";
    public static String BRAND = "maker";
    public static String DEVICE = "phone";
    public static String MANUFACTURER = "Maker";

    public static class VERSION {
        public static int SDK_INT = 36;
        public static String RELEASE = "16";
    }
}
