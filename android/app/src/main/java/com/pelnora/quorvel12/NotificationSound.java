package com.pelnora.quorvel12;

import android.content.Context;
import android.content.res.AssetFileDescriptor;
import android.media.AudioAttributes;
import android.media.AudioFocusRequest;
import android.media.AudioManager;
import android.media.MediaPlayer;
import java.io.IOException;

/** The sound of a new notification: as loud as the phone's others, while music and the like get quieter for a moment. */
final class NotificationSound {

    private final Context context;
    private final AudioManager audio;
    private final AudioAttributes kind = new AudioAttributes.Builder()
        .setUsage(AudioAttributes.USAGE_NOTIFICATION)
        .setContentType(AudioAttributes.CONTENT_TYPE_SONIFICATION)
        .build();
    private final AudioFocusRequest turn = new AudioFocusRequest.Builder(AudioManager.AUDIOFOCUS_GAIN_TRANSIENT_MAY_DUCK)
        .setAudioAttributes(kind)
        .build();
    private final MediaPlayer player = new MediaPlayer();

    NotificationSound(Context context) {
        this.context = context;
        audio = context.getSystemService(AudioManager.class);
        player.setOnCompletionListener(ended -> audio.abandonAudioFocusRequest(turn));
    }

    /** Cuts off the last one. False when the phone is silent. */
    boolean play(String address, float volume) throws IOException {
        if (!DeviceChannel.isHeard(audio, AudioManager.STREAM_NOTIFICATION)) return false;
        // The page's files lie there in the package.
        try (AssetFileDescriptor file = context.getAssets().openFd("public" + address)) {
            player.reset();
            player.setAudioAttributes(kind);
            player.setDataSource(file);
        }
        player.prepare();
        player.setVolume(volume, volume);
        // It is refused during a call.
        if (audio.requestAudioFocus(turn) == AudioManager.AUDIOFOCUS_REQUEST_GRANTED) player.start();
        return true;
    }

    void release() {
        player.release();
        audio.abandonAudioFocusRequest(turn);
    }
}
