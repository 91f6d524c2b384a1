package com.getcapacitor.annotation;

public @interface CapacitorPlugin {
    String name();
    Permission[] permissions();
}

public @interface Permission {
    String alias();
    String[] strings();
}

public @interface PermissionCallback {}
