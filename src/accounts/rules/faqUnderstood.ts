import { atom } from 'jotai'

/** The points of "How do I get my app tested?" that were confirmed since the application started. */
export const faqUnderstoodProvider = atom<ReadonlySet<string>>(new Set<string>())
