import { encodePng } from './codecs.ts'
import { encodeJpeg } from './encodeJpeg.ts'
import type { Picture } from './picture.ts'

/** Pictures for tests, drawn pixel by pixel. */
export function drawPicture(width: number, height: number, colourAt: (x: number, y: number) => number): Picture {
  const pixels = Uint32Array.from({ length: width * height }, (_, at) => colourAt(at % width, Math.floor(at / width)))
  return { width, height, pixels, hasAlpha: false, hasPalette: false }
}

export const rgb = (red: number, green: number, blue: number, alpha = 255): number =>
  (red | (green << 8) | (blue << 16) | (alpha << 24)) >>> 0

export const WHITE = rgb(255, 255, 255)
export const BLACK = rgb(0, 0, 0)

export const asPng = async (picture: Picture): Promise<ArrayBuffer> => (await encodePng(picture)).buffer
export const asJpeg = (picture: Picture, quality = 95): ArrayBuffer => encodeJpeg(picture, quality).buffer

/** Puts an orientation value behind the start of a JPEG file, as a camera held sideways does. */
export function withOrientation(jpeg: ArrayBuffer, orientation: number): ArrayBuffer {
  const segment = [
    0xff, 0xe1, 0, 34, 0x45, 0x78, 0x69, 0x66, 0, 0, // "Exif"
    0x4d, 0x4d, 0, 42, 0, 0, 0, 8, // big-endian, the directory follows
    0, 1, 0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0, 0, 0, 0, 0, // one entry: orientation
  ]
  const bytes = new Uint8Array(jpeg)
  return Uint8Array.from([...bytes.subarray(0, 2), ...segment, ...bytes.subarray(2)]).buffer
}
