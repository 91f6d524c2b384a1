/** Upright pixels: what fingerprints are computed from, and where a store's icon is looked for. */
export interface Picture {
  readonly width: number
  readonly height: number
  /** One number for each pixel, row by row: red in its lowest byte, then green, blue and alpha. */
  readonly pixels: Uint32Array<ArrayBuffer>
  /** The colours are those of a palette. */
  readonly hasPalette: boolean
}

export function cutOut(picture: Picture, left: number, top: number, width: number, height: number): Picture {
  const { pixels, width: stride } = picture
  if (width === stride) return { ...picture, height, pixels: pixels.subarray(top * stride, (top + height) * stride) }
  const cut = new Uint32Array(width * height)
  for (let y = 0; y < height; y++) {
    const start = (top + y) * stride + left
    cut.set(pixels.subarray(start, start + width), y * width)
  }
  return { ...picture, width, height, pixels: cut }
}

/** The picture over a white ground. */
export const onWhite = (picture: Picture): Picture =>
  isOpaque(picture) ? picture : { ...picture, pixels: picture.pixels.map(blendWithWhite), hasPalette: false }

function isOpaque({ pixels }: Picture): boolean {
  let common = 0xffffffff
  for (let at = 0; at < pixels.length; at++) common &= pixels[at] as number
  return common >>> 24 === 255
}

function blendWithWhite(pixel: number): number {
  const alpha = pixel >>> 24
  const blend = (shift: number) => Math.round((((pixel >>> shift) & 255) * alpha + 255 * (255 - alpha)) / 255) << shift
  return (0xff000000 | blend(0) | blend(8) | blend(16)) >>> 0
}
