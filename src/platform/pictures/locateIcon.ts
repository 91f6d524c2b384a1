import type { Picture } from './picture.ts'

/** In pixels of the screenshot, all four inclusive. */
export interface IconRect {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** Below this many pixels an icon isn't worth cutting, however small the screen. */
const SMALLEST_ICON = 48
const NARROWEST = 0.85
const WIDEST = 1.15

/** Where the store draws the icon, for a screen 360 wide: in a strip at the left, below the bars. */
function limitsFor(width: number) {
  const scaled = (length: number) => Math.round((length * width) / 360)
  return {
    strip: { start: scaled(8), end: Math.min(scaled(112), width - 1) },
    left: { min: scaled(12), max: scaled(34) },
    right: { min: scaled(66), max: scaled(104) },
    height: { min: scaled(44), max: scaled(100) },
    gap: scaled(3),
  }
}

const lies = (value: number, { min, max }: { min: number; max: number }): boolean => min <= value && value <= max

/**
 * Looks from the top for a band of rows whose first and last pixel that isn't background lie where the icon's
 * edges must be. Such a band is the icon if it is about square.
 */
export function locateIconRect(picture: Picture): IconRect | undefined {
  const { height } = picture
  const limits = limitsFor(picture.width)
  const { gap } = limits
  const { first, last } = profileRows(picture, limits.strip.start, limits.strip.end)
  const fits = (row: number) => lies(first[row] ?? -1, limits.left) && lies(last[row] ?? -1, limits.right)

  for (let top = 0; top < height; top++) {
    if (!fits(top)) continue
    let bottom = top
    for (let row = top + 1; row < height && row - bottom <= gap + 1; row++) if (fits(row)) bottom = row
    const bandHeight = bottom - top + 1
    if (lies(bandHeight, limits.height)) {
      let left = picture.width
      let right = -1
      for (let row = Math.max(top - gap, 0); row <= Math.min(bottom + gap, height - 1); row++) {
        const from = first[row] ?? -1
        const to = last[row] ?? -1
        if (from < 0 || from < limits.left.min - gap || to > limits.right.max + gap) continue
        left = Math.min(left, from)
        right = Math.max(right, to)
      }
      const width = right - left + 1
      const isIcon = width >= SMALLEST_ICON && bandHeight >= SMALLEST_ICON &&
        lies(width / bandHeight, { min: NARROWEST, max: WIDEST })
      if (isIcon) return { left, top, right, bottom }
    }
    top = bottom // the rows of a band that is no icon aren't looked at again
  }
  return undefined
}

/** The first and last column of the strip that isn't background in each row, or -1. */
function profileRows(picture: Picture, start: number, end: number): { first: Int32Array; last: Int32Array } {
  const { width, height, pixels } = picture
  const background = estimateStripBackground(picture, start, end)
  const first = new Int32Array(height).fill(-1)
  const last = new Int32Array(height).fill(-1)
  for (let y = 0; y < height; y++) {
    const row = pixels.subarray(y * width, (y + 1) * width)
    let from = start
    while (from <= end && !isForegroundPixel(background, row[from] ?? 0)) from++
    if (from > end) continue
    let to = end
    while (!isForegroundPixel(background, row[to] ?? 0)) to--
    first[y] = from
    last[y] = to
  }
  return { first, last }
}

export interface StripBackground {
  readonly darkBackground: boolean
  readonly threshold: number
}

const darkest = (pixel: number): number => Math.min(pixel & 255, (pixel >>> 8) & 255, (pixel >>> 16) & 255)
const brightest = (pixel: number): number => Math.max(pixel & 255, (pixel >>> 8) & 255, (pixel >>> 16) & 255)

/** The most frequent shade of the strip is the page's background. */
function estimateStripBackground(picture: Picture, start: number, end: number): StripBackground {
  const { width, height, pixels } = picture
  const counts = new Uint32Array(256)
  const step = Math.max(1, Math.floor(height / 400))
  for (let y = 0; y < height; y += step) {
    for (let x = start; x <= end; x += 2) {
      const shade = darkest(pixels[y * width + x] ?? 0)
      counts[shade] = (counts[shade] ?? 0) + 1
    }
  }
  const peak = counts.indexOf(counts.reduce((most, count) => Math.max(most, count), 0))
  return peak <= 127 ? { darkBackground: true, threshold: peak + 9 } : { darkBackground: false, threshold: peak - 9 }
}

const isForegroundPixel = ({ darkBackground, threshold }: StripBackground, pixel: number): boolean =>
  darkBackground ? brightest(pixel) > threshold : darkest(pixel) < threshold
