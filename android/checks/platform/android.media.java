package android.media;

import checks.Phone;

public class AudioAttributes {}

public class AudioManager {
    public static final int RINGER_MODE_NORMAL = 2;

    public int getRingerMode() {
        return Phone.ringerMode;
    }
}
