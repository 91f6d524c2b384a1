package androidx.activity;

import androidx.lifecycle.LifecycleOwner;
import checks.Phone;

public class ComponentActivity extends android.app.Activity implements LifecycleOwner {
    public OnBackPressedDispatcher getOnBackPressedDispatcher() {
        return new OnBackPressedDispatcher();
    }
}

public class EdgeToEdge {
    public static void enable(ComponentActivity activity) {}
}

public abstract class OnBackPressedCallback {
    public OnBackPressedCallback(boolean isEnabled) {}
    public abstract void handleOnBackPressed();
}

public class OnBackPressedDispatcher {
    public void addCallback(LifecycleOwner owner, OnBackPressedCallback callback) {
        Phone.backButton = callback::handleOnBackPressed;
    }
}
