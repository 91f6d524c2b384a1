package com.google.firebase.messaging;

import checks.Phone;
import com.google.android.gms.tasks.Task;
import java.util.Map;

public class FirebaseMessaging {
    public static FirebaseMessaging getInstance() {
        if (Phone.pushToken == null) throw new IllegalStateException("Default FirebaseApp is not initialized");
        return new FirebaseMessaging();
    }

    public Task<String> getToken() {
        return new Task<>(Phone.pushToken, null);
    }
}

public class FirebaseMessagingService {
    public void onNewToken(String token) {}
    public void onMessageReceived(RemoteMessage message) {}
}

public class RemoteMessage {
    public Map<String, String> getData() {
        return Map.of("route", "/hub");
    }

    public Notification getNotification() {
        return new Notification();
    }

    public static class Notification {
        public String getTitle() {
            return "Title";
        }

        public String getBody() {
            return null;
        }
    }
}
