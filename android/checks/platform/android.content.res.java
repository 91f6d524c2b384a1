package android.content.res;

import android.util.DisplayMetrics;

public class Configuration {
    public float fontScale = 1;
}

public class Resources {
    public Configuration getConfiguration() {
        return new Configuration();
    }

    public DisplayMetrics getDisplayMetrics() {
        return new DisplayMetrics();
    }
}
