import { drawPixels, readPixels } from './canvas.ts'
import { encodeJpegUnderLimit } from './compress.ts'
import { readExifCaptureTime } from './exif.ts'
import { hashPicture, type PictureHashes } from './hashes.ts'
import { onWhite } from './picture.ts'
import { shrinkTo } from './scale.ts'

/** A screenshot as it is uploaded, with what the server compares it by. */
export interface ScreenshotFingerprint extends PictureHashes {
  readonly jpeg: Uint8Array<ArrayBuffer>
  readonly width: number
  readonly height: number
  /** The local clock time of the capture, if the file tells it. */
  readonly takenAt?: Date
}

const LONGEST_SIDE = 1080
const QUALITY = 75

export async function fingerprintScreenshot(file: ArrayBuffer): Promise<ScreenshotFingerprint> {
  const screenshot = onWhite(shrinkTo(await readPixels(file), LONGEST_SIDE))
  const { bytes: jpeg, width, height } = await encodeJpegUnderLimit(drawPixels(screenshot), QUALITY)
  return { jpeg, width, height, ...hashPicture(screenshot), takenAt: readExifCaptureTime(file) }
}
