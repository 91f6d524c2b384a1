package android.provider;

import android.content.ContentResolver;
import android.net.Uri;

public class Settings {
    public static final String ACTION_APPLICATION_DETAILS_SETTINGS = "android.settings.APPLICATION_DETAILS_SETTINGS";

    public static class Secure {
        public static final String ANDROID_ID = "android_id";

        public static String getString(ContentResolver resolver, String name) {
            return "0123456789abcdef";
        }
    }
}

public class MediaStore {
    public interface MediaColumns {
        String DISPLAY_NAME = "_display_name";
        String MIME_TYPE = "mime_type";
        String RELATIVE_PATH = "relative_path";
        String DATA = "_data";
    }

    public static class Images {
        public static class Media {
            public static final Uri EXTERNAL_CONTENT_URI = Uri.parse("content://media/images");
        }
    }
}
