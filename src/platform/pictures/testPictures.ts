import type { Picture } from './picture.ts'

/** Pictures for tests, drawn pixel by pixel. */
export function drawPicture(width: number, height: number, colourAt: (x: number, y: number) => number): Picture {
  const pixels = Uint32Array.from({ length: width * height }, (_, at) => colourAt(at % width, Math.floor(at / width)))
  return { width, height, pixels, hasPalette: false }
}

export const rgb = (red: number, green: number, blue: number, alpha = 255): number =>
  (red | (green << 8) | (blue << 16) | (alpha << 24)) >>> 0

export const WHITE = rgb(255, 255, 255)
export const BLACK = rgb(0, 0, 0)

/** Large, with gradients of every kind. */
export const pattern = drawPicture(540, 1200, (x, y) =>
  rgb((x * 3 + y) & 255, (Math.floor((x * x) / 40) + y * 2) & 255, Math.floor((x * y) / 97) & 255))

/** The hashes of `pattern`, computed from its pixels by another program. */
export const patternHashes = {
  phash: '8005173f1f7f7f7f',
  dhash: '1b66d9b66d9b64d9',
  phash2: '800000b85ff203f9dff08ff8dfd0aff85d520007fead0416ffac0c16ffe00c76',
  dhash2: 'da5ab696a5a52969da523696ad254b4992d294b4ad2d4b4b92d2d4a4292d5b4a',
  csig: '8a8128887f7c7c7f89737f897e7f838b8080867f78797f7d788155757f86827f818c8080827f8176807f778081857f7d' +
    '8682748b7e787f7f7c74807f7b8080897f7f89807f7d7f807b8269737e867f807e8b8080867f7e797f80747f81817f7e' +
    '8282718c7f7e82808376807e767f80857f808b807f807f807f8277747f7c7b8080897f80897f7f7c7f80737f807e807f' +
    '7e81738b7f85867f7e79807e737f81827f7f8c7f7f838080828178767f7e7780808580808c7f7f7f7f7f747f807a807f',
}

/** Puts an orientation value behind the start of a JPEG file, as a camera held sideways does. */
export function withOrientation(jpeg: Uint8Array, orientation: number): Uint8Array<ArrayBuffer> {
  const segment = [
    0xff, 0xe1, 0, 34, 0x45, 0x78, 0x69, 0x66, 0, 0, // "Exif"
    0x4d, 0x4d, 0, 42, 0, 0, 0, 8, // big-endian, the directory follows
    0, 1, 0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0, 0, 0, 0, 0, // one entry: orientation
  ]
  return Uint8Array.from([...jpeg.subarray(0, 2), ...segment, ...jpeg.subarray(2)])
}

/** Puts a gamma of 1 behind the header of a PNG file, which makes a screen show its colours brighter. */
export function withGamma(png: Uint8Array): Uint8Array<ArrayBuffer> {
  const chunk = [0, 0, 0, 4, 0x67, 0x41, 0x4d, 0x41, 0x00, 0x01, 0x86, 0xa0, 0x31, 0xe8, 0x96, 0x5f]
  return Uint8Array.from([...png.subarray(0, 33), ...chunk, ...png.subarray(33)])
}
