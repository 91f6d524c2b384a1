package com.pelnora.quorvel12;

import android.content.Context;
import android.net.Uri;
import com.google.mlkit.vision.common.InputImage;
import com.google.mlkit.vision.text.TextRecognition;
import com.google.mlkit.vision.text.latin.TextRecognizerOptions;
import com.google.android.gms.tasks.Task;
import com.google.mlkit.vision.text.Text;
import com.google.mlkit.vision.text.TextRecognizer;
import java.io.File;
import java.io.IOException;
import java.nio.file.Files;

/** Finds the text in a picture. */
final class TextReader {

    private TextReader() {}

    /** The recogniser turns a picture upright by its EXIF data only when it reads the file itself. */
    static Task<Text> read(Context context, byte[] picture) throws IOException {
        File file = File.createTempFile("text", null, context.getCacheDir());
        try {
            Files.write(file.toPath(), picture);
            InputImage image = InputImage.fromFilePath(context, Uri.fromFile(file));
            TextRecognizer recogniser = TextRecognition.getClient(TextRecognizerOptions.DEFAULT_OPTIONS);
            return recogniser.process(image).addOnCompleteListener(reading -> recogniser.close());
        } finally {
            file.delete();
        }
    }
}
