/**
 * What the application remembers on this phone. Values are kept as JSON, so a reader can tell
 * when one has another type than it expects.
 */
export interface Preferences {
  /** undefined when the key is absent or its text isn't readable. */
  get(key: string): unknown
  /** Rejects when the phone can't keep the value. */
  set(key: string, value: unknown): Promise<void>
  remove(key: string): Promise<void>
  keys(): string[]
}

/** Sets the preferences apart from what else lives in the same storage, the session among it. */
const prefix = 'quorvel.'

let opening: Promise<Preferences> | undefined
let opened: Preferences | undefined

/** One store for the process; after a failure the next caller tries again. */
export function openPreferences(): Promise<Preferences> {
  opening ??= open().catch((error: unknown) => {
    opening = undefined
    throw error
  })
  return opening
}

/** The store that start-up has opened, for those who can't wait. */
export function openedPreferences(): Preferences {
  if (!opened) throw new Error('The preferences are read before they are open')
  return opened
}

async function open(): Promise<Preferences> {
  const storage = window.localStorage
  storage.getItem(prefix)
  opened = {
    get: (key) => parse(storage.getItem(prefix + key)),
    set: async (key, value) => storage.setItem(prefix + key, JSON.stringify(value)),
    remove: async (key) => storage.removeItem(prefix + key),
    keys: () => Object.keys(storage).filter((key) => key.startsWith(prefix)).map((key) => key.slice(prefix.length)),
  }
  return opened
}

function parse(text: string | null): unknown {
  if (text === null) return undefined
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

export type TextStorage = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>

/** Where the backend client keeps the session: its own texts under its own keys. */
export const sessionStore: TextStorage = {
  getItem: (key) => window.localStorage.getItem(key),
  setItem: (key, text) => window.localStorage.setItem(key, text),
  removeItem: (key) => window.localStorage.removeItem(key),
}
