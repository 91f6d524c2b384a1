import { buildHuffmanTable, type HuffmanTable } from './huffman.ts'
import {
  CHROMINANCE, divisorsOf, LUMINANCE, quantizationTable, quantize, readTile, transform, ZIGZAG,
} from './jpegBlocks.ts'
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
