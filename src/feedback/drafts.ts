import { useState } from 'react'
import { signatureOf, signedInUser } from '../backend/session.ts'

const drafts = new Map<string, string>()
/** Whoever signs in next on this phone doesn't see them. */
const ownKey = (key: string) => `${signatureOf(signedInUser.get())}|${key}`

/** A typed text that waits until it has been sent: leaving its dialog by accident, or a failure, doesn't lose it. */
export function useDraft(key: string): [text: string, setText: (text: string) => void] {
  const [text, setText] = useState(() => drafts.get(ownKey(key)) ?? '')
  return [text, (next) => {
    drafts.set(ownKey(key), next)
    setText(next)
  }]
}

/** It was sent, or given up. */
export const dropDraft = (key: string): void => void drafts.delete(ownKey(key))
