package com.google.mlkit.vision.common;

import android.content.Context;
import android.net.Uri;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;

public class InputImage {
    public final String text;

    private InputImage(String text) {
        this.text = text;
    }

    public static InputImage fromFilePath(Context context, Uri file) throws IOException {
        return new InputImage(Files.readString(Path.of(file.toString().substring("file://".length()))));
    }
}
