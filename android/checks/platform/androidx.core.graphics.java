package androidx.core.graphics;

public class Insets {
    public int left;
    public int top;
    public int right;
    public int bottom;
}
