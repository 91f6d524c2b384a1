package android.net;

import android.os.Parcelable;
import java.io.File;
import java.net.URLEncoder;
import java.nio.charset.StandardCharsets;

public class Uri implements Parcelable {
    private final String text;

    private Uri(String text) {
        this.text = text;
    }

    public static Uri parse(String text) {
        return new Uri(text);
    }

    public static Uri fromParts(String scheme, String part, String fragment) {
        return new Uri(scheme + ":" + part);
    }

    public static Uri fromFile(File file) {
        return new Uri("file://" + file);
    }

    public static String encode(String text) {
        return URLEncoder.encode(text, StandardCharsets.UTF_8);
    }

    public Uri normalizeScheme() {
        return new Uri(getScheme().toLowerCase() + text.substring(getScheme().length()));
    }

    public String getScheme() {
        return text.substring(0, text.indexOf(':'));
    }

    public String getAuthority() {
        return text.split("/")[2];
    }

    @Override
    public String toString() {
        return text;
    }
}
