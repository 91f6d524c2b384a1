package android.graphics;

import java.io.OutputStream;
import java.io.PrintStream;

public class Bitmap {
    public enum Config { ARGB_8888 }
    public enum CompressFormat { PNG }

    public static Bitmap createBitmap(int width, int height, Config config) {
        return new Bitmap();
    }

    public boolean compress(CompressFormat format, int quality, OutputStream file) {
        new PrintStream(file, true).print("icon");
        return true;
    }
}

public class BitmapFactory {
    public static class Options {
        public boolean inJustDecodeBounds;
        public String outMimeType;
    }

    public static Bitmap decodeByteArray(byte[] file, int offset, int length, Options options) {
        options.outMimeType = file[0] == (byte) 0x89 ? "image/png" : file[0] == (byte) 0xFF ? "image/jpeg" : null;
        return null;
    }
}

public class Color {
    public static final int TRANSPARENT = 0;
}

public class Canvas {
    public Canvas(Bitmap picture) {}
}
