package androidx.credentials;

import android.content.Context;
import android.os.Bundle;
import android.os.CancellationSignal;
import androidx.credentials.exceptions.ClearCredentialException;
import androidx.credentials.exceptions.GetCredentialException;
import checks.Phone;
import java.util.concurrent.Executor;

public class CredentialOption {}

public class ClearCredentialStateRequest {}

public class Credential {
    public Bundle getData() {
        Bundle data = new Bundle();
        data.values.put("token", "token for " + Phone.clientId);
        return data;
    }
}

public class GetCredentialRequest {
    public static class Builder {
        public Builder addCredentialOption(CredentialOption option) {
            return this;
        }

        public GetCredentialRequest build() {
            return new GetCredentialRequest();
        }
    }
}

public class GetCredentialResponse {
    public Credential getCredential() {
        return new Credential();
    }
}

public interface CredentialManagerCallback<R, E> {
    void onResult(R result);
    void onError(E failure);
}

public interface CredentialManager {
    static CredentialManager create(Context context) {
        return new CredentialManager() {};
    }

    default void getCredentialAsync(
        Context context, GetCredentialRequest request, CancellationSignal signal, Executor executor,
        CredentialManagerCallback<GetCredentialResponse, GetCredentialException> callback
    ) {
        if (Phone.accountFailure == null) callback.onResult(new GetCredentialResponse());
        else callback.onError(Phone.accountFailure);
    }

    default void clearCredentialStateAsync(
        ClearCredentialStateRequest request, CancellationSignal signal, Executor executor,
        CredentialManagerCallback<Void, ClearCredentialException> callback
    ) {
        callback.onResult(null);
    }
}
