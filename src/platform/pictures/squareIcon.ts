import { decodePicture, encodePng } from './codecs.ts'
import { cutSquare, type Picture } from './picture.ts'
import { scaleByAverage } from './scale.ts'

export const ICON_SIDE = 512

/** The centred square of a picture as a PNG of at most 512 x 512 pixels. */
export async function cutSquareIcon(file: ArrayBuffer): Promise<Uint8Array<ArrayBuffer>> {
  const square = cutSquare((await decodePicture(file)).picture)
  return encodePng(square.width > ICON_SIDE ? shrinkIcon(square) : square)
}

/** Transparent pixels have a colour too, often black: weighed by their alpha they leave no dark rim. */
function shrinkIcon(icon: Picture): Picture {
  if (!icon.hasAlpha) return scaleByAverage(icon, ICON_SIDE, ICON_SIDE)
  const weighed = icon.pixels.map((pixel) => mapColours(pixel, (value, alpha) => (value * alpha) / 255))
  const scaled = scaleByAverage({ ...icon, pixels: weighed }, ICON_SIDE, ICON_SIDE)
  return { ...scaled, pixels: scaled.pixels.map((pixel) => mapColours(pixel, (value, alpha) => (value * 255) / alpha)) }
}

function mapColours(pixel: number, change: (value: number, alpha: number) => number): number {
  const alpha = pixel >>> 24
  if (alpha === 255) return pixel
  if (alpha === 0) return 0
  const changed = (shift: number) => Math.min(255, Math.round(change((pixel >>> shift) & 255, alpha))) << shift
  return (changed(0) | changed(8) | changed(16) | (alpha << 24)) >>> 0
}
