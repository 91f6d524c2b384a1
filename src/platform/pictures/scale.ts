import type { Picture } from './picture.ts'

/** Fingerprints rest on this. An average isn't in a palette: pictures that have one keep their colours. */
export const areaAverage = (picture: Picture, width: number, height: number): Picture =>
  (picture.hasPalette ? scaleByPick : scaleByAverage)(picture, width, height)

/**
 * Scales by the average of whole source pixels: a target pixel takes the columns and rows whose
 * numbers lie in its share of the source, at least one of each. Nothing is weighted at the borders.
 */
function scaleByAverage(picture: Picture, width: number, height: number): Picture {
  const scaled = new Uint32Array(width * height)
  const columns = bordersOf(picture.width, width)
  const rows = bordersOf(picture.height, height)
  for (let y = 0; y < height; y++) {
    averageRows(picture, rows[2 * y] as number, rows[2 * y + 1] as number, columns, scaled, y * width)
  }
  return { ...picture, width, height, pixels: scaled }
}

/** Writes one row. On its own, as engines make a function fast that is called often. */
function averageRows(
  { pixels, width: stride }: Picture, top: number, bottom: number, columns: Uint32Array, scaled: Uint32Array, start: number,
): void {
  for (let column = 0, target = start; column < columns.length; column += 2, target++) {
    const left = columns[column] as number
    const right = columns[column + 1] as number
    let red = 0
    let green = 0
    let blue = 0
    let alpha = 0
    for (let row = top * stride; row < bottom * stride; row += stride) {
      for (let at = row + left; at < row + right; at++) {
        const pixel = pixels[at] as number
        red += pixel & 255
        green += (pixel >>> 8) & 255
        blue += (pixel >>> 16) & 255
        alpha += pixel >>> 24
      }
    }
    const share = 1 / ((bottom - top) * (right - left))
    scaled[target] = (red * share + HALF) | ((green * share + HALF) << 8) |
      ((blue * share + HALF) << 16) | ((alpha * share + HALF) << 24)
  }
}

/** Rounds to the nearest; the little more makes up for a share that isn't exact, so that a half always goes up. */
const HALF = 0.5 + 1e-9

/** First and one past the last source pixel of each target pixel, along one side. */
function bordersOf(length: number, count: number): Uint32Array {
  const scale = length / count
  const borders = new Uint32Array(count * 2)
  for (let index = 0; index < count; index++) {
    const start = Math.trunc(index * scale)
    borders[2 * index] = start
    borders[2 * index + 1] = Math.max(start + 1, Math.trunc((index + 1) * scale))
  }
  return borders
}

/** Takes one source pixel for each target pixel. */
function scaleByPick(picture: Picture, width: number, height: number): Picture {
  const scaled = new Uint32Array(width * height)
  for (let y = 0; y < height; y++) {
    const row = Math.floor((y * picture.height) / height) * picture.width
    for (let x = 0; x < width; x++) {
      scaled[y * width + x] = picture.pixels[row + Math.floor((x * picture.width) / width)] ?? 0
    }
  }
  return { ...picture, width, height, pixels: scaled }
}

/** Shrinks the picture so that its longer side is `side`; a smaller picture stays as it is. */
export function shrinkTo(picture: Picture, side: number): Picture {
  const { width, height } = picture
  if (Math.max(width, height) <= side) return picture
  const otherSide = Math.max(1, Math.round(side * (Math.min(width, height) / Math.max(width, height))))
  return width < height ? areaAverage(picture, otherSide, side) : areaAverage(picture, side, otherSide)
}
