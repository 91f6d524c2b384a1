/*
 * Turns one object of server statistics into the texts and colours of an administrator's
 * dashboard. Each entry of the list joins a label and an icon to a function that reads its text
 * from the statistics, and some add a second function that picks a tone. Small factories build the
 * readers for plain counts, while the cookie entry parses one packed text for both its words and
 * its tone. Nothing is kept between calls, so text and tone agree as long as both get the same
 * object.
 */
import type { IconType } from 'react-icons'
import {
  MdAndroid, MdBedtime, MdBlock, MdCookie, MdDevices, MdFiberNew, MdGavel, MdGroup, MdGroups, MdImageSearch, MdLeaderboard,
  MdLock, MdOutlineAssignment, MdPeople, MdPending, MdQueue, MdStars, MdSummarize, MdToday, MdTrendingUp,
} from 'react-icons/md'
import { formatDayMonthYear, formatTimeAgoVi } from '../core/formats.ts'
import { intOf, type JsonObject, optionalText, parseDateTimeOrNull, readDayKey } from '../core/json.ts'

export interface Figure {
  label: string
  icon: IconType
  read: (stats: JsonObject) => string
  /** Draws the eye to it. */
  highlight?: (stats: JsonObject) => 'danger' | 'warning' | undefined
}

/**
 * Takes the key now and the statistics later, so the list below can be built once, before any data
 * has arrived.
 */
const count = (key: string) => (stats: JsonObject) => String(intOf(stats, key))
const both = (first: string, second: string) => (stats: JsonObject) => `${intOf(stats, first)} / ${intOf(stats, second)}`
/**
 * The lowest count that raises the tone is 1; at 0 the entry has no tone at all.
 */
const whenAny = (key: string, tone: 'danger' | 'warning') => (stats: JsonObject) => (intOf(stats, key) >= 1 ? tone : undefined)

const cookieStates: Readonly<Record<string, string>> = { ok: 'OK', expired: 'HẾT HẠN', blocked: 'BỊ CHẶN' }

/** "expired:2026-01-31T08:00" */
function cookieOf(stats: JsonObject): { status: string; since: Date | undefined } {
  // The time holds colons of its own, so the split tears it apart and the join restores it:
  // "expired:2026-01-31T08:00" gives "expired", then "2026-01-31T08" and "00". A missing text
  // leaves the status empty.
  const [status = '', ...time] = (optionalText(stats, 'play_cookie_status') ?? '').split(':')
  return { status, since: parseDateTimeOrNull(time.join(':')) }
}

function cookieText(stats: JsonObject): string {
  const { status, since } = cookieOf(stats)
  // An own-property check, because a plain lookup would also find inherited names such as
  // "constructor". An empty or unknown status reads as switched off.
  return Object.hasOwn(cookieStates, status) ? `${cookieStates[status]} · ${formatTimeAgoVi(since)}` : 'tắt'
}

function pointsText(stats: JsonObject): string {
  const today = intOf(stats, 'points_today')
  // A negative number brings its own minus, so the plus is added from zero up: 120 in total reads
  // "120 / +5", "120 / +0" or "120 / -3".
  return `${intOf(stats, 'points_total')} / ${today < 0 ? '' : '+'}${today}`
}

/**
 * Where an entry has both count and whenAny, the two must name the same key, or the tone would
 * follow another figure than the one shown.
 */
export const dashboardFigures: readonly Figure[] = [
  { label: 'Người dùng', icon: MdPeople, read: count('users_total') },
  { label: 'Hoạt động 7 ngày', icon: MdTrendingUp, read: count('users_active_7d') },
  { label: 'Mới 7 ngày', icon: MdFiberNew, read: count('users_new_7d') },
  { label: 'Bị khóa', icon: MdLock, read: count('users_banned'), highlight: whenAny('users_banned', 'danger') },
  { label: 'Máy ảo', icon: MdDevices, read: count('users_emulator'), highlight: whenAny('users_emulator', 'warning') },
  { label: 'Máy trùng tài khoản', icon: MdGroup, read: count('dupe_devices'), highlight: whenAny('dupe_devices', 'danger') },
  { label: 'App active', icon: MdAndroid, read: count('apps_active') },
  { label: 'App bị ẩn', icon: MdBlock, read: count('apps_hidden'), highlight: whenAny('apps_hidden', 'danger') },
  { label: 'App trong nhóm', icon: MdGroups, read: count('apps_group') },
  { label: 'Báo cáo hôm nay', icon: MdToday, read: count('reports_today') },
  { label: 'Chờ duyệt / nghi trùng', icon: MdPending, read: both('reports_pending', 'reports_suspect') },
  { label: 'Tổng báo cáo', icon: MdSummarize, read: count('reports_total') },
  { label: 'Nhóm cài / chạy', icon: MdOutlineAssignment, read: both('groups_installing', 'groups_active') },
  { label: 'Hàng đợi nhóm', icon: MdQueue, read: count('group_queue') },
  { label: 'Case hội đồng mở', icon: MdGavel, read: count('council_open') },
  { label: 'Tổng điểm / hôm nay', icon: MdStars, read: pointsText },
  { label: 'Chốt ngày gần nhất', icon: MdBedtime, read: (stats) => formatDayMonthYear(readDayKey(stats.last_daily_run)) },
  {
    label: 'Xếp hạng cập nhật', icon: MdLeaderboard, read: (stats) => formatTimeAgoVi(parseDateTimeOrNull(stats.leaderboard_refreshed_at)),
  },
  {
    label: 'Bot Play (cookie)', icon: MdCookie, read: cookieText,
    // Goes by the parsed status instead of a count; "ok" and an unknown status get no tone.
    highlight: (stats) => (['expired', 'blocked'].includes(cookieOf(stats).status) ? 'danger' : undefined),
  },
  { label: 'App chờ icon (bot)', icon: MdImageSearch, read: count('play_meta_pending'), highlight: whenAny('play_meta_pending', 'warning') },
]
