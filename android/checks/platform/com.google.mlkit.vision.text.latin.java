package com.google.mlkit.vision.text.latin;

public class TextRecognizerOptions {
    public static final TextRecognizerOptions DEFAULT_OPTIONS = new TextRecognizerOptions();
}
