import { logFailure } from '../../core/backendErrors.ts'
import { answersPrefix, pageStorage, type TextStorage } from '../textStorage.ts'
import { host } from './host.ts'

/**
 * The phone's own store, read once. The web view writes its storage up to a minute late: a member who had just signed
 * out would be signed in again when the system ends the application.
 */
export async function openStorage(): Promise<TextStorage> {
  const texts = new Map(Object.entries((await host.keptTexts()).value))
  async function keep(key: string, text?: string): Promise<void> {
    if (!(await host.keepText({ key, text })).value) throw new Error(`The phone can't keep ${key}`)
  }
  const storage: TextStorage = {
    getItem: (key) => texts.get(key) ?? null,
    setItem(key, text) {
      texts.set(key, text)
      return keep(key, text)
    },
    removeItem(key) {
      texts.delete(key)
      return keep(key)
    },
    keys: () => [...texts.keys()],
  }
  await moveFromPage(storage).catch((error: unknown) => logFailure('openStorage', error))
  return storage
}

const movedKey = 'moved'

/** Earlier versions kept everything in the page's storage. */
async function moveFromPage(storage: TextStorage): Promise<void> {
  const former = pageStorage.keys().filter((key) => !key.startsWith(answersPrefix))
  if (storage.getItem(movedKey) === null) {
    const missing = former.filter((key) => storage.getItem(key) === null)
    await Promise.all(missing.map((key) => storage.setItem(key, pageStorage.getItem(key) ?? '')))
    await storage.setItem(movedKey, 'yes')
  }
  // Removed late as well, they may be back at the next start.
  for (const key of former) void pageStorage.removeItem(key)
}
