package com.pelnora.quorvel12;

import android.app.NotificationChannel;
import android.app.NotificationManager;
import android.app.PendingIntent;
import android.content.Context;
import android.content.Intent;
import android.os.Bundle;
import androidx.core.app.NotificationCompat;
import com.getcapacitor.JSObject;

/** The notifications that the application shows itself, and what a tap on one brings back. */
final class Notifications {

    /** Marks the intent of a tapped notification. */
    static final String PAYLOAD = "com.pelnora.quorvel12.PAYLOAD";

    private final Context context;
    private final NotificationManager manager;

    Notifications(Context context) {
        this.context = context;
        manager = context.getSystemService(NotificationManager.class);
    }

    void createChannel(String id, String name, String description) {
        NotificationChannel channel = new NotificationChannel(id, name, NotificationManager.IMPORTANCE_HIGH);
        channel.setDescription(description);
        channel.setSound(null, null);
        channel.enableVibration(true);
        manager.createNotificationChannel(channel);
    }

    void deleteChannel(String id) {
        manager.deleteNotificationChannel(id);
    }

    void show(int id, JSObject channel, String title, String body, String payload) {
        String channelId = channel.getString("id");
        boolean isMissing = manager.getNotificationChannel(channelId) == null;
        if (isMissing) createChannel(channelId, channel.getString("name"), null);
        Intent open = new Intent(context, MainActivity.class).putExtra(PAYLOAD, payload);
        int flags = PendingIntent.FLAG_UPDATE_CURRENT | PendingIntent.FLAG_IMMUTABLE;
        manager.notify(id, new NotificationCompat.Builder(context, channelId)
            .setSmallIcon(R.drawable.ic_notification)
            .setContentTitle(title)
            .setContentText(body)
            .setContentIntent(PendingIntent.getActivity(context, id, open, flags))
            .setAutoCancel(true)
            .setSilent(true)
            .build());
    }

    /** A push message that the phone has shown hands its data over as texts beside the intent. */
    static boolean isPushMessage(Intent intent) {
        return intent.hasExtra("google.message_id");
    }

    static JSObject messageOf(Intent intent) {
        JSObject data = new JSObject();
        Bundle texts = intent.getExtras();
        for (String key : texts.keySet()) data.put(key, texts.getString(key));
        return new JSObject().put("data", data);
    }
}
