/** Texts under keys, as the page's own storage has them. A write is done when the text outlasts the process. */
export interface TextStorage {
  getItem(key: string): string | null
  setItem(key: string, text: string): void | Promise<void>
  removeItem(key: string): void | Promise<void>
  keys(): string[]
}

export const pageStorage: TextStorage = {
  getItem: (key) => window.localStorage.getItem(key),
  setItem: (key, text) => window.localStorage.setItem(key, text),
  removeItem: (key) => window.localStorage.removeItem(key),
  keys: () => Object.keys(window.localStorage),
}

/** Answers of the backend begin so. They stay in the page's storage on every phone: they are long, and may get lost. */
export const answersPrefix = 'quorvel.disk_cache.'
