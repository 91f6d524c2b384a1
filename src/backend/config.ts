const env = import.meta.env as Record<string, string | undefined>

/** The built application's settings; each can be given when it is built (see the README). */
export const backendUrl = env.VITE_BACKEND_URL ?? 'http://localhost:54321'
/** The public key of the backend that this build was made for. */
export const builtInAnonKey = env.VITE_ANON_KEY ?? ''
/** A JSON file on the maker's web host; its `anon_key` replaces the built-in one from the next start on. */
export const remoteConfigUrl = env.VITE_REMOTE_CONFIG_URL ?? `${backendUrl}/config.json`
/** Backends below this suffix are reached directly, others through the maker's own gateway. */
export const platformDomainSuffix = env.VITE_PLATFORM_DOMAIN ?? '.supabase.co'
/** Tells a new member that the e-mail address is confirmed. */
export const signUpConfirmationPageUrl = env.VITE_CONFIRMATION_URL ?? `${backendUrl}/confirmed`
export const googleWebClientId = env.VITE_GOOGLE_CLIENT_ID ?? 'local-google-client'

/** Draws the code of a bank transfer, asked with the account, bank, amount and message. */
export const qrImageUrl = env.VITE_QR_HOST ? `https://${env.VITE_QR_HOST}/img` : `${backendUrl}/img`
/** Where members who don't use Vietnamese banks can support the administrator. */
export const donationPayPalUrl = env.VITE_PAYPAL_URL ?? 'https://www.paypal.com/donate'

/** The community's Google Group: through it the store gives members one another's test versions. */
export const communityGroupEmail = env.VITE_GROUP_EMAIL ?? 'quorvel-testers@googlegroups.com'
export const communityGroupName = communityGroupEmail.split('@')[0] ?? communityGroupEmail
export const communityGroupUrl = env.VITE_GROUP_URL ?? `https://groups.google.com/g/${communityGroupName}`
/** The Google account whose script reads the group's members; see docs/GROUP-SYNC.md. */
export const groupSyncAccount = env.VITE_GROUP_SYNC_ACCOUNT ?? 'quorvel.testers@gmail.com'

export const backendHost = new URL(backendUrl).hostname
/** Where the client keeps the session in the preference store. */
export const sessionKey = `sb-${backendHost.split('.')[0]}-auth-token`
