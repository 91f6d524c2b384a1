const twoDigits = (value: number): string => String(value).padStart(2, '0')

/** 1,500 as "1.5K": one decimal below 100, cut and never rounded. */
export function formatCompactCount(count: number): string {
  const magnitude = Math.abs(count)
  const sign = count < 0 ? '−' : ''
  if (magnitude <= 999) return sign + magnitude
  if (magnitude <= 999_999) return `${sign}${scaled(magnitude, 1000)}K`
  if (magnitude <= 999_999_999) return `${sign}${scaled(magnitude, 1_000_000)}M`
  return `${sign}${scaled(magnitude, 1_000_000_000)}B`
}

function scaled(magnitude: number, unit: number): string {
  const whole = Math.floor(magnitude / unit)
  const tenth = tenthOf(magnitude, unit)
  return whole < 100 && tenth !== 0 ? `${whole}.${tenth}` : String(whole)
}

const tenthOf = (magnitude: number, unit: number): number => Math.floor(((magnitude % unit) * 10) / unit)

const shortUnits = [[1_000_000_000, 'B'], [1_000_000, 'M'], [1000, 'K']] as const

/** For narrow badges: at most two characters before the unit's letter, as in "9,9K" and "10K". */
export function formatCompactCountShort(count: number, decimalSeparator: string): string {
  for (const [unit, suffix] of shortUnits) {
    if (count < unit) continue
    const whole = Math.floor(count / unit)
    const tenth = tenthOf(count, unit)
    return whole > 9 || tenth === 0 ? whole + suffix : whole + decimalSeparator + tenth + suffix
  }
  return String(count)
}

const quotaDayOffset = 4 * 60 * 60 * 1000

/** The testing day "yyyy-MM-dd": it changes at 20:00 UTC, 3 o'clock in the morning in Vietnam. */
export function quotaDayKeyOf(time: Date): string {
  const shifted = new Date(time.getTime() + quotaDayOffset)
  return `${shifted.getUTCFullYear()}-${twoDigits(shifted.getUTCMonth() + 1)}-${twoDigits(shifted.getUTCDate())}`
}

/** The day "yyyy-MM-dd" of the phone's own calendar. */
export const localDayKeyOf = (time: Date): string =>
  `${time.getFullYear()}-${twoDigits(time.getMonth() + 1)}-${twoDigits(time.getDate())}`

export const todayQuotaDayKey = (): string => quotaDayKeyOf(new Date())

export const isInTodaysQuotaDay = (time: Date): boolean => quotaDayKeyOf(time) === todayQuotaDayKey()

/** The numbers in a version text, without the zeros at its end: "1.10.0" gives [1, 10]. */
export function versionDigitGroups(version?: string): number[] {
  const groups = (version?.match(/[0-9]+/g) ?? []).map(Number)
  while (groups.length > 1 && groups.at(-1) === 0) groups.pop()
  return groups
}

export function versionAtLeast(a: readonly number[], b: readonly number[]): boolean {
  for (let index = 0; index < Math.max(a.length, b.length); index++) {
    const difference = (a[index] ?? 0) - (b[index] ?? 0)
    if (difference !== 0) return difference > 0
  }
  return true
}

/** "08:05" */
export const formatTime = (time: Date): string => `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`

/** "03/07" */
export const formatDayMonth = (time: Date): string => `${twoDigits(time.getDate())}/${twoDigits(time.getMonth() + 1)}`

/** "08:05 03/07" */
export const formatTimeDayMonth = (time: Date): string => `${formatTime(time)} ${formatDayMonth(time)}`

/** "03/07 08:05" */
export const formatDayMonthTime = (time: Date | undefined): string => (time ? `${formatDayMonth(time)} ${formatTime(time)}` : '')

/** "08:05 03/07/2025" */
export const formatTimeAndDate = (time: Date | undefined): string =>
  (time ? `${formatTimeDayMonth(time)}/${time.getFullYear()}` : '—')

/** A day key "2025-07-03" as "03/07"; any other text as it is. */
export function formatDayKeyShort(dayKey: string): string {
  const parts = dayKey.split('-')
  return parts.length === 3 ? `${parts[2]}/${parts[1]}` : dayKey
}

/** "Monday 03/07/2025"; a text that is no day as it is. */
export function formatDayKeyLong(dayKey: string, localeName: string): string {
  const parts = /^(\d{4})-(\d{2})-(\d{2})$/.exec(dayKey)
  if (!parts) return dayKey
  const [, year, month, day] = parts
  const weekday = new Date(`${dayKey}T00:00Z`).toLocaleDateString(localeName, { weekday: 'long', timeZone: 'UTC' })
  return `${weekday} ${day}/${month}/${year}`
}

/**
 * "03/07/2025": the day that the backend sent, in no other time zone than there. What is only a day comes as its text,
 * see `readDayKey`; as a point in time it would move.
 */
export function formatDayMonthYear(day: string | Date | undefined): string {
  if (day === undefined) return '—'
  const parts = (typeof day === 'string' ? day : day.toISOString()).slice(0, 10).split('-')
  return parts.length === 3 ? parts.reverse().join('/') : String(day)
}

/** "5 phút trước"; in Vietnamese only, as administrators read it. After 29 days the date. */
export function formatTimeAgoVi(time: Date | undefined): string {
  if (!time) return 'chưa bao giờ'
  const minutes = Math.trunc((Date.now() - time.getTime()) / 60_000)
  const hours = Math.trunc(minutes / 60)
  const days = Math.trunc(hours / 24)
  if (minutes < 1) return 'vừa xong'
  if (minutes < 60) return `${minutes} phút trước`
  if (hours < 24) return `${hours} giờ trước`
  return days > 29 ? formatDayMonthYear(time) : `${days} ngày trước`
}

/** "−1.500": whole dong, grouped alike in every language. */
export const formatVndDigits = (amount: number): string =>
  (amount < 0 ? '−' : '') + String(Math.abs(amount)).replace(/\B(?=(\d{3})+$)/g, '.')

/** "1.500 đ" */
export const formatVnd = (amount: number): string => `${formatVndDigits(amount)} đ`

/** Optional texts reach the server trimmed, blank ones as null. */
export const trimToNull = (text: string | null | undefined): string | null => text?.trim() || null

/** A new set, so that whoever watches the old one sees the change. */
export const addToStringSet = (texts: ReadonlySet<string>, text: string): ReadonlySet<string> => new Set(texts).add(text)
