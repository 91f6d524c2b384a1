package com.pelnora.quorvel12;

import android.app.Activity;
import android.content.pm.ActivityInfo;
import android.content.res.Configuration;
import android.graphics.Color;
import android.os.Build;
import android.view.HapticFeedbackConstants;
import android.view.View;
import android.webkit.WebView;
import androidx.core.graphics.Insets;
import androidx.core.view.ViewCompat;
import androidx.core.view.WindowCompat;
import androidx.core.view.WindowInsetsCompat;
import androidx.core.view.WindowInsetsControllerCompat;
import com.getcapacitor.JSObject;
import java.util.function.Consumer;

/** Fits the page into the phone's window. It reaches under the system's bars and ends above the keyboard. */
final class PageFrame {

    /** As newer versions draw them behind the system's buttons */
    private static final int DARK_SCRIM = 0x801B1B1B;
    private static final int LIGHT_SCRIM = 0xE6FFFFFF;

    private final Activity activity;
    private final WebView page;

    /** The listener gets how far the bars reach into the page, in the page's own pixels. */
    PageFrame(Activity activity, WebView page, Consumer<JSObject> onInsets) {
        this.activity = activity;
        this.page = page;
        // The window's colour, light or dark, shows until the page has drawn.
        page.setBackgroundColor(Color.TRANSPARENT);
        limitTextSize(activity.getResources().getConfiguration());
        ViewCompat.setOnApplyWindowInsetsListener((View) page.getParent(), (frame, insets) -> {
            int keyboard = insets.getInsets(WindowInsetsCompat.Type.ime()).bottom;
            frame.setPadding(0, 0, 0, keyboard);
            int coveringTypes = WindowInsetsCompat.Type.systemBars() | WindowInsetsCompat.Type.displayCutout();
            Insets bars = insets.getInsets(coveringTypes);
            double density = activity.getResources().getDisplayMetrics().density;
            onInsets.accept(new JSObject()
                .put("top", bars.top / density)
                .put("right", bars.right / density)
                .put("bottom", keyboard > 0 ? 0 : bars.bottom / density)
                .put("left", bars.left / density));
            return WindowInsetsCompat.CONSUMED;
        });
    }

    /** The web view enlarges its text as the phone is set; the pages are made for 100 to 130 percent. */
    void limitTextSize(Configuration phone) {
        page.getSettings().setTextZoom(Math.max(100, Math.min(130, Math.round(100 * phone.fontScale))));
    }

    /** The pages stand upright; photos may turn with the phone. */
    void allowLandscape(boolean isAllowed) {
        activity.runOnUiThread(() -> activity.setRequestedOrientation(
            isAllowed ? ActivityInfo.SCREEN_ORIENTATION_FULL_USER : ActivityInfo.SCREEN_ORIENTATION_USER_PORTRAIT));
    }

    /** Felt as strongly as the user has set it on the phone; it needs no permission. */
    void giveHaptic(String kind) {
        int feedback = switch (kind) {
            case "selectionClick" -> HapticFeedbackConstants.CLOCK_TICK;
            case "lightImpact" -> HapticFeedbackConstants.VIRTUAL_KEY;
            case "heavyImpact" -> HapticFeedbackConstants.LONG_PRESS;
            default -> throw new IllegalArgumentException("There is no haptic " + kind);
        };
        activity.runOnUiThread(() -> page.performHapticFeedback(feedback));
    }

    /** Dark bars have light icons. */
    void showDarkBars(boolean areDark) {
        activity.runOnUiThread(() -> {
            WindowInsetsControllerCompat bars = WindowCompat.getInsetsController(activity.getWindow(), page);
            bars.setAppearanceLightStatusBars(!areDark);
            bars.setAppearanceLightNavigationBars(!areDark);
            // Older versions leave the bar in the colour of the phone's theme, which may be the one of the buttons.
            if (Build.VERSION.SDK_INT < 29) activity.getWindow().setNavigationBarColor(areDark ? DARK_SCRIM : LIGHT_SCRIM);
        });
    }
}
