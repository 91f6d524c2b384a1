package android.content.res;

import android.util.DisplayMetrics;
import java.io.FileNotFoundException;

public class AssetFileDescriptor implements AutoCloseable {
    public final String name;

    AssetFileDescriptor(String name) {
        this.name = name;
    }

    @Override
    public void close() {}
}

public class AssetManager {
    public AssetFileDescriptor openFd(String name) throws FileNotFoundException {
        if (!name.startsWith("public/assets/")) throw new FileNotFoundException(name);
        return new AssetFileDescriptor(name);
    }
}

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
