package com.getcapacitor;

import android.content.Context;
import android.content.Intent;
import android.content.res.Configuration;
import android.os.Bundle;
import android.webkit.RenderProcessGoneDetail;
import android.webkit.WebView;
import androidx.appcompat.app.AppCompatActivity;
import checks.Page;
import checks.Phone;
import java.lang.annotation.Retention;
import java.lang.annotation.RetentionPolicy;
import java.util.ArrayList;
import java.util.HashSet;
import java.util.List;
import java.util.Map;
import java.util.Set;
import org.json.JSONObject;

public class JSObject extends JSONObject {
    @Override
    public JSObject put(String name, Object value) {
        super.put(name, value);
        return this;
    }

    public String getString(String name) {
        return opt(name) instanceof String text ? text : null;
    }
}

@Retention(RetentionPolicy.RUNTIME) public @interface PluginMethod {}

public enum PermissionState { GRANTED, DENIED, PROMPT }

public abstract class WebViewListener {
    public boolean onRenderProcessGone(WebView page, RenderProcessGoneDetail detail) {
        return false;
    }
}

/** Its listeners are those of its builder: what a plugin adds while it is loaded is lost. */
public class Bridge {
    public static class Builder {
        public WebViewListener listener;

        public Builder addWebViewListener(WebViewListener listener) {
            this.listener = listener;
            return this;
        }
    }

    private final WebView page = new WebView();

    public WebView getWebView() {
        return page;
    }
}

public class BridgeActivity extends AppCompatActivity {
    public Plugin plugin;
    public final Bridge.Builder bridgeBuilder = new Bridge.Builder();
    private Class<? extends Plugin> type;

    public void registerPlugin(Class<? extends Plugin> type) {
        this.type = type;
    }

    @Override
    protected void onCreate(Bundle savedInstanceState) {
        try {
            plugin = type.getConstructor().newInstance();
        } catch (ReflectiveOperationException failure) {
            throw new IllegalStateException(failure);
        }
        plugin.activity = this;
        plugin.load();
        plugin.handleOnNewIntent(getIntent());
    }
}

public class Plugin {
    AppCompatActivity activity;
    private final Bridge bridge = new Bridge();
    private final Set<String> heard = new HashSet<>();
    private final List<Map.Entry<String, JSObject>> kept = new ArrayList<>();

    public void load() {}

    public AppCompatActivity getActivity() {
        return activity;
    }

    public Context getContext() {
        return activity;
    }

    public Bridge getBridge() {
        return bridge;
    }

    protected synchronized void notifyListeners(String event, JSObject data, boolean retainUntilConsumed) {
        if (hasListeners(event)) Page.hear(event, data);
        else if (retainUntilConsumed) kept.add(Map.entry(event, data));
    }

    protected void notifyListeners(String event, JSObject data) {
        notifyListeners(event, data, false);
    }

    protected boolean hasListeners(String event) {
        return heard.contains(event);
    }

    public synchronized void listen(String event) {
        heard.add(event);
        kept.stream().filter(each -> each.getKey().equals(event)).forEach(each -> Page.hear(event, each.getValue()));
        kept.removeIf(each -> each.getKey().equals(event));
    }

    protected void handleOnNewIntent(Intent intent) {}
    protected void handleOnStart() {}
    protected void handleOnStop() {}
    protected void handleOnResume() {}
    protected void handleOnPause() {}
    protected void handleOnDestroy() {}
    protected void handleOnConfigurationChanged(Configuration configuration) {}

    public PermissionState getPermissionState(String alias) {
        return Phone.permissions.contains(alias) ? PermissionState.GRANTED : PermissionState.PROMPT;
    }

    protected void requestPermissionForAlias(String alias, PluginCall call, String callback) {
        Phone.opened.add("permission " + alias);
        if (Phone.isWilling) Phone.permissions.add(alias);
        Page.callBack(this, callback, call);
    }
}

public class PluginCall {
    private final Map<String, Object> arguments;
    private final int id;

    public PluginCall(int id, Map<String, Object> arguments) {
        this.id = id;
        this.arguments = arguments;
    }

    private <T> T read(String name, Class<T> type, T otherwise) {
        return type.isInstance(arguments.get(name)) ? type.cast(arguments.get(name)) : otherwise;
    }

    public String getString(String name) {
        return getString(name, null);
    }

    public String getString(String name, String otherwise) {
        return read(name, String.class, otherwise);
    }

    public Boolean getBoolean(String name, Boolean otherwise) {
        return read(name, Boolean.class, otherwise);
    }

    public Float getFloat(String name, Float otherwise) {
        return arguments.get(name) instanceof Number number ? Float.valueOf(number.floatValue()) : otherwise;
    }

    public Integer getInt(String name, Integer otherwise) {
        return read(name, Integer.class, otherwise);
    }

    public JSObject getObject(String name) {
        return getObject(name, null);
    }

    public JSObject getObject(String name, JSObject otherwise) {
        return read(name, JSObject.class, otherwise);
    }

    public void resolve() {
        resolve(null);
    }

    public void resolve(JSObject data) {
        Page.answer(id, "resolved", data);
    }

    public void reject(String message, String code) {
        Page.answer(id, "rejected", new JSObject().put("message", message).put("code", code));
    }

    public void reject(String message, Exception cause) {
        reject(message, (String) null);
    }
}
