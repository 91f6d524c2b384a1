import { phone } from '#phone'
import { answersPrefix, pageStorage, type TextStorage } from './textStorage.ts'

/**
 * What the application remembers on this phone. Values are kept as JSON, so a reader can tell
 * when one has another type than it expects.
 */
export interface Preferences {
  /** undefined when the key is absent or its text isn't readable. */
  get(key: string): unknown
  /** Done when the value is on the disk; rejects when the phone can't keep it. */
  set(key: string, value: unknown): Promise<void>
  remove(key: string): Promise<void>
  keys(): string[]
}

let storage = pageStorage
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
  storage = await phone.openStorage()
  // The prefix sets them apart from what else lives in the same storage, the session among it.
  opened = preferencesIn(storage, 'quorvel.')
  return opened
}

/** Copies of the backend's answers. */
export const keptAnswers = preferencesIn(pageStorage, answersPrefix)

function preferencesIn(texts: TextStorage, prefix: string): Preferences {
  return {
    get: (key) => parse(texts.getItem(prefix + key)),
    set: async (key, value) => texts.setItem(prefix + key, JSON.stringify(value)),
    remove: async (key) => texts.removeItem(prefix + key),
    keys: () => texts.keys().filter((key) => key.startsWith(prefix)).map((key) => key.slice(prefix.length)),
  }
}

function parse(text: string | null): unknown {
  if (text === null) return undefined
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** Where the backend client keeps the session, once the preferences are open: its own texts under its own keys. */
export const sessionStore: Omit<TextStorage, 'keys'> = {
  getItem: (key) => storage.getItem(key),
  setItem: (key, text) => storage.setItem(key, text),
  removeItem: (key) => storage.removeItem(key),
}
