package com.pelnora.quorvel12;

import com.getcapacitor.JSObject;
import com.getcapacitor.PluginCall;
import com.google.android.gms.tasks.Task;
import java.util.concurrent.Callable;
import java.util.concurrent.Executors;
import java.util.function.Function;

/** How the page's calls are answered: a failure becomes a rejection, never the end of the application. */
final class Answers {

    private Answers() {}

    /** Only objects cross the bridge. */
    static JSObject valueOf(Object value) {
        return new JSObject().put("value", value);
    }

    static void answer(PluginCall call, Callable<Object> question) {
        try {
            call.resolve(valueOf(question.call()));
        } catch (Exception failure) {
            call.reject(failure.toString(), failure);
        }
    }

    static void carryOut(PluginCall call, Runnable request) {
        answer(call, Executors.callable(request));
    }

    static <Result> void answerLater(PluginCall call, Callable<Task<Result>> question, Function<Result, Object> read) {
        try {
            question.call()
                .addOnSuccessListener(result -> call.resolve(valueOf(read.apply(result))))
                .addOnFailureListener(failure -> call.reject(failure.toString(), failure));
        } catch (Exception failure) {
            call.reject(failure.toString(), failure);
        }
    }
}
