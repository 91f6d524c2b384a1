package androidx.core.view;

import android.view.View;
import android.view.Window;
import androidx.core.graphics.Insets;
import checks.Phone;

public interface OnApplyWindowInsetsListener {
    WindowInsetsCompat onApplyWindowInsets(View view, WindowInsetsCompat insets);
}

public class ViewCompat {
    public static void setOnApplyWindowInsetsListener(View view, OnApplyWindowInsetsListener listener) {
        Phone.window = () -> listener.onApplyWindowInsets(view, new WindowInsetsCompat());
    }
}

public class WindowCompat {
    public static WindowInsetsControllerCompat getInsetsController(Window window, View view) {
        return new WindowInsetsControllerCompat();
    }
}

public class WindowInsetsCompat {
    public static final WindowInsetsCompat CONSUMED = new WindowInsetsCompat();

    public Insets getInsets(int types) {
        Insets insets = new Insets();
        if (types == Type.ime()) insets.bottom = Phone.keyboard;
        else insets.top = insets.bottom = 48;
        return insets;
    }

    public static class Type {
        public static int systemBars() {
            return 7;
        }

        public static int ime() {
            return 8;
        }

        public static int displayCutout() {
            return 128;
        }
    }
}

public class WindowInsetsControllerCompat {
    public void setAppearanceLightStatusBars(boolean isLight) {
        Phone.opened.add("bars " + (isLight ? "light" : "dark"));
    }

    public void setAppearanceLightNavigationBars(boolean isLight) {}
}
