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
import java.util.function.Consumer;

/** Reads what another app shares with the application: a text, a picture or both. */
final class Shares {

    /** On its way to the page a picture takes up to ten times its size of the application's memory. */
    private static final int LARGEST_PICTURE = 8 * 1024 * 1024;

    private Shares() {}

    /** The receiver gets null when there is no share, or when the other app put in objects that only it knows. */
    static void read(Context context, Intent share, Consumer<JSObject> receiver) {
        JSObject texts = share == null ? null : readTexts(share);
        // A file of another kind, such as one with text, comes the same way.
        boolean hasPicture = texts != null && share.getType() != null && share.getType().startsWith("image/");
        try {
            receiver.accept(hasPicture ? texts.put("image", readPicture(context, share)) : texts);
        } catch (OutOfMemoryError tooLarge) {
            texts.remove("image");
            receiver.accept(texts);
        }
    }

    private static JSObject readTexts(Intent share) {
        try {
            CharSequence text = share.getCharSequenceExtra(Intent.EXTRA_TEXT);
            return new JSObject()
                .put("text", text == null ? "" : text.toString())
                .put("subject", share.getStringExtra(Intent.EXTRA_SUBJECT))
                .put("mime", share.getType());
        } catch (RuntimeException unreadable) {
            return null;
        }
    }

    /** Null for a picture that can't be read; the text is worth something without it. */
    private static String readPicture(Context context, Intent share) {
        try {
            Parcelable address = share.getParcelableExtra(Intent.EXTRA_STREAM);
            boolean mayRead = address instanceof Uri && isOfAnotherApp(context, (Uri) address);
            return mayRead ? read(context.getContentResolver().openInputStream((Uri) address)) : null;
        } catch (IOException | RuntimeException unreadable) {
            return null;
        }
    }

    private static String read(InputStream picture) throws IOException {
        try (picture) {
            ByteArrayOutputStream bytes = new ByteArrayOutputStream();
            byte[] part = new byte[64 * 1024];
            for (int length = picture.read(part); length != -1; length = picture.read(part)) {
                bytes.write(part, 0, length);
                if (bytes.size() > LARGEST_PICTURE) return null;
            }
            return Base64.getEncoder().encodeToString(bytes.toByteArray());
        }
    }

    /** An address of the application's own files, the session among them, would make it publish them. */
    private static boolean isOfAnotherApp(Context context, Uri address) {
        String owner = address.getAuthority();
        return "content".equals(address.getScheme()) && owner != null && !owner.contains(context.getPackageName());
    }
}
