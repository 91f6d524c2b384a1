package android.view;

public interface ViewParent {}

public class Window {}

public class View implements ViewParent {
    public ViewParent getParent() {
        return new View();
    }

    public void setBackgroundColor(int color) {}

    public void setPadding(int left, int top, int right, int bottom) {
        checks.Phone.opened.add("keyboard " + bottom);
    }
}
