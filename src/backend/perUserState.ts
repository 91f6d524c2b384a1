import { atom, type WritableAtom } from 'jotai'
import { signatureOf, signedInUserProvider } from './session.ts'

/** State that starts again when another user signs in. */
export function perUserState<T>(initial: T): WritableAtom<T, [T], void> {
  const kept = atom<{ signature: string; value: T } | undefined>(undefined)
  return atom(
    (get) => {
      const state = get(kept)
      return state?.signature === signatureOf(get(signedInUserProvider)) ? state.value : initial
    },
    (get, set, value) => set(kept, { signature: signatureOf(get(signedInUserProvider)), value }),
  )
}
