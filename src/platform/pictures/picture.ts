/** Upright or not, cut or scaled: the pixels every step of picture computing works on. */
export interface Picture {
  readonly width: number
  readonly height: number
  /** One number for each pixel, row by row: red in its lowest byte, then green, blue and alpha. */
  readonly pixels: Uint32Array<ArrayBuffer>
  /** The file stores an alpha channel, even if no pixel is transparent. */
  readonly hasAlpha: boolean
  /** The file stores its colours in a palette. */
  readonly hasPalette: boolean
}

export const shorterSide = (picture: Picture): number => Math.min(picture.width, picture.height)
export const longerSide = (picture: Picture): number => Math.max(picture.width, picture.height)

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

/** The centred square of the shorter side. */
export function cutSquare(picture: Picture): Picture {
  const side = shorterSide(picture)
  const left = Math.floor((picture.width - side) / 2)
  const top = Math.floor((picture.height - side) / 2)
  return cutOut(picture, left, top, side, side)
}

/** The picture over a white ground, without its alpha channel. */
export function onWhite(picture: Picture): Picture {
  if (!picture.hasAlpha) return picture
  const pixels = isOpaque(picture) ? picture.pixels : picture.pixels.map(blendWithWhite)
  return { ...picture, pixels, hasAlpha: false, hasPalette: false }
}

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

/** Mirrors and turns the pixels as the orientation value of EXIF (1 to 8) asks, so that they stand upright. */
export function turnUpright(picture: Picture, orientation: number): Picture {
  const { width, height, pixels } = picture
  const last = width * height - 1
  // Where the upright picture's first pixel lies in the stored one, and the steps from there to the right and down.
  const walks: Record<number, readonly [start: number, right: number, down: number]> = {
    2: [width - 1, -1, width],
    3: [last, -1, -width],
    4: [last - width + 1, 1, -width],
    5: [0, width, 1],
    6: [last - width + 1, -width, 1],
    7: [last, -width, -1],
    8: [width - 1, width, -1],
  }
  const walk = walks[orientation]
  if (walk === undefined) return picture
  const [start, right, down] = walk
  const turned = orientation >= 5 ? { width: height, height: width } : { width, height }
  const upright = new Uint32Array(pixels.length)
  let target = 0
  for (let y = 0; y < turned.height; y++) {
    let source = start + y * down
    for (let x = 0; x < turned.width; x++, source += right) upright[target++] = pixels[source] ?? 0
  }
  return { ...picture, ...turned, pixels: upright }
}
