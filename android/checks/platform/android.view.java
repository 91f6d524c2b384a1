package android.view;

public interface ViewParent {}

public class Window {
    public void setNavigationBarColor(int color) {
        checks.Phone.opened.add("navigation bar " + Integer.toHexString(color));
    }
}

public class HapticFeedbackConstants {
    public static final int LONG_PRESS = 0;
    public static final int VIRTUAL_KEY = 1;
    public static final int CLOCK_TICK = 4;
}

public class View implements ViewParent {
    public ViewParent getParent() {
        return new View();
    }

    public boolean performHapticFeedback(int feedback) {
        return checks.Phone.opened.add("haptic " + feedback);
    }

    public void setBackgroundColor(int color) {}

    public void setPadding(int left, int top, int right, int bottom) {
        checks.Phone.opened.add("keyboard " + bottom);
    }
}
