/**
 * Reads 16 x 16 pixels as luminance and, of each 2 x 2, the average colour. Answers true when they are all
 * the same, as much of a screenshot is: then only the first value of each block is set.
 */
export function readTile(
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
export function transform(block: Float64Array, start: number): void {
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
export function quantize(block: Float64Array, start: number, divisor: Float64Array, coefficients: Int32Array): number {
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
export const ZIGZAG = Uint8Array.from({ length: 64 }, (_, place) => place).sort((a, b) => zigzagRank(a) - zigzagRank(b))

function zigzagRank(place: number): number {
  const x = place & 7
  const y = place >> 3
  return (x + y) * 8 + ((x + y) % 2 === 0 ? x : y)
}

/** The divisors that the JPEG standard recommends at quality 50, row by row. */
export const LUMINANCE = [
  16, 11, 10, 16, 24, 40, 51, 61,
  12, 12, 14, 19, 26, 58, 60, 55,
  14, 13, 16, 24, 40, 57, 69, 56,
  14, 17, 22, 29, 51, 87, 80, 62,
  18, 22, 37, 56, 68, 109, 103, 77,
  24, 35, 55, 64, 81, 104, 113, 92,
  49, 64, 78, 87, 103, 121, 120, 101,
  72, 92, 95, 98, 112, 100, 103, 99,
]
export const CHROMINANCE = [
  17, 18, 24, 47, 99, 99, 99, 99,
  18, 21, 26, 66, 99, 99, 99, 99,
  24, 26, 56, 99, 99, 99, 99, 99,
  47, 66, 99, 99, 99, 99, 99, 99,
  ...Array.from({ length: 32 }, () => 99),
]

/** The usual meaning of a quality from 1 to 100. */
export function quantizationTable(base: readonly number[], quality: number): Uint8Array {
  const percent = quality < 50 ? 5000 / quality : 200 - 2 * quality
  return Uint8Array.from(base, (value) => Math.min(255, Math.max(1, Math.floor((value * percent + 50) / 100))))
}

/** What the results of `transform` are multiplied by, in the order of the file. */
export function divisorsOf(table: Uint8Array): Float64Array {
  const scale = (frequency: number) => (frequency === 0 ? 1 : Math.SQRT2 * Math.cos((frequency * Math.PI) / 16))
  return Float64Array.from(ZIGZAG, (place) => 1 / ((table[place] ?? 1) * 8 * scale(place & 7) * scale(place >> 3)))
}
