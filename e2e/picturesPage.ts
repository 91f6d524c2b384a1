import * as compression from '../src/backend/compression.ts'
import { cropIconFromScreenshot } from '../src/catalogue/iconCrop.ts'
import { drawPixels, encode, readPixels } from '../src/platform/pictures/canvas.ts'
import { encodeJpegUnderLimit } from '../src/platform/pictures/compress.ts'
import type { Picture } from '../src/platform/pictures/picture.ts'
import * as testPictures from '../src/platform/pictures/testPictures.ts'
import { computeScreenshotFingerprint } from '../src/testing/send/fingerprint.ts'

/** Red, green, blue and alpha of some pixels. */
async function coloursAt(file: Uint8Array<ArrayBuffer>, places: (picture: Picture) => number[]): Promise<number[][]> {
  const picture = await readPixels(file.buffer)
  return places(picture).map((at) => [0, 8, 16, 24].map((shift) => ((picture.pixels[at] ?? 0) >>> shift) & 255))
}

/** What journeys ask of this page, as pictures are read and written by the browser. */
const pictures = {
  ...compression, ...testPictures, coloursAt, computeScreenshotFingerprint, cropIconFromScreenshot, drawPixels, encodeJpegUnderLimit,
  asWebp: (picture: Picture) => encode(drawPixels(picture), { type: 'image/webp', quality: 0.95 }),
  asPng: (picture: Picture) => encode(drawPixels(picture), { type: 'image/png' }),
  asJpeg: (picture: Picture, quality = 95) => encode(drawPixels(picture), { type: 'image/jpeg', quality: quality / 100 }),
}

declare global {
  interface Window {
    pictures: typeof pictures
  }
}

window.pictures = pictures
