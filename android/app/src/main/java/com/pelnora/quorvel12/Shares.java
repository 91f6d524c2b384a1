package com.pelnora.quorvel12;

import android.content.Context;
import android.content.Intent;
import android.net.Uri;
import android.os.Parcelable;
import com.getcapacitor.JSObject;
import java.io.ByteArrayOutputStream;
import java.io.IOException;
import java.io.InputStream;
import java.util.Base64;

/** Reads what another app shares with the application: a text, a picture or both. */
final class Shares {

    /** On its way to the page a picture takes up to ten times its size of the application's memory. */
    private static final int LARGEST_PICTURE = 16 * 1024 * 1024;

    private Shares() {}

    /** Null when the other app put in objects that only it knows. */
    static JSObject read(Context context, Intent share) {
        try {
            CharSequence text = share.getCharSequenceExtra(Intent.EXTRA_TEXT);
            return new JSObject()
                .put("text", text == null ? "" : text.toString())
                .put("subject", share.getStringExtra(Intent.EXTRA_SUBJECT))
                .put("image", readPicture(context, share.getParcelableExtra(Intent.EXTRA_STREAM)))
                .put("mime", share.getType());
        } catch (RuntimeException unreadable) {
            return null;
        }
    }

    /** Null for a picture that can't be read; the text is worth something without it. */
    private static String readPicture(Context context, Parcelable address) {
        if (!(address instanceof Uri) || !isOfAnotherApp(context, (Uri) address)) return null;
        try (InputStream file = context.getContentResolver().openInputStream((Uri) address)) {
            ByteArrayOutputStream bytes = new ByteArrayOutputStream();
            byte[] part = new byte[64 * 1024];
            for (int length = file.read(part); length != -1; length = file.read(part)) {
                bytes.write(part, 0, length);
                if (bytes.size() > LARGEST_PICTURE) return null;
            }
            return Base64.getEncoder().encodeToString(bytes.toByteArray());
        } catch (IOException | RuntimeException unreadable) {
            return null;
        }
    }

    /** An address of the application's own files, the session among them, would make it publish them. */
    private static boolean isOfAnotherApp(Context context, Uri address) {
        String owner = address.getAuthority();
        return "content".equals(address.getScheme()) && owner != null && !owner.contains(context.getPackageName());
    }
}
