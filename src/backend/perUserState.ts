import { atom, type WritableAtom } from 'jotai'
import { signedInUserProvider } from './session.ts'

/** State that starts again whenever somebody signs in or out. */
export function perUserState<T>(initial: T): WritableAtom<T, [T], void> {
  const current = atom((get) => {
    get(signedInUserProvider)
    return atom(initial)
  })
  return atom((get) => get(get(current)), (get, set, value) => set(get(current), value))
}
