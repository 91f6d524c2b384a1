import { AuthFailure } from '../core/failures.ts'

export async function signInWithGoogle(): Promise<void> {
  throw new AuthFailure('googleNotReady')
}

export async function signInWithGoogleInBrowser(): Promise<void> {
  throw new AuthFailure('googleNotReady')
}
