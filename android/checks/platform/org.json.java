package org.json;

import java.util.LinkedHashMap;
import java.util.List;
import java.util.Map;
import java.util.stream.Collectors;

public class JSONObject {
    private final Map<String, Object> members = new LinkedHashMap<>();

    public Map<String, Object> members() {
        return members;
    }

    public JSONObject put(String name, Object value) {
        if (value == null) members.remove(name);
        else members.put(name, value);
        return this;
    }

    public Object remove(String name) {
        return members.remove(name);
    }

    public Object opt(String name) {
        return members.get(name);
    }

    @Override
    public String toString() {
        return textOf(members);
    }

    private static String textOf(Object value) {
        if (value instanceof JSONObject object) return object.toString();
        if (value instanceof Map<?, ?> map) {
            return map.entrySet().stream().map(member -> textOf(member.getKey()) + ":" + textOf(member.getValue()))
                .collect(Collectors.joining(",", "{", "}"));
        }
        if (value instanceof List<?> list) return list.stream().map(JSONObject::textOf).collect(Collectors.joining(",", "[", "]"));
        if (value == null || value instanceof Number || value instanceof Boolean) return String.valueOf(value);
        String escaped = value.toString().replace("\\", "\\\\").replace("\"", "\\\"").replace("\n", "\\n");
        return '"' + escaped + '"';
    }
}
