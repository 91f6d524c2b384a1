import { callProcedure } from '../backend/client.ts'
import { source, sourceFamily } from '../backend/source.ts'
import { asObject, flagOf, intOf, type JsonObject, optionalInt, optionalText, optionalTime, requiredText, textOf } from '../core/json.ts'
import { callForNumber } from './adminCalls.ts'
import { looseItems } from './adminTexts.ts'

/** One week's standing, as the names that glow after it are chosen. */
export type GlowWeekReview = ReturnType<typeof parseGlowWeekReview>

export type GlowReviewRow = ReturnType<typeof parseGlowReviewRow>

const parseGlowWeekReview = (json: JsonObject) => ({
  weekStart: requiredText(json, 'week_start'),
  /** The only week that can still be decided. */
  activeWeek: requiredText(json, 'active_week'),
  isActive: flagOf(json, 'is_active'),
  glowFrom: optionalTime(json, 'glow_from'),
  glowUntil: optionalTime(json, 'glow_until'),
  pending: intOf(json, 'pending'),
  rows: looseItems(json, 'rows').map(parseGlowReviewRow),
})

const parseGlowReviewRow = (json: JsonObject) => ({
  userId: requiredText(json, 'user_id'),
  displayName: textOf(json, 'display_name'),
  avatarUrl: optionalText(json, 'avatar_url'),
  points: intOf(json, 'points'),
  /** Without those who were excluded or locked, who have none. */
  effectiveRank: optionalInt(json, 'eff_rank'),
  rawRank: intOf(json, 'raw_rank'),
  inTop: flagOf(json, 'in_top'),
  status: textOf(json, 'status', 'pending'),
  reviewerName: optionalText(json, 'reviewer_name'),
  notified: flagOf(json, 'notified'),
  reportsSuspect: intOf(json, 'reports_suspect'),
  reportsRejected: intOf(json, 'reports_rejected'),
  banned: flagOf(json, 'banned'),
})

/** By the first day of a week; the empty text is the active one. */
export const glowWeekReviewProvider = sourceFamily((week: string) => ({
  name: 'admin_glow_list',
  fetch: async () => parseGlowWeekReview(asObject(await callProcedure('admin_glow_list', { p_week: week || null }), 'admin_glow_list')),
}))

/** Of the active week, who still waits for a decision. */
export const glowPendingCountProvider = source({
  name: 'admin_glow_pending_count', fetch: () => callForNumber('admin_glow_pending_count'),
})

/** The week so many weeks away from the shown one, as the key of its source. Calendar days: some days have 23 hours. */
export function moveGlowWeek({ weekStart, activeWeek }: GlowWeekReview, weeks: number): string {
  const day = addDays(weekStart, 7 * weeks)
  return day === activeWeek ? '' : day
}

export function addDays(dayKey: string, days: number): string {
  const day = new Date(`${dayKey}T00:00Z`)
  day.setUTCDate(day.getUTCDate() + days)
  return day.toISOString().slice(0, 10)
}
