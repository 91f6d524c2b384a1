package com.google.mlkit.vision.text;

import com.google.android.gms.tasks.Task;
import com.google.mlkit.vision.common.InputImage;
import com.google.mlkit.vision.text.latin.TextRecognizerOptions;
import checks.Phone;

public class Text {
    private final String text;

    public Text(String text) {
        this.text = text;
    }

    public String getText() {
        return text;
    }
}

public class TextRecognition {
    public static TextRecognizer getClient(TextRecognizerOptions options) {
        return new TextRecognizer();
    }
}

public class TextRecognizer {
    public Task<Text> process(InputImage image) {
        return new Task<>(new Text(image.text), image.text.isEmpty() ? new IllegalStateException("Unreadable") : null);
    }

    public void close() {
        Phone.opened.add("text reader closed");
    }
}
