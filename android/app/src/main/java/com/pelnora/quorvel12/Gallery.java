package com.pelnora.quorvel12;

import android.content.ContentResolver;
import android.content.ContentValues;
import android.graphics.BitmapFactory;
import android.net.Uri;
import android.os.Build;
import android.os.Environment;
import android.provider.MediaStore;
import android.webkit.MimeTypeMap;
import java.io.File;
import java.io.IOException;
import java.io.OutputStream;

/** The application's own album among the phone's pictures. */
final class Gallery {

    private static final String ALBUM = "Quorvel";

    private Gallery() {}

    static boolean save(ContentResolver pictures, byte[] picture, String name) throws IOException {
        Uri entry = pictures.insert(MediaStore.Images.Media.EXTERNAL_CONTENT_URI, describe(picture, name));
        if (entry == null) return false;
        try (OutputStream file = pictures.openOutputStream(entry)) {
            file.write(picture);
            return true;
        } catch (IOException failure) {
            pictures.delete(entry, null, null);
            throw failure;
        }
    }

    private static ContentValues describe(byte[] picture, String name) {
        String type = typeOf(picture);
        String fileName = name.replaceFirst("\\.\\w{3,4}$", "") + "." + MimeTypeMap.getSingleton().getExtensionFromMimeType(type);
        ContentValues description = new ContentValues();
        description.put(MediaStore.MediaColumns.DISPLAY_NAME, fileName);
        description.put(MediaStore.MediaColumns.MIME_TYPE, type);
        if (Build.VERSION.SDK_INT >= 29) {
            description.put(MediaStore.MediaColumns.RELATIVE_PATH, Environment.DIRECTORY_PICTURES + "/" + ALBUM);
        } else {
            // Without a whole path older versions choose folder and name themselves.
            File album = new File(Environment.getExternalStoragePublicDirectory(Environment.DIRECTORY_PICTURES), ALBUM);
            album.mkdirs();
            description.put(MediaStore.MediaColumns.DATA, new File(album, fileName).getPath());
        }
        return description;
    }

    private static String typeOf(byte[] picture) {
        BitmapFactory.Options header = new BitmapFactory.Options();
        header.inJustDecodeBounds = true;
        BitmapFactory.decodeByteArray(picture, 0, picture.length, header);
        if (header.outMimeType == null) throw new IllegalArgumentException("These bytes are no picture");
        return header.outMimeType;
    }
}
