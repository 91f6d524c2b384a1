package android.content.pm;

import android.content.Intent;
import android.graphics.drawable.Drawable;
import checks.Phone;

public class ActivityInfo {
    public static final int SCREEN_ORIENTATION_USER_PORTRAIT = 12;
    public static final int SCREEN_ORIENTATION_FULL_USER = 13;
}

public class ApplicationInfo {
    private final String label;

    public ApplicationInfo(String label) {
        this.label = label;
    }

    public CharSequence loadLabel(PackageManager packages) {
        return label;
    }

    public Drawable loadIcon(PackageManager packages) {
        return new Drawable();
    }
}

public class PackageInfo {
    public String packageName;
    public String versionName;
    public int versionCode;
    public long lastUpdateTime;
    public ApplicationInfo applicationInfo;
}

public class PackageManager {
    public static class NameNotFoundException extends Exception {}

    public PackageInfo getPackageInfo(String packageName, int flags) throws NameNotFoundException {
        PackageInfo info = Phone.packages.get(packageName);
        if (info == null) throw new NameNotFoundException();
        return info;
    }

    public Intent getLaunchIntentForPackage(String packageName) {
        return Phone.packages.containsKey(packageName) ? new Intent(Intent.ACTION_MAIN).setPackage(packageName) : null;
    }
}
