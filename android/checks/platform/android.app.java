package android.app;

import android.content.Context;
import android.content.Intent;
import android.os.Bundle;
import android.view.Window;
import checks.Phone;
import java.util.HashMap;
import java.util.Map;

public class Activity extends Context {
    private Intent intent;

    protected void onCreate(Bundle savedInstanceState) {}

    public Intent getIntent() {
        return intent;
    }

    public void setIntent(Intent intent) {
        this.intent = intent;
    }

    public boolean moveTaskToBack(boolean evenIfNotFirst) {
        return Phone.opened.add("another application");
    }

    public void setRequestedOrientation(int orientation) {
        Phone.opened.add("orientation " + orientation);
    }

    public void recreate() {
        Phone.opened.add("the application anew");
    }

    public void runOnUiThread(Runnable action) {
        action.run();
    }

    public Window getWindow() {
        return new Window();
    }
}

public class Notification {}

public class NotificationChannel {
    public final String id;

    public NotificationChannel(String id, CharSequence name, int importance) {
        this.id = id;
    }

    public void setDescription(String description) {}
    public void setSound(android.net.Uri sound, android.media.AudioAttributes attributes) {}
    public void enableVibration(boolean isOn) {}
}

public class NotificationManager {
    public static final int IMPORTANCE_HIGH = 4;
    private final Map<String, NotificationChannel> channels = new HashMap<>();

    public void createNotificationChannel(NotificationChannel channel) {
        channels.put(channel.id, channel);
    }

    public void deleteNotificationChannel(String id) {
        channels.remove(id);
    }

    public NotificationChannel getNotificationChannel(String id) {
        return channels.get(id);
    }

    public void notify(int id, Notification notification) {
        Phone.opened.add("notification " + id + " " + notification + " in " + channels.keySet());
    }
}

public class PendingIntent {
    public static final int FLAG_UPDATE_CURRENT = 1 << 27;
    public static final int FLAG_IMMUTABLE = 1 << 26;

    public static PendingIntent getActivity(Context context, int requestCode, Intent intent, int flags) {
        Phone.pending = intent;
        return new PendingIntent();
    }
}
