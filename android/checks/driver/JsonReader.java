package checks;

import com.getcapacitor.JSObject;
import java.util.LinkedHashMap;
import java.util.Map;
import java.util.regex.Matcher;
import java.util.regex.Pattern;

/** Reads what the test writes: objects of texts, whole numbers, truth values, null and objects. */
final class JsonReader {

    private static final Pattern TOKEN = Pattern.compile("\\s*(\"(?:[^\"\\\\]|\\\\.)*\"|-?\\d+|true|false|null|[{}:,])");

    private final Matcher tokens;

    JsonReader(String text) {
        tokens = TOKEN.matcher(text);
    }

    Map<String, Object> readObject() {
        next();
        return readMembers();
    }

    private String next() {
        if (!tokens.find()) throw new IllegalArgumentException("Unreadable command");
        return tokens.group(1);
    }

    private Map<String, Object> readMembers() {
        Map<String, Object> members = new LinkedHashMap<>();
        for (String token = next(); !token.equals("}"); token = next()) {
            if (token.equals(",")) continue;
            next();
            members.put(token.substring(1, token.length() - 1), readValue());
        }
        return members;
    }

    private Object readValue() {
        String token = next();
        if (token.equals("{")) {
            JSObject object = new JSObject();
            readMembers().forEach((name, value) -> object.put(name, value));
            return object;
        }
        if (token.startsWith("\"")) return token.substring(1, token.length() - 1).translateEscapes();
        if (token.equals("null")) return null;
        return token.equals("true") || token.equals("false") ? (Object) Boolean.valueOf(token) : Integer.valueOf(token);
    }
}
