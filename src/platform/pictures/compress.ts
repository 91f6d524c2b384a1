import { decodePicture } from './codecs.ts'
import { encodeJpeg } from './encodeJpeg.ts'
import { cutSquare, longerSide, onWhite, type Picture } from './picture.ts'
import { shrinkTo } from './scale.ts'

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
export function encodeJpegUnderLimit(picture: Picture, startQuality: number, limit = MAX_UPLOAD_BYTES): CompressedImage {
  let current = picture
  let quality = startQuality
  let bytes = encodeJpeg(current, quality)
  for (let round = 0; round < MOST_ROUNDS && bytes.length > limit; round++) {
    if (quality > LOWEST_QUALITY) {
      quality = Math.max(LOWEST_QUALITY, quality - 15)
    } else {
      if (longerSide(current) <= SMALLEST_SIDE) break
      current = shrinkTo(current, Math.floor((longerSide(current) * 3) / 4))
    }
    bytes = encodeJpeg(current, quality)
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
  const { picture } = await decodePicture(file)
  const opaque = onWhite(square ? cutSquare(picture) : picture)
  return encodeJpegUnderLimit(shrinkTo(opaque, maxSide, { overwrite: true }), quality).bytes
}
