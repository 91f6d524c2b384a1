package com.pelnora.quorvel12;

import android.app.Activity;
import android.content.ActivityNotFoundException;
import android.content.Intent;
import android.content.pm.ApplicationInfo;
import android.content.pm.PackageInfo;
import android.content.pm.PackageManager;
import android.graphics.Bitmap;
import android.graphics.Canvas;
import android.graphics.drawable.Drawable;
import android.media.AudioManager;
import android.net.Uri;
import android.os.Build;
import android.provider.Settings;
import com.getcapacitor.JSObject;
import java.io.ByteArrayOutputStream;
import java.io.File;
import java.io.IOException;
import java.util.Base64;

/**
 * The device channel: questions about packages and the phone. What isn't so is answered with false or null; what can't
 * be told fails.
 */
final class DeviceChannel {

    private static final int ICON_SIDE = 256;

    private final Activity activity;
    private final PackageManager packages;

    DeviceChannel(Activity activity) {
        this.activity = activity;
        packages = activity.getPackageManager();
    }

    Object answer(String method, JSObject arguments) throws Exception {
        return switch (method) {
            case "isInstalled" -> find(packageIn(arguments)) != null;
            case "installedVersion" -> installedVersion(packageIn(arguments));
            case "installedApp" -> installedApp(packageIn(arguments));
            case "launchApp" -> open(packages.getLaunchIntentForPackage(packageIn(arguments)));
            case "uninstallApp" -> openScreenOf(packageIn(arguments), Intent.ACTION_DELETE);
            case "openAppDetails" -> openScreenOf(packageIn(arguments), Settings.ACTION_APPLICATION_DETAILS_SETTINGS);
            case "openPlayStore" -> openStore(packageIn(arguments));
            case "openChrome" -> open(packages.getLaunchIntentForPackage("com.android.chrome"));
            case "saveImage" -> saveImage(arguments);
            // To the phone the page's sounds are media, which have a volume of their own.
            case "phoneSoundOn" -> isHeard(activity.getSystemService(AudioManager.class), AudioManager.STREAM_MUSIC);
            case "androidId" -> Settings.Secure.getString(activity.getContentResolver(), Settings.Secure.ANDROID_ID);
            // The web view sends all requests through its own network engine.
            case "cronetInstall" -> false;
            default -> throw new IllegalArgumentException("The device channel has no method " + method);
        };
    }

    private static String packageIn(JSObject arguments) {
        return required(arguments, "package");
    }

    private static String required(JSObject arguments, String name) {
        String value = arguments.getString(name);
        if (value == null || value.isEmpty()) throw new IllegalArgumentException("No argument " + name);
        return value;
    }

    /** Null when it isn't installed. */
    private PackageInfo find(String packageName) {
        try {
            return packages.getPackageInfo(packageName, 0);
        } catch (PackageManager.NameNotFoundException notInstalled) {
            return null;
        }
    }

    private JSObject installedVersion(String packageName) {
        PackageInfo info = find(packageName);
        if (info == null) return null;
        return new JSObject()
            .put("versionName", info.versionName)
            .put("versionCode", info.versionCode)
            .put("lastUpdateTime", info.lastUpdateTime);
    }

    private JSObject installedApp(String packageName) {
        PackageInfo info = find(packageName);
        if (info == null) return null;
        ApplicationInfo app = info.applicationInfo;
        return new JSObject()
            .put("label", app.loadLabel(packages).toString())
            .put("icon", Base64.getEncoder().encodeToString(pngOf(app.loadIcon(packages))));
    }

    private static byte[] pngOf(Drawable icon) {
        Bitmap picture = Bitmap.createBitmap(ICON_SIDE, ICON_SIDE, Bitmap.Config.ARGB_8888);
        icon.setBounds(0, 0, ICON_SIDE, ICON_SIDE);
        icon.draw(new Canvas(picture));
        ByteArrayOutputStream file = new ByteArrayOutputStream();
        picture.compress(Bitmap.CompressFormat.PNG, 100, file);
        return file.toByteArray();
    }

    /** The system's screens about a package open for any name; without the package they show nothing. */
    private boolean openScreenOf(String packageName, String action) {
        return find(packageName) != null && open(new Intent(action, Uri.fromParts("package", packageName, null)));
    }

    private boolean openStore(String packageName) {
        Uri page = Uri.parse("market://details?id=" + Uri.encode(packageName));
        return open(new Intent(Intent.ACTION_VIEW, page).setPackage("com.android.vending"));
    }

    boolean openAddress(String address) {
        return open(new Intent(Intent.ACTION_VIEW, Uri.parse(address).normalizeScheme()));
    }

    /** False when there is nothing to open, or nothing that opens it. */
    private boolean open(Intent intent) {
        if (intent == null) return false;
        try {
            activity.startActivity(intent);
            return true;
        } catch (ActivityNotFoundException nothingOpensIt) {
            return false;
        }
    }

    static boolean isHeard(AudioManager audio, int stream) {
        return audio.getRingerMode() == AudioManager.RINGER_MODE_NORMAL && audio.getStreamVolume(stream) > 0;
    }

    boolean saveImage(JSObject arguments) throws IOException {
        byte[] bytes = Base64.getDecoder().decode(required(arguments, "bytes"));
        return Gallery.save(activity.getContentResolver(), bytes, required(arguments, "name"));
    }

    JSObject packageInfo() {
        PackageInfo info = find(activity.getPackageName());
        return new JSObject()
            .put("appName", info.applicationInfo.loadLabel(packages).toString())
            .put("packageName", info.packageName)
            .put("version", info.versionName)
            .put("buildNumber", String.valueOf(info.versionCode));
    }

    JSObject buildInfo() {
        return new JSObject()
            .put("fingerprint", Build.FINGERPRINT)
            .put("model", Build.MODEL)
            .put("product", Build.PRODUCT)
            .put("hardware", Build.HARDWARE)
            .put("brand", Build.BRAND)
            .put("device", Build.DEVICE)
            .put("manufacturer", Build.MANUFACTURER)
            .put("release", Build.VERSION.RELEASE)
            .put("sdkLevel", Build.VERSION.SDK_INT)
            // An emulator talks to its computer through these.
            .put("isPhysicalDevice", !new File("/dev/qemu_pipe").exists() && !new File("/dev/goldfish_pipe").exists());
    }
}
