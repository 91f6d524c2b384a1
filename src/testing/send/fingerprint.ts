import type { ExifSummary } from '../../platform/pictures/exif.ts'
import type { ScreenshotFingerprint } from '../../platform/pictures/fingerprint.ts'
import { runPictureJob } from '../../platform/pictures/pool.ts'

/** Makes a picked screenshot ready for a report. Throws `ImageDecodeException`. */
export const computeScreenshotFingerprint = (screenshot: Uint8Array): Promise<ScreenshotFingerprint> =>
  runPictureJob('fingerprintScreenshot', screenshot)

/** EXIF stands at the start of a JPEG file, in a segment of at most 64 KiB. */
const EXIF_REACH = 128 * 1024

/** What the checks of a picked screenshot ask the original file, which may say nothing. */
export const readExifSummary = (screenshot: Uint8Array): Promise<ExifSummary> =>
  runPictureJob('summarizeExif', screenshot.subarray(0, EXIF_REACH))

/** One screenshot of a report as the backend takes it, after its upload. */
export interface ReportImageItem {
  readonly public_id: string
  readonly url: string
  readonly width: number
  readonly height: number
  readonly phash: string
  readonly dhash: string
  readonly phash2: string
  readonly dhash2: string
  readonly csig: string
  readonly taken_at?: string
}

export function reportImageItem(fingerprint: ScreenshotFingerprint, stored: { key: string; url: string }): ReportImageItem {
  const { width, height, phash, dhash, phash2, dhash2, csig, takenAt } = fingerprint
  return {
    public_id: stored.key, url: stored.url, width, height, phash, dhash, phash2, dhash2, csig,
    ...(takenAt === undefined ? {} : { taken_at: localTimeText(takenAt) }),
  }
}

/** The clock time as the phone showed it, without a zone: 2024-05-01T14:03:22.000 */
function localTimeText(time: Date): string {
  const shifted = new Date(time.getTime() - time.getTimezoneOffset() * 60_000)
  return shifted.toISOString().slice(0, -1)
}
