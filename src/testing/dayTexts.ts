/*
 * Turns day keys such as 2025-07-03 into texts with the day first, and returns a key that doesn't
 * split into such parts unchanged.
 */
import type { AppStrings } from '../ui/strings.ts'

/** "Monday 03/07/2025"; a text that is no day as it is. */
export function formatDayKeyLong(dayKey: string, { localeName }: AppStrings): string {
  const parts = /^(\d{4})-(\d{2})-(\d{2})$/.exec(dayKey)
  if (!parts) return dayKey
  const [, year, month, day] = parts
  // Midnight and weekday are both in UTC: formatted in a zone west of it, 2025-07-03 would become
  // a Wednesday.
  const weekday = new Date(`${dayKey}T00:00Z`).toLocaleDateString(localeName, { weekday: 'long', timeZone: 'UTC' })
  return `${weekday} ${day}/${month}/${year}`
}

/** "03/07/2025" */
export const formatDayKeyFull = (dayKey: string): string => {
  // Only the number of parts counts here, not their digits.
  const parts = dayKey.split('-')
  return parts.length === 3 ? parts.reverse().join('/') : dayKey
}
