import { signedInUser } from '../backend/session.ts'
import { writePreference } from '../backend/settings.ts'
import { todayQuotaDayKey } from '../core/formats.ts'
import { isObject, type JsonObject } from '../core/json.ts'
import { openedPreferences } from '../platform/preferences.ts'
import { parseTypingStats, type TypingStats } from './typing.ts'

/** Feedback that was typed and hasn't arrived: the phone may end the application while its user tests another one. */
export interface FeedbackDraft {
  readonly comment: string
  readonly stats: TypingStats
}

const storedKey = 'report_feedback_drafts'
const nameOf = (appId: string) => `${signedInUser.get()?.userId} ${appId}`

/** Those of earlier days are of no use: each day has its own report. */
function todaysDrafts(): Record<string, JsonObject> {
  const stored = openedPreferences().get(storedKey)
  const today = todayQuotaDayKey()
  return Object.fromEntries(Object.entries(isObject(stored) ? stored : {}).flatMap(([name, draft]) =>
    (isObject(draft) && draft.day === today ? [[name, draft]] : [])))
}

/** A blank text is forgotten. */
export function keepFeedbackDraft(appId: string, { comment, stats }: FeedbackDraft): void {
  const { [nameOf(appId)]: known, ...others } = todaysDrafts()
  const isBlank = comment.trim() === ''
  if (isBlank && known === undefined) return
  const drafts = isBlank ? others : { ...others, [nameOf(appId)]: { day: todayQuotaDayKey(), comment, stats } }
  writePreference(storedKey, drafts)
}

export function dropFeedbackDraft(appId: string): void {
  const { [nameOf(appId)]: known, ...others } = todaysDrafts()
  if (known !== undefined) writePreference(storedKey, others)
}

export function loadFeedbackDraft(appId: string): FeedbackDraft | undefined {
  const draft = todaysDrafts()[nameOf(appId)]
  if (typeof draft?.comment !== 'string' || !isObject(draft.stats)) return undefined
  return { comment: draft.comment, stats: parseTypingStats(draft.stats) }
}
