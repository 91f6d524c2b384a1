import { drawWithin, encode, openPicture } from './canvas.ts'

export interface CompressedImage {
  readonly bytes: Uint8Array<ArrayBuffer>
  readonly width: number
  readonly height: number
}

/** The largest file that the upload service takes. */
const MAX_UPLOAD_BYTES = 2_097_152

const LOWEST_QUALITY = 40
const SMALLEST_SIDE = 320
const MOST_ROUNDS = 24

/** Lowers the quality and then the size until the file is small enough; a small picture is answered as it came out. */
export async function encodeJpegUnderLimit(
  picture: OffscreenCanvas, startQuality: number, limit = MAX_UPLOAD_BYTES,
): Promise<CompressedImage> {
  let current = picture
  let quality = startQuality
  const encodeJpeg = () => encode(current, { type: 'image/jpeg', quality: quality / 100 })
  let bytes = await encodeJpeg()
  for (let round = 0; round < MOST_ROUNDS && bytes.length > limit; round++) {
    if (quality > LOWEST_QUALITY) {
      quality = Math.max(LOWEST_QUALITY, quality - 15)
    } else {
      const side = Math.max(current.width, current.height)
      if (side <= SMALLEST_SIDE) break
      current = drawWithin(current, Math.floor((side * 3) / 4))
    }
    bytes = await encodeJpeg()
  }
  return { bytes, width: current.width, height: current.height }
}

export interface CompressionOptions {
  readonly maxSide: number
  readonly quality: number
  readonly square: boolean
}

/** What a file shows as an upright JPEG; transparent parts become white. */
export async function compressPicture(
  file: ArrayBuffer, { maxSide, quality, square }: CompressionOptions,
): Promise<Uint8Array<ArrayBuffer>> {
  const picture = await openPicture(file)
  const canvas = drawWithin(picture, maxSide, { square, ground: 'white' })
  picture.close()
  return (await encodeJpegUnderLimit(canvas, quality)).bytes
}
