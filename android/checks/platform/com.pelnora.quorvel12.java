package com.pelnora.quorvel12;

public class R {
    public static class drawable {
        public static int ic_notification = 1;
    }
}
