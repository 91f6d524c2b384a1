package android.media;

import checks.Phone;

public class AudioAttributes {}

public class AudioManager {
    public static final int RINGER_MODE_NORMAL = 2;

    public static final int STREAM_MUSIC = 3;

    public int getRingerMode() {
        return Phone.ringerMode;
    }

    public int getStreamVolume(int stream) {
        return stream == STREAM_MUSIC ? Phone.mediaVolume : 5;
    }
}
