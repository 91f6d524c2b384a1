package android.webkit;

import android.view.View;
import checks.Phone;

public class MimeTypeMap {
    public static MimeTypeMap getSingleton() {
        return new MimeTypeMap();
    }

    public String getExtensionFromMimeType(String type) {
        return type.equals("image/jpeg") ? "jpg" : type.substring("image/".length());
    }
}

public class RenderProcessGoneDetail {}

public class WebSettings {
    public static final int MIXED_CONTENT_ALWAYS_ALLOW = 0;

    public void setMixedContentMode(int mode) {}

    public void setTextZoom(int percent) {
        Phone.opened.add("text " + percent);
    }
}

public class WebView extends View {
    public WebSettings getSettings() {
        return new WebSettings();
    }
}
