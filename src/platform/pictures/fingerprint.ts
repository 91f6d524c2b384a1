import { decodePicture } from './codecs.ts'
import { encodeJpegUnderLimit } from './compress.ts'
import { readExifCaptureTime } from './exif.ts'
import { areaAverage, colorSignature, cropSystemBars, dctHash16, dctHash8, differenceHash } from './hashes.ts'
import { onWhite } from './picture.ts'
import { shrinkTo } from './scale.ts'

/** A screenshot as it is uploaded, with what the server compares it by. */
export interface ScreenshotFingerprint {
  readonly jpeg: Uint8Array<ArrayBuffer>
  readonly width: number
  readonly height: number
  /** Of the whole picture. */
  readonly phash: string
  readonly dhash: string
  /** Of the picture without the bars of the system. */
  readonly phash2: string
  readonly dhash2: string
  readonly csig: string
  /** The local clock time of the capture, if the file tells it. */
  readonly takenAt?: Date
}

const LONGEST_SIDE = 1080
const QUALITY = 75

export async function fingerprintScreenshot(file: ArrayBuffer): Promise<ScreenshotFingerprint> {
  const { picture, exif } = await decodePicture(file)
  const screenshot = onWhite(shrinkTo(picture, LONGEST_SIDE, { scale: areaAverage, overwrite: true }))
  const content = cropSystemBars(screenshot)
  const { bytes: jpeg, width, height } = encodeJpegUnderLimit(screenshot, QUALITY)
  return {
    jpeg,
    width,
    height,
    phash: dctHash8(screenshot),
    dhash: differenceHash(screenshot, 8),
    phash2: dctHash16(content),
    dhash2: differenceHash(content, 16),
    csig: colorSignature(content),
    takenAt: readExifCaptureTime(exif),
  }
}
