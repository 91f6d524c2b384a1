import { type JsonObject, readJsonNumAsInt } from '../../core/json.ts'

/** How a feedback came to be, as the backend takes it. */
export interface TypingStats {
  readonly screen_ms: number
  readonly typing_ms: number
  readonly typed_chars: number
  readonly pasted_chars: number
  readonly paste_count: number
}

/** So many characters at once weren't typed. */
const PASTE_LENGTH = 20

/** Follows one text field. Its time runs while the field has the focus and the application is in front. */
export interface TypingStopwatch {
  readonly createdAt: number
  hasFocus: boolean
  isInFront: boolean
  runningSince: number | undefined
  typingMs: number
  lastText: string
  typedChars: number
  pastedChars: number
  pasteCount: number
}

export const startTypingStopwatch = (text = ''): TypingStopwatch => ({
  createdAt: performance.now(), hasFocus: false, isInFront: true, runningSince: undefined,
  typingMs: 0, lastText: text, typedChars: 0, pastedChars: 0, pasteCount: 0,
})

const elapsed = ({ runningSince }: TypingStopwatch) => (runningSince === undefined ? 0 : performance.now() - runningSince)

export function followAttention(stopwatch: TypingStopwatch, change: Partial<Pick<TypingStopwatch, 'hasFocus' | 'isInFront'>>): void {
  Object.assign(stopwatch, change)
  const isActive = stopwatch.hasFocus && stopwatch.isInFront
  if (isActive === (stopwatch.runningSince !== undefined)) return
  stopwatch.typingMs += elapsed(stopwatch)
  stopwatch.runningSince = isActive ? performance.now() : undefined
}

/** Only growth counts: nothing is taken back for what was deleted. */
export function countTyping(stopwatch: TypingStopwatch, text: string): void {
  const added = text.length - stopwatch.lastText.length
  stopwatch.lastText = text
  if (added <= 0) return
  if (added < PASTE_LENGTH) {
    stopwatch.typedChars += added
  } else {
    stopwatch.pastedChars += added
    stopwatch.pasteCount += 1
  }
}

export const snapshotTypingStats = (stopwatch: TypingStopwatch): TypingStats => ({
  screen_ms: Math.trunc(performance.now() - stopwatch.createdAt),
  typing_ms: Math.trunc(stopwatch.typingMs + elapsed(stopwatch)),
  typed_chars: stopwatch.typedChars,
  pasted_chars: stopwatch.pastedChars,
  paste_count: stopwatch.pasteCount,
})

/** For a text that comes back into a form: it was typed before, not pasted now. */
export function restoreTypingStopwatch(stopwatch: TypingStopwatch, text: string, stats: TypingStats): void {
  stopwatch.lastText = text
  stopwatch.typingMs = stats.typing_ms
  stopwatch.typedChars = stats.typed_chars
  stopwatch.pastedChars = stats.pasted_chars
  stopwatch.pasteCount = stats.paste_count
  if (stopwatch.runningSince !== undefined) stopwatch.runningSince = performance.now()
}

export const parseTypingStats = (json: JsonObject): TypingStats => ({
  screen_ms: readJsonNumAsInt(json.screen_ms),
  typing_ms: readJsonNumAsInt(json.typing_ms),
  typed_chars: readJsonNumAsInt(json.typed_chars),
  pasted_chars: readJsonNumAsInt(json.pasted_chars),
  paste_count: readJsonNumAsInt(json.paste_count),
})
