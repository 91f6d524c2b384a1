import { useCallback, useEffect, useEffectEvent, useRef } from 'react'
import { phone } from '#phone'
import { signedInUser } from '../../backend/session.ts'
import { writePreference } from '../../backend/settings.ts'
import { todayQuotaDayKey } from '../../core/formats.ts'
import { isObject, type JsonObject } from '../../core/json.ts'
import { openedPreferences } from '../../platform/preferences.ts'
import { parseTypingStats, type TypingStats } from './typing.ts'

/** A text that was typed and hasn't arrived: the phone may end the application while its user tests another one. */
interface FeedbackDraft {
  readonly comment: string
  readonly stats?: TypingStats
  /** The last quota day on which it is of use; by default today. */
  readonly day?: string
}

const storedKey = 'report_feedback_drafts'
const nameOf = (id: string) => `${signedInUser.get()?.userId} ${id}`

/** Without those whose day is over: each one has its own report. */
function todaysDrafts(): Record<string, JsonObject> {
  const stored = openedPreferences().get(storedKey)
  const today = todayQuotaDayKey()
  return Object.fromEntries(Object.entries(isObject(stored) ? stored : {}).flatMap(([name, draft]) =>
    (isObject(draft) && typeof draft.day === 'string' && draft.day >= today ? [[name, draft]] : [])))
}

/** For an app or, once its report is sent, for the report. A blank text is forgotten. */
export function keepFeedbackDraft(id: string, { comment, stats, day = todayQuotaDayKey() }: FeedbackDraft): void {
  const { [nameOf(id)]: known, ...others } = todaysDrafts()
  const isBlank = comment.trim() === ''
  if (isBlank && known === undefined) return
  const drafts = isBlank ? others : { ...others, [nameOf(id)]: { day, comment, stats } }
  writePreference(storedKey, drafts)
}

export function dropFeedbackDraft(id: string): void {
  const { [nameOf(id)]: known, ...others } = todaysDrafts()
  if (known !== undefined) writePreference(storedKey, others)
}

export function loadFeedbackDraft(id: string): { comment: string; stats: TypingStats } | undefined {
  const draft = todaysDrafts()[nameOf(id)]
  if (typeof draft?.comment !== 'string') return undefined
  return { comment: draft.comment, stats: parseTypingStats(isObject(draft.stats) ? draft.stats : {}) }
}

/** Keeps what is typed in a form whenever its user leaves, until the function that this gives is called. */
export function useKeptFeedback(id: string, read: () => FeedbackDraft): () => void {
  const isFinished = useRef(false)
  const keep = useEffectEvent(() => { if (!isFinished.current) keepFeedbackDraft(id, read()) })
  useEffect(() => {
    const stop = phone.onForegroundChange((isInFront) => { if (!isInFront) keep() })
    return () => {
      stop()
      keep()
    }
  }, [])
  return useCallback(() => { isFinished.current = true }, [])
}
