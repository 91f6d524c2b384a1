package androidx.credentials.exceptions;

public class ClearCredentialException extends Exception {}

public class GetCredentialException extends Exception {}

public class GetCredentialCancellationException extends GetCredentialException {}

public class GetCredentialInterruptedException extends GetCredentialException {}

public class GetCredentialProviderConfigurationException extends GetCredentialException {}

public class GetCredentialUnsupportedException extends GetCredentialException {}

public class NoCredentialException extends GetCredentialException {}
