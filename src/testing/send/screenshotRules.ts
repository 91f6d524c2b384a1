import { ReportImageTooOld } from '../../core/appErrors.ts'
import type { ExifSummary } from '../../platform/pictures/exif.ts'

/** How long an app must be used before a screenshot of it may be added. */
export const TEST_SECONDS = 15

/** A capture counts from 10 s after the launch; files tell whole seconds, so one less is accepted. */
const EARLIEST_CAPTURE_MS = 10_000 - 1_000
const MOST_DATE_DIFFERENCE_MS = 60_000
const OLDEST_HOURS = 24

export interface TestLaunchWindow {
  readonly launchedAt?: Date
  /** Until screenshots may be added; 0 without a launch. */
  readonly secondsLeft: number
  readonly ready: boolean
}

export function testLaunchWindowOf(launchedAt: Date | undefined, now = new Date()): TestLaunchWindow {
  if (launchedAt === undefined) return { secondsLeft: 0, ready: false }
  const left = launchedAt.getTime() + TEST_SECONDS * 1000 - now.getTime()
  const secondsLeft = Math.max(0, Math.ceil(left / 1000))
  return { launchedAt, secondsLeft, ready: secondsLeft === 0 }
}

/** The time of day in hours, minutes and seconds, as the message about early screenshots shows it. */
export const launchClockText = (launchedAt: Date): string =>
  [launchedAt.getHours(), launchedAt.getMinutes(), launchedAt.getSeconds()]
    .map((part) => String(part).padStart(2, '0'))
    .join(':')

/** `early`: taken before the app was tested long enough. Without a launch no screenshot is early. */
export function checkScreenshot(exif: ExifSummary, launchedAt: Date | undefined): 'accepted' | 'edited' | 'early' {
  const { dateTimeOriginal, dateTime, software } = exif
  if (isEditingSoftware(software)) return 'edited'
  if (dateTimeOriginal !== undefined && dateTime !== undefined) {
    const difference = Math.abs(dateTimeOriginal.getTime() - dateTime.getTime())
    if (difference > MOST_DATE_DIFFERENCE_MS) return 'edited'
  }
  const takenAt = dateTimeOriginal ?? dateTime
  if (launchedAt === undefined || takenAt === undefined) return 'accepted'
  return takenAt.getTime() < launchedAt.getTime() + EARLIEST_CAPTURE_MS ? 'early' : 'accepted'
}

/** Refuses a report's image taken more than a day ago; `number` counts from 1. */
export function refuseOldScreenshot(number: number, takenAt: Date | undefined, now = new Date()): void {
  if (takenAt === undefined) return
  const age = now.getTime() - takenAt.getTime()
  if (age > OLDEST_HOURS * 3_600_000) throw new ReportImageTooOld(number, takenAt, OLDEST_HOURS)
}

export function isEditingSoftware(software: string | undefined): boolean {
  const name = (software ?? '').toLowerCase()
  return EDITOR_WORDS.some((word) => name.includes(word))
}

const EDITOR_WORDS = [
  'edit', 'photoshop', 'lightroom', 'adobe', 'gimp', 'snapseed', 'picsart', 'canva', 'pixlr', 'meitu',
  'facetune', 'vsco', 'polarr', 'photoroom', 'remini', 'fotor', 'airbrush', 'beautyplus', 'lightx', 'toolwiz',
  'phonto', 'affinity', 'paint', 'pixelmator', 'photopea', 'inshot', 'capcut', 'picmonkey', 'befunky',
  'photodirector', 'retouch', 'prequel', 'ibis', 'sketchbook', 'krita',
]
