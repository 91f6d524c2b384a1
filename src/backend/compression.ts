import { runPictureJob } from '../platform/pictures/pool.ts'

/**
 * An upright JPEG under the upload limit, its longer side at most `maxSide` pixels; `square` cuts the
 * centred square first. Throws `ImageDecodeException` when the bytes are no picture.
 */
export const compressImageForUpload = (
  bytes: Uint8Array, maxSide: number, quality: number, { square = false }: { square?: boolean } = {},
): Promise<Uint8Array<ArrayBuffer>> => runPictureJob('compressPicture', bytes, { maxSide, quality, square })

/** The screenshot of a money transfer, large enough to read its small print. */
export const prepareProofImage = (bytes: Uint8Array): Promise<Uint8Array<ArrayBuffer>> =>
  compressImageForUpload(bytes, 1600, 80)

/** The centred square of a picture as a PNG of at most 512 x 512 pixels. Throws `ImageDecodeException`. */
export const prepareSquareIcon = (bytes: Uint8Array): Promise<Uint8Array<ArrayBuffer>> =>
  runPictureJob('cutSquareIcon', bytes)

/** Width and height as the picture is seen. Throws `ImageDecodeException`. */
export const measureImage = (bytes: Uint8Array): Promise<{ width: number; height: number }> =>
  runPictureJob('measurePicture', bytes)

/** The texts of the QR codes in a picture. Throws `ImageDecodeException`. */
export const scanQrCodes = (bytes: Uint8Array, { thorough = false } = {}): Promise<string[]> =>
  runPictureJob('readQrCodes', bytes, { thorough })
