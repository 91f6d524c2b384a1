package com.google.android.gms.tasks;

public interface OnSuccessListener<T> {
    void onSuccess(T result);
}

public interface OnFailureListener {
    void onFailure(Exception failure);
}

public interface OnCompleteListener<T> {
    void onComplete(Task<T> task);
}

public class Task<T> {
    private final T result;
    private final Exception failure;

    public Task(T result, Exception failure) {
        this.result = result;
        this.failure = failure;
    }

    public Task<T> addOnSuccessListener(OnSuccessListener<? super T> listener) {
        if (failure == null) listener.onSuccess(result);
        return this;
    }

    public Task<T> addOnFailureListener(OnFailureListener listener) {
        if (failure != null) listener.onFailure(failure);
        return this;
    }

    public Task<T> addOnCompleteListener(OnCompleteListener<T> listener) {
        listener.onComplete(this);
        return this;
    }
}
