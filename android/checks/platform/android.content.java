package android.content;

import android.content.pm.ApplicationInfo;
import android.content.pm.PackageManager;
import android.content.res.AssetManager;
import android.content.res.Configuration;
import android.content.res.Resources;
import android.net.Uri;
import android.os.Build;
import android.os.Bundle;
import android.os.Environment;
import android.os.Parcelable;
import checks.Phone;
import java.io.ByteArrayInputStream;
import java.io.ByteArrayOutputStream;
import java.io.File;
import java.io.FileNotFoundException;
import java.io.IOException;
import java.io.InputStream;
import java.io.OutputStream;
import java.util.HashMap;
import java.util.Map;

public class ActivityNotFoundException extends RuntimeException {}

public abstract class Context {
    public static final int MODE_PRIVATE = 0;
    private final SharedPreferences preferences = new SharedPreferences();

    public PackageManager getPackageManager() {
        return new PackageManager();
    }

    public String getPackageName() {
        return "com.pelnora.quorvel12";
    }

    public ContentResolver getContentResolver() {
        return new ContentResolver();
    }

    public Resources getResources() {
        return new Resources();
    }

    public SharedPreferences getSharedPreferences(String name, int mode) {
        return preferences;
    }

    public AssetManager getAssets() {
        return new AssetManager();
    }

    public File getCacheDir() {
        return new File(System.getProperty("java.io.tmpdir"));
    }

    public <T> T getSystemService(Class<T> type) {
        return Phone.service(type);
    }

    public void startActivity(Intent intent) {
        if (!Phone.opens(intent)) throw new ActivityNotFoundException();
        Phone.opened.add(intent.toString());
    }
}

public class Intent {
    public static final String ACTION_MAIN = "android.intent.action.MAIN";
    public static final String ACTION_VIEW = "android.intent.action.VIEW";
    public static final String ACTION_SEND = "android.intent.action.SEND";
    public static final String ACTION_DELETE = "android.intent.action.DELETE";
    public static final String EXTRA_TEXT = "android.intent.extra.TEXT";
    public static final String EXTRA_SUBJECT = "android.intent.extra.SUBJECT";
    public static final String EXTRA_STREAM = "android.intent.extra.STREAM";
    public static final int FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY = 0x00100000;

    private final String action;
    private final Uri data;
    private final Bundle extras = new Bundle();
    private String packageName;
    public String type;
    public int flags;
    /** Another application put in objects whose classes don't exist here. */
    public boolean isUnreadable;

    public Intent(String action) {
        this(action, null);
    }

    public Intent(String action, Uri data) {
        this.action = action;
        this.data = data;
    }

    public Intent(Context context, Class<?> activity) {
        this(null, (Uri) null);
    }

    public String getAction() {
        return action;
    }

    public Uri getData() {
        return data;
    }

    public String getDataString() {
        return data == null ? null : data.toString();
    }

    public int getFlags() {
        return flags;
    }

    public String getType() {
        return type;
    }

    public Intent setPackage(String packageName) {
        this.packageName = packageName;
        return this;
    }

    public Bundle getExtras() {
        if (isUnreadable) throw new IllegalStateException("Unknown class");
        return extras;
    }

    public Intent putExtra(String name, String value) {
        extras.values.put(name, value);
        return this;
    }

    public boolean hasExtra(String name) {
        return getExtras().values.containsKey(name);
    }

    public String getStringExtra(String name) {
        return getExtras().getString(name);
    }

    public CharSequence getCharSequenceExtra(String name) {
        return (CharSequence) getExtras().values.get(name);
    }

    @SuppressWarnings("unchecked")
    public <T extends Parcelable> T getParcelableExtra(String name) {
        return (T) getExtras().values.get(name);
    }

    @Override
    public String toString() {
        return action + " " + data + (packageName == null ? "" : " in " + packageName);
    }
}

public class ContentValues {
    public final Map<String, String> values = new HashMap<>();

    public void put(String name, String value) {
        values.put(name, value);
    }
}

public class ContentResolver {
    public Uri insert(Uri collection, ContentValues values) {
        Uri file = Uri.parse(collection + "/" + pathOf(values.values) + " " + values.values.get("mime_type"));
        Phone.files.put(file.toString(), new byte[0]);
        return file;
    }

    private static String pathOf(Map<String, String> description) {
        String path = description.get("_data");
        String folder = description.get("relative_path");
        if (Build.VERSION.SDK_INT >= 29) {
            return (folder == null ? "Pictures" : folder) + "/" + description.get("_display_name");
        }
        if (folder != null) throw new IllegalArgumentException("There is no column relative_path");
        if (path == null) return "Pictures/1700000000000.jpg";
        if (!new File(path).getParentFile().isDirectory()) throw new IllegalArgumentException("No folder for " + path);
        return path.substring(Environment.storage.length() + 1);
    }

    public int delete(Uri file, String where, String[] arguments) {
        Phone.files.remove(file.toString());
        return 1;
    }

    public InputStream openInputStream(Uri file) throws FileNotFoundException {
        byte[] bytes = Phone.files.get(file.toString());
        if (bytes == null) throw new FileNotFoundException();
        return new ByteArrayInputStream(bytes);
    }

    public OutputStream openOutputStream(Uri file) throws FileNotFoundException {
        return new ByteArrayOutputStream() {
            @Override
            public void write(byte[] bytes) throws IOException {
                if (Phone.isFull) throw new IOException("No space left");
                Phone.files.put(file.toString(), bytes);
            }
        };
    }
}

/** What isn't on the disk when the application ends is lost. */
public class SharedPreferences {
    private final Map<String, String> texts = new HashMap<>(Phone.preferences);

    public Map<String, ?> getAll() {
        return texts;
    }

    public Editor edit() {
        return new Editor();
    }

    public class Editor {
        private final Map<String, String> changes = new HashMap<>();

        public Editor putString(String name, String text) {
            changes.put(name, text);
            return this;
        }

        public void apply() {
            changes.forEach((name, text) -> texts.compute(name, (same, before) -> text));
        }

        public boolean commit() {
            apply();
            if (Phone.isFull) return false;
            Phone.preferences.clear();
            Phone.preferences.putAll(texts);
            return true;
        }
    }
}

public class ClipData {
    private final CharSequence text;

    private ClipData(CharSequence text) {
        this.text = text;
    }

    public static ClipData newPlainText(CharSequence label, CharSequence text) {
        return new ClipData(text);
    }

    public Item getItemAt(int index) {
        return new Item();
    }

    public class Item {
        public CharSequence coerceToText(Context context) {
            return text;
        }
    }
}

public class ClipboardManager {
    private ClipData clip;

    public ClipData getPrimaryClip() {
        return clip;
    }

    public void setPrimaryClip(ClipData clip) {
        this.clip = clip;
    }
}
