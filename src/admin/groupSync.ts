/*
 * Reads who claims to have joined the Google Group and describes how the script that syncs its
 * members is doing. The claims come in pages with their counts in a separate source, and one
 * function refreshes both. The script's status is kept as raw JSON and becomes a panel only when
 * asked, because its wording depends on the current time. The panel picks one state and title,
 * then gathers its lines from small helpers that return nothing when they have nothing to say.
 */
import { callProcedure } from '../backend/client.ts'
import { groupSyncAccount } from '../backend/config.ts'
import { pagedSource } from '../backend/pagedSource.ts'
import type { Scope } from '../backend/scope.ts'
import { source } from '../backend/source.ts'
import { formatTime, formatTimeDayMonth, localDayKeyOf } from '../core/formats.ts'
import {
  asObject, intOf, type JsonObject, optionalObject, optionalText, parseDateTimeOrNull, readTrimmedText, requiredText, textOf,
} from '../core/json.ts'
import { readObjects } from './adminSources.ts'
import { jsonAsText } from './adminTexts.ts'

// ---------------------------------------------------------------------------------------------- who says to have joined

export type GroupJoinClaim = ReturnType<typeof parseGroupJoinClaim>

/**
 * The address is put in small letters like those from extractPastedEmails, so the two can be
 * compared. An unreadable verified_at counts as pending, just like a missing one.
 */
const parseGroupJoinClaim = (json: JsonObject) => ({
  id: requiredText(json, 'id'),
  displayName: textOf(json, 'display_name'),
  /** What the member joined with: the address he named, or that of his account. */
  address: (optionalText(json, 'group_email') ?? textOf(json, 'email')).toLowerCase(),
  isPending: parseLocalDateTimeOrNull(json, 'verified_at') === undefined,
})

/** Those that wait come first. */
export const groupJoinClaimsProvider = pagedSource<GroupJoinClaim>({
  name: 'admin_group_claims',
  pageSize: 100,
  // The first page has no claim to start after and sends no arguments. Later pages send the id
  // together with the waiting state, since waiting claims are sorted before the others and the id
  // alone doesn't tell in which part the page ended.
  fetchPage: (_context, after) =>
    readObjects(parseGroupJoinClaim, 'admin_group_claims', after && { p_after: after.id, p_waiting: after.isPending }),
})

export const groupJoinClaimCountsProvider = source({
  name: 'admin_group_claim_counts',
  async fetch() {
    const counts = asObject(await callProcedure('admin_group_claim_counts'), 'admin_group_claim_counts')
    return { waiting: intOf(counts, 'waiting'), verified: intOf(counts, 'verified') }
  },
})

/**
 * The list and its counts are separate sources, so a change to a claim needs both refreshed or
 * they would disagree. Neither is awaited: the caller goes on while they load.
 */
export function refreshGroupJoinClaims(scope: Scope): void {
  void scope.refresh(groupJoinClaimsProvider)
  void scope.refresh(groupJoinClaimCountsProvider)
}

/**
 * The g flag makes match return every address instead of the first with its details. It also makes
 * test and exec remember a position between calls, so this shared pattern is for match.
 */
const pastedEmailPattern = /[A-Za-z0-9._%+-]+@[A-Za-z0-9.-]+\.[A-Za-z]{2,}/g
const groupDomain = '@googlegroups.com'

/** Every address in a text, once, in small letters; no groups, which are members of themselves in an export. */
export const extractPastedEmails = (text: string): string[] =>
  Array.from(new Set((text.match(pastedEmailPattern) ?? []).map((email) => email.toLowerCase()))).filter((email) => !email.endsWith(groupDomain))

// ---------------------------------------------------------------------------------------------- the script that reads the group

export const groupSyncStatusProvider = source({
  name: 'admin_group_sync_status',
  fetch: async () => asObject(await callProcedure('admin_group_sync_status'), 'admin_group_sync_status'),
})

const minute = 60_000
/** The script runs every 10 minutes. */
const longestSilence = 20 * minute

export interface SyncPanel {
  state: 'problem' | 'waiting' | 'paused' | 'running'
  title: string
  lines: readonly string[]
}

/** What an administrator should know of the script, as of now. */
export function groupSyncPanel(status: JsonObject, now = new Date()): SyncPanel {
  // Only a real true counts; a missing value or the text "true" is treated as not configured.
  if (status.configured !== true) {
    return {
      state: 'problem', title: 'Đồng bộ tự động chưa cấu hình',
      lines: ['Chạy `node tools/set-group-sync-config` rồi cài Apps Script theo docs/GROUP-SYNC.md.'],
    }
  }
  const lastRun = parseLocalDateTimeOrNull(status, 'last_run')
  if (!lastRun) {
    return {
      state: 'waiting', title: 'Đồng bộ tự động: chưa chạy lần nào',
      lines: ['Đã có secret. Vào Apps Script chạy tay `syncGroupMembers` và thêm trigger 10 phút.'],
    }
  }
  const result = optionalObject(status, 'last_result')
  // Trimmed, so an error of blanks only counts as no error.
  const error = readTrimmedText(result?.err) ?? ''
  // Strictly longer: a last run exactly 20 minutes ago still counts as running, one second more
  // counts as stopped. That leaves room for one missed run.
  const hasStopped = now.getTime() - lastRun.getTime() > longestSilence
  const pauseEnd = result && parseLocalDateTimeOrNull(result, 'quota_pause_until')
  // A pause counts only while its end lies ahead and no error is reported, so an error is never
  // presented as a planned rest.
  const pausedUntil = error === '' && pauseEnd && pauseEnd > now ? pauseEnd : undefined
  const hasProblem = hasStopped || error !== ''
  const at = (time: Date) => `${formatClockOrDayTime(time, now)} (${formatTimeAgoViShort(time, now)})`
  // The title goes by rank: stopped, then error, then pause, then running. A script that stopped
  // during a pause is therefore a problem, though its line about the pause still appears.
  // Conditions that don't hold leave false or undefined among the lines, and the filter at the end
  // removes them.
  return {
    state: hasProblem ? 'problem' : pausedUntil ? 'paused' : 'running',
    title: hasStopped ? 'Đồng bộ tự động: NGỪNG chạy'
      : error !== '' ? 'Đồng bộ tự động: chạy nhưng lỗi'
      : pausedUntil ? 'Đồng bộ tự động: tạm nghỉ đọc nhóm (hết quota)' : 'Đồng bộ tự động đang chạy',
    lines: [
      `Chạy lần cuối: ${at(lastRun)} — Apps Script chạy mỗi 10 phút.`,
      result && lastReadLine(result, at),
      pausedUntil
        ? `Hết quota đọc Groups của Google → nghỉ tới ${formatClockOrDayTime(pausedUntil, now)}. Trong lúc nghỉ vẫn xác nhận được người có trong danh sách đọc lần trước.`
        : nextReadLine(result ?? {}, now),
      result && resultLine(result),
      result && isThere(result.calls_24h) && `Đã gọi Google Groups ${jsonAsText(result.calls_24h)} lượt trong 24 giờ qua.`,
      error !== '' && `Lỗi Apps Script: ${error}`,
      hasProblem && `Kiểm tra Apps Script → Executions (đăng nhập ${groupSyncAccount}).`,
    ].filter((line) => typeof line === 'string'),
  }
}

/**
 * Zero is there, so "0 calls" still gets its line, which a plain truth test would drop.
 */
const isThere = (value: unknown): boolean => value !== undefined && value !== null

/**
 * Tells three cases apart: a readable time is shown, a key that is present without one gives no
 * line, and an absent key is taken as the sign of an older script.
 */
function lastReadLine(result: JsonObject, at: (time: Date) => string): string | undefined {
  const readAt = parseLocalDateTimeOrNull(result, 'last_read_at')
  if (readAt) return `Đọc Google Group thành công lần cuối: ${at(readAt)}.`
  return 'last_read_at' in result ? undefined : '(Apps Script bản cũ — dán lại tools/google-group-sync/Code để thấy giờ đọc nhóm.)'
}

/**
 * Without a next time there is a line only if the script says that it skipped reading because
 * nobody waits.
 */
function nextReadLine(result: JsonObject, now: Date): string | undefined {
  const nextRead = parseLocalDateTimeOrNull(result, 'next_read_at')
  if (!nextRead) return result.skip === 'no_pending' ? 'Không còn ai chờ xác nhận → không cần đọc nhóm (tiết kiệm quota).' : undefined
  const every = isThere(result.read_every_min) ? ` (mỗi ${jsonAsText(result.read_every_min)} phút)` : ''
  return `Đọc nhóm lần tới: khoảng ${formatClockOrDayTime(nextRead, now)}${every}.`
}

function resultLine(result: JsonObject): string {
  const pending = intOf(result, 'pending')
  // Falls back from members to total to "?", and only for null or undefined, so a group of 0
  // members is shown as 0.
  return `Lần cuối: ${jsonAsText(result.members ?? result.total ?? '?')} thành viên nhóm` +
    (result.members_stale === true ? ' (theo lần đọc trước)' : '') +
    ` · khớp ${jsonAsText(result.matched ?? 0)} · cộng điểm ${jsonAsText(result.awarded ?? 0)}` +
    (pending >= 1 ? ` · ${pending} email chưa xác nhận` : '') + '.'
}

// ---------------------------------------------------------------------------------------------- times

/** A missing or unreadable text gives none; another type fails the read. */
function parseLocalDateTimeOrNull(json: JsonObject, key: string): Date | undefined {
  return parseDateTimeOrNull(optionalText(json, key))
}

/** "2 giờ 5 phút trước": to the minute, unlike the other lists' times. */
export function formatTimeAgoViShort(time: Date, now = new Date()): string {
  // Cut, not rounded: 119 seconds are 1 minute. A time in the future gives zero or less and reads
  // as just now.
  const minutes = Math.trunc((now.getTime() - time.getTime()) / minute)
  const hours = Math.trunc(minutes / 60)
  if (minutes < 1) return 'vừa xong'
  if (minutes < 60) return `${minutes} phút trước`
  // From 24 hours on only whole days are told: 1439 minutes are 23 hours 59 minutes, 1440 are 1
  // day, and 47 hours are still 1 day.
  return hours > 23 ? `${Math.trunc(hours / 24)} ngày trước` : `${hours} giờ ${minutes % 60} phút trước`
}

/** "08:05", and the day where it isn't today. */
export const formatClockOrDayTime = (time: Date, now = new Date()): string =>
  (localDayKeyOf(time) === localDayKeyOf(now) ? formatTime(time) : formatTimeDayMonth(time))
