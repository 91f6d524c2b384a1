import { FormatError } from '../../core/errors.ts'
import type { Picture } from './picture.ts'

/** The first frame of a GIF file. Throws for other and for broken files. */
export function decodeGif(bytes: Uint8Array): Picture {
  if (!/^GIF8[79]a$/.test(String.fromCharCode(...bytes.subarray(0, 6)))) throw new FormatError('not a GIF file')
  const shortAt = (at: number) => (bytes[at] ?? 0) | ((bytes[at + 1] ?? 0) << 8)
  const width = shortAt(6)
  const height = shortAt(8)
  let palette = readPalette(bytes, 10, 13)
  let transparent: number | undefined
  let at = 13 + palette.length * 3

  while (bytes[at] === EXTENSION) {
    if (bytes[at + 1] === GRAPHIC_CONTROL && ((bytes[at + 3] ?? 0) & 1) === 1) transparent = bytes[at + 6]
    at = skipBlocks(bytes, at + 2)
  }
  if (bytes[at] !== FRAME || width === 0 || height === 0) throw new FormatError('GIF without a picture')

  const frame = { left: shortAt(at + 1), top: shortAt(at + 3), width: shortAt(at + 5), height: shortAt(at + 7) }
  const isInterlaced = ((bytes[at + 9] ?? 0) & 0x40) !== 0
  const ownPalette = readPalette(bytes, at + 9, at + 10)
  if (ownPalette.length > 0) palette = ownPalette
  if (transparent !== undefined) palette[transparent] = 0

  const start = at + 10 + ownPalette.length * 3
  const indexes = unpack(joinBlocks(bytes, start + 1), bytes[start] ?? 0, frame.width * frame.height)
  const pixels = new Uint32Array(width * height)
  const rows = isInterlaced ? interlacedRows(frame.height) : Array.from({ length: frame.height }, (_, row) => row)
  rows.forEach((row, stored) => {
    for (let x = 0; x < frame.width; x++) {
      if (frame.left + x >= width || frame.top + row >= height) continue
      pixels[(frame.top + row) * width + frame.left + x] = palette[indexes[stored * frame.width + x] ?? 0] ?? 0
    }
  })
  const fillsPicture = frame.width >= width && frame.height >= height
  return { width, height, pixels, hasPalette: true, hasAlpha: transparent !== undefined || !fillsPicture }
}

const EXTENSION = 0x21
const GRAPHIC_CONTROL = 0xf9
const FRAME = 0x2c

/** The flags at `flagsAt` tell whether colours follow at `start`, and how many. */
function readPalette(bytes: Uint8Array, flagsAt: number, start: number): number[] {
  const flags = bytes[flagsAt] ?? 0
  if ((flags & 0x80) === 0) return []
  return Array.from({ length: 2 << (flags & 7) }, (_, index) => {
    const [red = 0, green = 0, blue = 0] = bytes.subarray(start + index * 3, start + index * 3 + 3)
    return (red | (green << 8) | (blue << 16) | (255 << 24)) >>> 0
  })
}

/** Data comes in blocks, each behind its length; an empty one is the last. */
function skipBlocks(bytes: Uint8Array, start: number): number {
  let at = start
  for (let length = bytes[at] ?? 0; length > 0; length = bytes[at] ?? 0) at += length + 1
  return at + 1
}

function joinBlocks(bytes: Uint8Array, start: number): Uint8Array {
  const joined = new Uint8Array(bytes.length - start)
  let end = 0
  for (let at = start, length = bytes[at] ?? 0; length > 0; at += length + 1, length = bytes[at] ?? 0) {
    const block = bytes.subarray(at + 1, at + 1 + length)
    joined.set(block, end)
    end += block.length
  }
  return joined.subarray(0, end)
}

/** Every eighth row, then the rows between, in three more rounds. */
const interlacedRows = (height: number): number[] =>
  [[0, 8], [4, 8], [2, 4], [1, 2]].flatMap(([first = 0, step = 1]) =>
    Array.from({ length: Math.max(0, Math.ceil((height - first) / step)) }, (_, index) => first + index * step))

/** LZW: a code stands for a sequence, which is an earlier one (`heads`) and one more value (`tails`). */
function unpack(data: Uint8Array, valueBits: number, count: number): Uint8Array {
  if (valueBits < 1 || valueBits > 8) throw new FormatError('GIF with a wrong size of values')
  const clear = 1 << valueBits
  const end = clear + 1
  const heads = new Int16Array(4096).fill(-1)
  const tails = Uint8Array.from({ length: 4096 }, (_, code) => code)
  const lengths = new Uint16Array(4096).fill(1)
  const values = new Uint8Array(count)
  let next = end + 1
  let size = valueBits + 1
  let previous = -1
  let filled = 0
  let bits = 0
  let bitCount = 0

  for (const byte of data) {
    bits |= byte << bitCount
    bitCount += 8
    while (bitCount >= size) {
      const code = bits & ((1 << size) - 1)
      bits >>>= size
      bitCount -= size
      if (code === end) return values
      if (code === clear) {
        next = end + 1
        size = valueBits + 1
        previous = -1
        continue
      }
      if (code > next || (code === next && previous < 0)) throw new FormatError('GIF with an unknown code')
      const known = code < next ? code : previous
      const length = lengths[known] ?? 1
      let first = known
      for (let at = filled + length - 1; at >= filled; at--) {
        values[at] = tails[first] ?? 0
        if (at > filled) first = heads[first] ?? 0
      }
      filled += length
      // A code that is about to be made ends as it starts.
      if (code === next) values[filled++] = tails[first] ?? 0
      if (previous >= 0 && next < 4096) {
        heads[next] = previous
        tails[next] = tails[first] ?? 0
        lengths[next] = (lengths[previous] ?? 0) + 1
        next++
        if (next === 1 << size && size < 12) size++
      }
      previous = code
      if (filled >= count) return values
    }
  }
  throw new FormatError('GIF that ends early')
}
