package com.pelnora.quorvel12;

import android.content.Intent;
import android.os.Bundle;
import androidx.activity.EdgeToEdge;
import com.getcapacitor.BridgeActivity;

/** The window around the web page that is the application. */
public class MainActivity extends BridgeActivity {

    @Override
    protected void onCreate(Bundle savedInstanceState) {
        // Restored, or opened from the list of recent apps, it gets its first intent again: that link or share is done.
        boolean isRepeated = savedInstanceState != null
            || (getIntent().getFlags() & Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0;
        if (isRepeated) setIntent(new Intent(Intent.ACTION_MAIN));

        registerPlugin(QuorvelHost.class);
        bridgeBuilder.addWebViewListener(new PageRecovery(this));
        super.onCreate(savedInstanceState);
        EdgeToEdge.enable(this);
    }
}
