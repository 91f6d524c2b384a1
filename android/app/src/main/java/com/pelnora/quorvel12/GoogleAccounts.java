package com.pelnora.quorvel12;

import android.app.Activity;
import android.content.Context;
import android.os.Bundle;
import androidx.credentials.ClearCredentialStateRequest;
import androidx.credentials.CredentialManager;
import androidx.credentials.CredentialManagerCallback;
import androidx.credentials.GetCredentialRequest;
import androidx.credentials.GetCredentialResponse;
import androidx.credentials.exceptions.ClearCredentialException;
import androidx.credentials.exceptions.GetCredentialCancellationException;
import androidx.credentials.exceptions.GetCredentialException;
import androidx.credentials.exceptions.GetCredentialInterruptedException;
import androidx.credentials.exceptions.GetCredentialProviderConfigurationException;
import androidx.credentials.exceptions.GetCredentialUnsupportedException;
import androidx.credentials.exceptions.NoCredentialException;
import com.getcapacitor.PluginCall;
import com.google.android.libraries.identity.googleid.GetSignInWithGoogleOption;
import com.google.android.libraries.identity.googleid.GoogleIdTokenCredential;

/** The phone's own picker of Google accounts. */
final class GoogleAccounts {

    private GoogleAccounts() {}

    /** Answers with the identity token of the account that the user chose. */
    static void pick(Activity activity, PluginCall call) {
        String clientId = call.getString("clientId", "");
        if (clientId.isEmpty()) {
            call.reject("The client's identifier is missing", "clientConfigurationError");
            return;
        }
        GetSignInWithGoogleOption option = new GetSignInWithGoogleOption.Builder(clientId).build();
        GetCredentialRequest request = new GetCredentialRequest.Builder().addCredentialOption(option).build();
        CredentialManager.create(activity).getCredentialAsync(activity, request, null, Runnable::run,
            new CredentialManagerCallback<GetCredentialResponse, GetCredentialException>() {
                @Override
                public void onResult(GetCredentialResponse response) {
                    try {
                        Bundle account = response.getCredential().getData();
                        call.resolve(Answers.valueOf(GoogleIdTokenCredential.createFrom(account).getIdToken()));
                    } catch (Exception notFromGoogle) {
                        call.reject(notFromGoogle.getMessage(), "unknownError");
                    }
                }

                @Override
                public void onError(GetCredentialException failure) {
                    call.reject(failure.getMessage(), problemOf(failure));
                }
            });
    }

    /** The names of src/platform/googleAccount.ts */
    private static String problemOf(GetCredentialException failure) {
        if (failure instanceof GetCredentialCancellationException) return "canceled";
        if (failure instanceof GetCredentialInterruptedException) return "interrupted";
        if (failure instanceof GetCredentialProviderConfigurationException) return "providerConfigurationError";
        if (failure instanceof GetCredentialUnsupportedException) return "uiUnavailable";
        return failure instanceof NoCredentialException ? "uiUnavailable" : "unknownError";
    }

    static void forget(Context context, PluginCall call) {
        ClearCredentialStateRequest request = new ClearCredentialStateRequest();
        CredentialManager.create(context).clearCredentialStateAsync(request, null, Runnable::run,
            new CredentialManagerCallback<Void, ClearCredentialException>() {
                @Override
                public void onResult(Void nothing) {
                    call.resolve();
                }

                @Override
                public void onError(ClearCredentialException failure) {
                    call.reject(failure.getMessage(), failure);
                }
            });
    }
}
