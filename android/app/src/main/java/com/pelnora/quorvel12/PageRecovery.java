package com.pelnora.quorvel12;

import android.app.Activity;
import android.os.SystemClock;
import android.webkit.RenderProcessGoneDetail;
import android.webkit.WebView;
import com.getcapacitor.WebViewListener;

/** The page has a process of its own, which the system may end and which may crash. Left alone, it takes all with it. */
final class PageRecovery extends WebViewListener {

    /** A page that doesn't even last so long would end again and again. */
    private static final long SHORTEST_LIFE = 10_000;

    private static long lastRecovery = -SHORTEST_LIFE;

    private final Activity activity;

    PageRecovery(Activity activity) {
        this.activity = activity;
    }

    /** False lets the system end the application. */
    @Override
    public boolean onRenderProcessGone(WebView page, RenderProcessGoneDetail detail) {
        long now = SystemClock.elapsedRealtime();
        if (now - lastRecovery < SHORTEST_LIFE) return false;
        lastRecovery = now;
        activity.recreate();
        return true;
    }
}
