import { cutOut, type Picture } from './picture.ts'
import { areaAverage } from './scale.ts'

/** What the server compares a screenshot by. */
export interface PictureHashes {
  /** Of the whole picture. */
  readonly phash: string
  readonly dhash: string
  /** Of the picture without the bars of the system. */
  readonly phash2: string
  readonly dhash2: string
  readonly csig: string
}

/**
 * The server compares these with those of earlier pictures, so the same pixels must always give
 * the same bits: no step, order of sums or rounding here is free to change.
 */
export function hashPicture(picture: Picture): PictureHashes {
  const content = cropSystemBars(picture)
  return {
    phash: dctHash8(picture),
    dhash: differenceHash(picture, 8),
    phash2: dctHash16(content),
    dhash2: differenceHash(content, 16),
    csig: colorSignature(content),
  }
}

function luminanceGrid(picture: Picture, width: number, height: number): Float64Array {
  return Float64Array.from(areaAverage(picture, width, height).pixels, (pixel) =>
    0.299 * (pixel & 255) + 0.587 * ((pixel >>> 8) & 255) + 0.114 * ((pixel >>> 16) & 255))
}

/** The `kept` lowest frequencies in both directions of the cosine transform of a size x size grid, row by row. */
function dct2d(grid: Float64Array, size: number, kept = size): Float64Array {
  const cosines = new Float64Array(kept * size)
  for (let u = 0; u < kept; u++) {
    for (let x = 0; x < size; x++) cosines[u * size + x] = Math.cos((u * (2 * x + 1) * Math.PI) / (2 * size))
  }
  const rows = new Float64Array(size * kept)
  for (let y = 0; y < size; y++) {
    for (let u = 0; u < kept; u++) {
      let sum = 0
      for (let x = 0; x < size; x++) sum += (grid[y * size + x] as number) * (cosines[u * size + x] as number)
      rows[y * kept + u] = sum
    }
  }
  const frequencies = new Float64Array(kept * kept)
  for (let v = 0; v < kept; v++) {
    for (let u = 0; u < kept; u++) {
      let sum = 0
      for (let y = 0; y < size; y++) sum += (rows[y * kept + u] as number) * (cosines[v * size + y] as number)
      frequencies[v * kept + u] = sum
    }
  }
  return frequencies
}

/** The first frequency is the overall brightness: it has a bit, but no part in the mean. */
export function dctHash8(picture: Picture): string {
  const frequencies = dct2d(luminanceGrid(picture, 32, 32), 32, 8)
  const mean = frequencies.subarray(1).reduce((sum, value) => sum + value, 0) / 63
  return hashBitsToHex(Array.from(frequencies, (value) => value > mean))
}

export function dctHash16(picture: Picture): string {
  const frequencies = dct2d(luminanceGrid(picture, 64, 64), 64, 16)
  const median = frequencies.slice(1).sort()[127] ?? 0
  return hashBitsToHex(Array.from(frequencies, (value) => value > median))
}

/** One bit for each pair of neighbours in a row: is the left one brighter? */
export function differenceHash(picture: Picture, size: number): string {
  const grid = luminanceGrid(picture, size + 1, size)
  const bits: boolean[] = []
  for (let y = 0; y < size; y++) {
    for (let x = 0; x < size; x++) {
      const at = y * (size + 1) + x
      bits.push((grid[at] ?? 0) > (grid[at + 1] ?? 0))
    }
  }
  return hashBitsToHex(bits)
}

export function colorSignature(picture: Picture): string {
  const hex = (value: number) => (value & 255).toString(16).padStart(2, '0')
  const { pixels } = areaAverage(picture, 8, 8)
  return Array.from(pixels, (pixel) => hex(pixel) + hex(pixel >>> 8) + hex(pixel >>> 16)).join('')
}

function hashBitsToHex(bits: readonly boolean[]): string {
  let hex = ''
  for (let at = 0; at < bits.length; at += 4) {
    const digit = bits.slice(at, at + 4).reduce((value, bit) => value * 2 + (bit ? 1 : 0), 0)
    hex += digit.toString(16)
  }
  return hex
}

/** Cuts the status bar and the navigation bar off a tall screenshot. */
export function cropSystemBars(picture: Picture): Picture {
  const { width, height } = picture
  if (width * 1.5 > height) return picture
  const top = Math.round(height * 0.045)
  const rest = height - top - Math.round(height * 0.055)
  return rest < Math.floor(height / 2) ? picture : cutOut(picture, 0, top, width, rest)
}
