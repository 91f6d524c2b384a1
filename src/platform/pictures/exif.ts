import ExifReader from 'exifreader'
import { sniffImageMimeType } from './sniff.ts'

/** What a picture file says about its origin. The dates are local clock times; files know no zone. */
export interface ExifSummary {
  readonly dateTimeOriginal?: Date
  readonly dateTime?: Date
  readonly software?: string
}

interface ExifTexts {
  readonly dateTimeOriginal?: string
  readonly dateTime?: string
  readonly software?: string
}

/** A file without EXIF, or with broken EXIF, is a file that says nothing. */
function readExif(file: ArrayBuffer): ExifTexts {
  try {
    const { exif = {} } = ExifReader.load(file, { expanded: true, includeTags: WANTED_TAGS })
    return {
      dateTimeOriginal: textOf(exif.DateTimeOriginal),
      dateTime: textOf(exif.DateTime),
      software: textOf(exif.Software),
    }
  } catch {
    return {}
  }
}

const WANTED_TAGS = { exif: ['DateTimeOriginal', 'DateTime', 'Software'] }

const textOf = (tag: { value: string | string[] } | undefined): string | undefined =>
  tag === undefined ? undefined : [tag.value].flat().join('')

/** Only JPEG files are asked: other screenshots carry no trustworthy dates. */
export function summarizeExif(file: ArrayBuffer): ExifSummary {
  if (sniffImageMimeType(new Uint8Array(file)) !== 'image/jpeg') return {}
  const texts = readExif(file)
  return {
    dateTimeOriginal: parseExifDateTime(texts.dateTimeOriginal),
    dateTime: parseExifDateTime(texts.dateTime),
    software: texts.software,
  }
}

export function readExifCaptureTime(file: ArrayBuffer): Date | undefined {
  const { dateTimeOriginal, dateTime } = readExif(file)
  return parseExifDateTime(dateTimeOriginal ?? dateTime)
}

/** Days and hours out of range roll over, but not into another year. */
export function parseExifDateTime(text: string | undefined): Date | undefined {
  const match = /^\s*(\d{4}):(\d{2}):(\d{2})[ T](\d{2}):(\d{2}):(\d{2})/.exec(text ?? '')
  if (match === null) return undefined
  const [year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0] = match.slice(1).map(Number)
  if (year <= 1999) return undefined
  const time = new Date(year, month - 1, day, hour, minute, second)
  return time.getFullYear() === year ? time : undefined
}
