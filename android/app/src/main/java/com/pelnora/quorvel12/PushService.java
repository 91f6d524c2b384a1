package com.pelnora.quorvel12;

import com.getcapacitor.JSObject;
import com.google.firebase.messaging.FirebaseMessagingService;
import com.google.firebase.messaging.RemoteMessage;

/** The system starts it for every push message; the open application decides what to do with it. */
public class PushService extends FirebaseMessagingService {

    @Override
    public void onNewToken(String token) {
        QuorvelHost.onPushToken(token);
    }

    @Override
    public void onMessageReceived(RemoteMessage message) {
        JSObject data = new JSObject();
        message.getData().forEach((key, value) -> data.put(key, value));
        JSObject received = new JSObject().put("data", data);
        RemoteMessage.Notification notification = message.getNotification();
        if (notification != null) received.put("title", notification.getTitle()).put("body", notification.getBody());
        QuorvelHost.onPushMessage(received);
    }
}
