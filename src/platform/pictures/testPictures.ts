import type { Picture } from './picture.ts'
import { sniffImageMimeType } from './sniff.ts'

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

/** What EXIF says of a camera that was held sideways: one entry, the orientation. */
const exifNote = (orientation: number): number[] => [
  0x4d, 0x4d, 0, 42, 0, 0, 0, 8, // big-endian, the directory follows
  0, 1, 0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0, 0, 0, 0, 0,
]

const letters = (text: string): number[] => Array.from(text, (letter) => letter.charCodeAt(0))

/** Writes an orientation value into a JPEG, PNG or WebP file. */
export function withOrientation(file: Uint8Array, orientation: number): Uint8Array<ArrayBuffer> {
  const note = exifNote(orientation)
  switch (sniffImageMimeType(file)) {
    case 'image/png': {
      const chunk = [...letters('eXIf'), ...note]
      return Uint8Array.from([...file.subarray(0, 33), 0, 0, 0, note.length, ...chunk, ...checksum(chunk), ...file.subarray(33)])
    }
    case 'image/webp': {
      // The browser writes the extended form: a header whose flags name the parts, then these.
      const chunks = [...file.subarray(8), ...letters('EXIF'), note.length, 0, 0, 0, ...note]
      chunks[12] = (chunks[12] ?? 0) | 0x08
      const size = [0, 8, 16, 24].map((shift) => (chunks.length >>> shift) & 255)
      return Uint8Array.from([...letters('RIFF'), ...size, ...chunks])
    }
    default: {
      const segment = [0xff, 0xe1, 0, note.length + 8, ...letters('Exif'), 0, 0, ...note]
      return Uint8Array.from([...file.subarray(0, 2), ...segment, ...file.subarray(2)])
    }
  }
}

/** As PNG files end each chunk. */
function checksum(bytes: number[]): number[] {
  let sum = 0xffffffff
  for (const byte of bytes) {
    sum ^= byte
    for (let bit = 0; bit < 8; bit++) sum = (sum >>> 1) ^ (sum & 1 ? 0xedb88320 : 0)
  }
  return [24, 16, 8, 0].map((shift) => (~sum >>> shift) & 255)
}

/** Puts a gamma of 1 behind the header of a PNG file, which makes a screen show its colours brighter. */
export function withGamma(png: Uint8Array): Uint8Array<ArrayBuffer> {
  const chunk = [0, 0, 0, 4, 0x67, 0x41, 0x4d, 0x41, 0x00, 0x01, 0x86, 0xa0, 0x31, 0xe8, 0x96, 0x5f]
  return Uint8Array.from([...png.subarray(0, 33), ...chunk, ...png.subarray(33)])
}
