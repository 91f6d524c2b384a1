package androidx.core.app;

import android.app.Notification;
import android.app.PendingIntent;
import android.content.Context;

public class NotificationCompat {
    public static class Builder {
        private String text = "";

        public Builder(Context context, String channelId) {}

        public Builder setSmallIcon(int icon) {
            return this;
        }

        public Builder setContentTitle(CharSequence title) {
            text += title;
            return this;
        }

        public Builder setContentText(CharSequence body) {
            text += ": " + body;
            return this;
        }

        public Builder setContentIntent(PendingIntent intent) {
            return this;
        }

        public Builder setAutoCancel(boolean isOn) {
            return this;
        }

        public Builder setSilent(boolean isOn) {
            return this;
        }

        public Notification build() {
            return new Notification() {
                @Override
                public String toString() {
                    return text;
                }
            };
        }
    }
}
