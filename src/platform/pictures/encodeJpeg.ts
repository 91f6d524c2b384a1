import { buildHuffmanTable, type HuffmanTable } from './huffman.ts'
import type { Picture } from './picture.ts'

/**
 * A baseline JPEG encoder: colours at half the resolution, Huffman tables made for the picture.
 * The WebAssembly encoder at hand always searches for the best rounding of every coefficient,
 * which takes several times as long as all the rest and saves a screenshot few bytes.
 */
export function encodeJpeg(picture: Picture, quality: number): Uint8Array<ArrayBuffer> {
  const tables = [quantizationTable(LUMINANCE, quality), quantizationTable(CHROMINANCE, quality)] as const
  const symbols = collectSymbols(picture, tables)
  const codes = TABLES.map((table) => buildHuffmanTable(symbols.counts.subarray(table * 256, (table + 1) * 256)))
  const header = headerOf(picture, tables, codes)
  return writeScan(header, symbols, codes)
}

/** What to write: Huffman symbols of four tables and the bits that follow each of them. */
interface Symbols {
  /** The bits in 0..11, the symbol in 12..19, its table in 20..21. */
  readonly list: Uint32Array
  readonly length: number
  /** How often each symbol occurs, one table after the other. */
  readonly counts: Uint32Array
}

/** The tables: first coefficients and the other ones, for luminance and for colour. */
const TABLES = [0, 1, 2, 3]
const OTHERS = 1
const COLOUR = 2

const END_OF_BLOCK = 0x00
const SIXTEEN_ZEROS = 0xf0
const MOST_SYMBOLS_OF_TILE = 6 * 64

/** Shared by all pictures of a worker: getting fresh memory takes longer than filling it. */
let symbolMemory = new Uint32Array(1 << 18)

function collectSymbols(picture: Picture, tables: readonly [Uint8Array, Uint8Array]): Symbols {
  const { width, height, pixels } = picture
  const counts = new Uint32Array(TABLES.length * 256)
  const divisors = tables.map(divisorsOf)
  const block = new Float64Array(6 * 64) // four of luminance, two of colour
  const coefficients = new Int32Array(64)
  const previous = new Int32Array(3)
  let list = symbolMemory
  let length = 0

  const put = (table: number, symbol: number, bits: number) => {
    const entry = (table << 8) | symbol
    counts[entry] = (counts[entry] as number) + 1
    list[length++] = (entry << 12) | bits
  }
  /** A value is written as its number of bits and those bits; a negative one as its distance from the smallest. */
  const putValue = (table: number, zeros: number, value: number) => {
    const size = 32 - Math.clz32(Math.abs(value))
    put(table, (zeros << 4) | size, value < 0 ? value + (1 << size) - 1 : value)
  }
  const putBlock = (index: number, flat: boolean) => {
    const component = index < 4 ? 0 : index - 3
    const table = component === 0 ? 0 : COLOUR
    const divisor = divisors[component === 0 ? 0 : 1] as Float64Array
    const start = index * 64
    let last = 0
    if (flat) coefficients[0] = Math.round(64 * (block[start] as number) * (divisor[0] as number))
    else {
      transform(block, start)
      last = quantize(block, start, divisor, coefficients)
    }
    const first = coefficients[0] as number
    putValue(table, 0, first - (previous[component] as number))
    previous[component] = first
    let zeros = 0
    for (let k = 1; k <= last; k++) {
      const value = coefficients[k] as number
      if (value === 0) {
        zeros++
        continue
      }
      for (; zeros > 15; zeros -= 16) put(table + OTHERS, SIXTEEN_ZEROS, 0)
      putValue(table + OTHERS, zeros, value)
      zeros = 0
    }
    if (last < 63) put(table + OTHERS, END_OF_BLOCK, 0)
  }

  for (let top = 0; top < height; top += 16) {
    for (let left = 0; left < width; left += 16) {
      if (length + MOST_SYMBOLS_OF_TILE > list.length) {
        symbolMemory = new Uint32Array(list.length * 2)
        symbolMemory.set(list)
        list = symbolMemory
      }
      const flat = readTile(pixels, width, height, left, top, block)
      for (let index = 0; index < 6; index++) putBlock(index, flat)
    }
  }
  return { list, length, counts }
}

/**
 * Reads 16 x 16 pixels as luminance and, of each 2 x 2, the average colour. Answers true when they are all
 * the same, as much of a screenshot is: then only the first value of each block is set.
 */
function readTile(
  pixels: Uint32Array, width: number, height: number, left: number, top: number, block: Float64Array,
): boolean {
  if (left + 16 <= width && top + 16 <= height && isFlat(pixels, width, top * width + left)) {
    const pixel = pixels[top * width + left] as number
    const red = pixel & 255
    const green = (pixel >>> 8) & 255
    const blue = (pixel >>> 16) & 255
    for (let index = 0; index < 4; index++) block[index * 64] = 0.299 * red + 0.587 * green + 0.114 * blue - 128
    block[256] = -0.168736 * red - 0.331264 * green + 0.5 * blue
    block[320] = 0.5 * red - 0.418688 * green - 0.081312 * blue
    return true
  }
  for (let y = 0; y < 16; y += 2) {
    // Beyond the right and the lower edge the last pixels go on.
    const upper = Math.min(top + y, height - 1) * width
    const lower = Math.min(top + y + 1, height - 1) * width
    for (let x = 0; x < 16; x += 2) {
      const here = Math.min(left + x, width - 1)
      const next = Math.min(left + x + 1, width - 1)
      const a = pixels[upper + here] as number
      const b = pixels[upper + next] as number
      const c = pixels[lower + here] as number
      const d = pixels[lower + next] as number
      const at = ((y & 8) << 4) | ((x & 8) << 3) | ((y & 7) << 3) | (x & 7)
      block[at] = luminance(a)
      block[at + 1] = luminance(b)
      block[at + 8] = luminance(c)
      block[at + 9] = luminance(d)
      const red = ((a & 255) + (b & 255) + (c & 255) + (d & 255)) / 4
      const green = (((a >>> 8) & 255) + ((b >>> 8) & 255) + ((c >>> 8) & 255) + ((d >>> 8) & 255)) / 4
      const blue = (((a >>> 16) & 255) + ((b >>> 16) & 255) + ((c >>> 16) & 255) + ((d >>> 16) & 255)) / 4
      const colour = 256 + (y << 2) + (x >> 1)
      block[colour] = -0.168736 * red - 0.331264 * green + 0.5 * blue
      block[colour + 64] = 0.5 * red - 0.418688 * green - 0.081312 * blue
    }
  }
  return false
}

const luminance = (pixel: number): number =>
  0.299 * (pixel & 255) + 0.587 * ((pixel >>> 8) & 255) + 0.114 * ((pixel >>> 16) & 255) - 128

function isFlat(pixels: Uint32Array, width: number, start: number): boolean {
  const colour = pixels[start]
  for (let y = 0; y < 16; y++) {
    const row = start + y * width
    for (let x = 0; x < 16; x++) if (pixels[row + x] !== colour) return false
  }
  return true
}

/** The discrete cosine transform of 8 x 8 values in place; `divisorsOf` makes up for the scale of its results. */
function transform(block: Float64Array, start: number): void {
  for (let row = start; row < start + 64; row += 8) transformLine(block, row, 1)
  for (let column = start; column < start + 8; column++) transformLine(block, column, 8)
}

const C4 = Math.cos(Math.PI / 4)
const C6 = Math.cos((3 * Math.PI) / 8)
const C2_MINUS_C6 = Math.cos(Math.PI / 8) - C6
const C2_PLUS_C6 = Math.cos(Math.PI / 8) + C6

function transformLine(block: Float64Array, start: number, step: number): void {
  const v0 = block[start] as number
  const v1 = block[start + step] as number
  const v2 = block[start + 2 * step] as number
  const v3 = block[start + 3 * step] as number
  const v4 = block[start + 4 * step] as number
  const v5 = block[start + 5 * step] as number
  const v6 = block[start + 6 * step] as number
  const v7 = block[start + 7 * step] as number

  const outer = v0 + v7
  const second = v1 + v6
  const third = v2 + v5
  const inner = v3 + v4
  const even = outer + inner
  const evenMiddle = second + third
  const slope = outer - inner
  const turn = (second - third + slope) * C4
  block[start] = even + evenMiddle
  block[start + 4 * step] = even - evenMiddle
  block[start + 2 * step] = slope + turn
  block[start + 6 * step] = slope - turn

  const innerDifference = v3 - v4 + (v2 - v5)
  const middleDifference = (v2 - v5 + (v1 - v6)) * C4
  const outerDifference = v1 - v6 + (v0 - v7)
  const shared = (innerDifference - outerDifference) * C6
  const low = innerDifference * C2_MINUS_C6 + shared
  const high = outerDifference * C2_PLUS_C6 + shared
  const sum = v0 - v7 + middleDifference
  const difference = v0 - v7 - middleDifference
  block[start + 5 * step] = difference + low
  block[start + 3 * step] = difference - low
  block[start + step] = sum + high
  block[start + 7 * step] = sum - high
}

/** Writes the rounded coefficients in the order of the file and answers the place of the last one that isn't 0. */
function quantize(block: Float64Array, start: number, divisor: Float64Array, coefficients: Int32Array): number {
  let last = 0
  for (let k = 0; k < 64; k++) {
    const value = (block[start + (ZIGZAG[k] as number)] as number) * (divisor[k] as number)
    if (value > -0.5 && value < 0.5) {
      coefficients[k] = 0
    } else {
      coefficients[k] = value < 0 ? value - 0.5 : value + 0.5
      last = k
    }
  }
  return last
}

/** The places of a block from the lowest to the highest frequency. */
const ZIGZAG = Uint8Array.from({ length: 64 }, (_, place) => place).sort((a, b) => zigzagRank(a) - zigzagRank(b))

function zigzagRank(place: number): number {
  const x = place & 7
  const y = place >> 3
  return (x + y) * 8 + ((x + y) % 2 === 0 ? x : y)
}

/** The divisors that the JPEG standard recommends at quality 50, row by row. */
const LUMINANCE = [
  16, 11, 10, 16, 24, 40, 51, 61, 12, 12, 14, 19, 26, 58, 60, 55, 14, 13, 16, 24, 40, 57, 69, 56, 14, 17, 22, 29, 51, 87, 80, 62,
  18, 22, 37, 56, 68, 109, 103, 77, 24, 35, 55, 64, 81, 104, 113, 92, 49, 64, 78, 87, 103, 121, 120, 101, 72, 92, 95, 98, 112, 100, 103, 99,
]
const CHROMINANCE = [
  17, 18, 24, 47, 99, 99, 99, 99, 18, 21, 26, 66, 99, 99, 99, 99, 24, 26, 56, 99, 99, 99, 99, 99, 47, 66, 99, 99, 99, 99, 99, 99,
  ...Array.from({ length: 32 }, () => 99),
]

/** The usual meaning of a quality from 1 to 100. */
function quantizationTable(base: readonly number[], quality: number): Uint8Array {
  const percent = quality < 50 ? 5000 / quality : 200 - 2 * quality
  return Uint8Array.from(base, (value) => Math.min(255, Math.max(1, Math.floor((value * percent + 50) / 100))))
}

/** What the results of `transform` are multiplied by, in the order of the file. */
function divisorsOf(table: Uint8Array): Float64Array {
  const scale = (frequency: number) => (frequency === 0 ? 1 : Math.SQRT2 * Math.cos((frequency * Math.PI) / 16))
  return Float64Array.from(ZIGZAG, (place) => 1 / ((table[place] ?? 1) * 8 * scale(place & 7) * scale(place >> 3)))
}

function headerOf(picture: Picture, tables: readonly Uint8Array[], codes: readonly HuffmanTable[]): number[] {
  const { width, height } = picture
  const segment = (marker: number, content: readonly number[]) =>
    [0xff, marker, (content.length + 2) >> 8, (content.length + 2) & 255, ...content]
  const component = (number: number, sampling: number, table: number) => [number, sampling, table]
  return [
    0xff, 0xd8,
    ...segment(0xe0, [0x4a, 0x46, 0x49, 0x46, 0, 1, 1, 0, 0, 1, 0, 1, 0, 0]), // "JFIF", square pixels
    ...tables.flatMap((table, index) => segment(0xdb, [index, ...Array.from(ZIGZAG, (place) => table[place] ?? 1)])),
    ...segment(0xc0, [
      8, height >> 8, height & 255, width >> 8, width & 255,
      3, ...component(1, 0x22, 0), ...component(2, 0x11, 1), ...component(3, 0x11, 1),
    ]),
    ...codes.flatMap(({ lengths, symbols }, index) =>
      segment(0xc4, [((index & 1) << 4) | (index >> 1), ...lengths, ...symbols])),
    ...segment(0xda, [3, 1, 0x00, 2, 0x11, 3, 0x11, 0, 63, 0]),
  ]
}

function writeScan(header: readonly number[], symbols: Symbols, codes: readonly HuffmanTable[]): Uint8Array<ArrayBuffer> {
  const { list, length, counts } = symbols
  const codeOf = new Uint16Array(4 * 256)
  const sizeOf = new Uint8Array(4 * 256)
  let bits = 0
  codes.forEach((table, index) => {
    codeOf.set(table.codes, index * 256)
    sizeOf.set(table.sizes, index * 256)
  })
  counts.forEach((count, symbol) => (bits += count * ((sizeOf[symbol] ?? 0) + (symbol & 15))))
  // A byte 0xff is followed by a zero: at worst the scan takes twice its bits.
  const file = new Uint8Array(header.length + Math.ceil(bits / 8) * 2 + 4)
  file.set(header)
  let end = header.length
  let pending = 0
  let count = 0
  for (let index = 0; index < length; index++) {
    const entry = list[index] as number
    const symbol = entry >>> 12
    const extra = symbol & 15
    pending = (pending << (sizeOf[symbol] as number)) | (codeOf[symbol] as number)
    count += sizeOf[symbol] as number
    for (let part = 0; part < 2; part++) {
      while (count >= 8) {
        count -= 8
        const byte = (pending >>> count) & 255
        file[end++] = byte
        if (byte === 255) end++
      }
      if (part === 1 || extra === 0) break
      pending = (pending << extra) | (entry & 0xfff)
      count += extra
    }
  }
  if (count > 0) {
    const byte = ((pending << (8 - count)) | (255 >> count)) & 255
    file[end++] = byte
    if (byte === 255) end++
  }
  file[end++] = 0xff
  file[end++] = 0xd9
  return file.slice(0, end)
}
