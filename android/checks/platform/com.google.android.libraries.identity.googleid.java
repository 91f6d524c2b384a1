package com.google.android.libraries.identity.googleid;

import android.os.Bundle;
import androidx.credentials.CredentialOption;
import checks.Phone;

public class GetSignInWithGoogleOption extends CredentialOption {
    public static class Builder {
        public Builder(String serverClientId) {
            Phone.clientId = serverClientId;
        }

        public GetSignInWithGoogleOption build() {
            return new GetSignInWithGoogleOption();
        }
    }
}

public class GoogleIdTokenCredential {
    private final String token;

    private GoogleIdTokenCredential(String token) {
        this.token = token;
    }

    public static GoogleIdTokenCredential createFrom(Bundle data) {
        return new GoogleIdTokenCredential(data.getString("token"));
    }

    public String getIdToken() {
        return token;
    }
}
