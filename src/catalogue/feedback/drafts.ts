import { useState } from 'react'

const drafts = new Map<string, string>()

/** A typed text that waits until it has been sent: leaving its dialog by accident, or a failure, doesn't lose it. */
export function useDraft(key: string): [text: string, setText: (text: string) => void] {
  const [text, setText] = useState(() => drafts.get(key) ?? '')
  return [text, (next) => {
    drafts.set(key, next)
    setText(next)
  }]
}

/** It was sent, or given up. */
export const dropDraft = (key: string): void => void drafts.delete(key)
