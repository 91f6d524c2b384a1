package android.view;

public interface ViewParent {}

public class Window {
    public void setNavigationBarColor(int color) {
        checks.Phone.opened.add("navigation bar " + Integer.toHexString(color));
    }
}

public class View implements ViewParent {
    public ViewParent getParent() {
        return new View();
    }

    public void setBackgroundColor(int color) {}

    public void setPadding(int left, int top, int right, int bottom) {
        checks.Phone.opened.add("keyboard " + bottom);
    }
}
