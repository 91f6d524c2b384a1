package android.media;

import android.content.res.AssetFileDescriptor;
import checks.Phone;

public class AudioAttributes {
    public static final int USAGE_NOTIFICATION = 5;
    public static final int CONTENT_TYPE_SONIFICATION = 4;

    public static class Builder {
        public Builder setUsage(int usage) {
            return this;
        }

        public Builder setContentType(int type) {
            return this;
        }

        public AudioAttributes build() {
            return new AudioAttributes();
        }
    }
}

public class AudioFocusRequest {
    public static class Builder {
        public Builder(int gain) {}

        public Builder setAudioAttributes(AudioAttributes attributes) {
            return this;
        }

        public AudioFocusRequest build() {
            return new AudioFocusRequest();
        }
    }
}

/** Each of its sounds lasts until the next one. */
public class MediaPlayer {
    private String file;
    private float volume;
    private boolean isPlaying;

    public interface OnCompletionListener {
        void onCompletion(MediaPlayer player);
    }

    public void setOnCompletionListener(OnCompletionListener listener) {}

    public void reset() {
        if (isPlaying) Phone.opened.add("cut off");
        isPlaying = false;
        file = null;
    }

    public void setAudioAttributes(AudioAttributes attributes) {}

    public void setDataSource(AssetFileDescriptor file) {
        if (this.file != null) throw new IllegalStateException("It has a sound already");
        this.file = file.name;
    }

    public void prepare() {
        if (file == null) throw new IllegalStateException("It has no sound");
    }

    public void setVolume(float left, float right) {
        volume = left;
    }

    public void start() {
        isPlaying = true;
        Phone.opened.add("sound " + file + " " + volume);
    }

    public void release() {}
}

public class AudioManager {
    public static final int RINGER_MODE_NORMAL = 2;

    public static final int STREAM_MUSIC = 3;
    public static final int STREAM_NOTIFICATION = 5;
    public static final int AUDIOFOCUS_GAIN_TRANSIENT_MAY_DUCK = 3;
    public static final int AUDIOFOCUS_REQUEST_GRANTED = 1;

    public int requestAudioFocus(AudioFocusRequest request) {
        return AUDIOFOCUS_REQUEST_GRANTED;
    }

    public int abandonAudioFocusRequest(AudioFocusRequest request) {
        return AUDIOFOCUS_REQUEST_GRANTED;
    }

    public int getRingerMode() {
        return Phone.ringerMode;
    }

    public int getStreamVolume(int stream) {
        return stream == STREAM_MUSIC ? Phone.mediaVolume : 5;
    }
}
