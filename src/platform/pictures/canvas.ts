import { ImageDecodeException } from '../../core/appErrors.ts'
import { fileWithout } from './fileParts.ts'
import { readOrientation, uprightTransform } from './orientation.ts'
import type { Picture } from './picture.ts'
import { copyOpaquePixels } from './rawPixels.ts'
import { sniffImageMimeType } from './sniff.ts'

const openStored = (file: Blob, options?: ImageBitmapOptions): Promise<ImageBitmap> =>
  createImageBitmap(file, options).catch(() => {
    throw new ImageDecodeException()
  })

/** Opens a file of any type that the browser shows, upright. Throws `ImageDecodeException`. */
export async function openPicture(file: ArrayBuffer, options?: ImageBitmapOptions): Promise<ImageBitmap> {
  // Every browser turns a JPEG upright, but only some a PNG or WebP: they are turned here.
  const orientation = sniffImageMimeType(new Uint8Array(file)) === 'image/jpeg' ? 1 : readOrientation(file)
  if (orientation === 1) return openStored(new Blob([file]), options)
  const stored = await openStored(fileWithout(file, 'orientation'), options)
  const { width, height } = stored
  const context = orientation < 5 ? createCanvas(width, height) : createCanvas(height, width)
  context.setTransform(...uprightTransform(orientation, width, height))
  context.drawImage(stored, 0, 0)
  stored.close()
  return context.canvas.transferToImageBitmap()
}

/** The size of the upright picture. */
export async function measurePicture(file: ArrayBuffer): Promise<{ width: number; height: number }> {
  const picture = await openPicture(file)
  const { width, height } = picture
  picture.close()
  return { width, height }
}

/** In the worker's memory, not on the graphics card: the same pixels come out on every phone. */
function createCanvas(width: number, height: number): OffscreenCanvasRenderingContext2D {
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })
  if (context === null) throw new Error(`No canvas of ${width} x ${height}`)
  return context
}

interface DrawOptions {
  /** Only the centred square. */
  readonly square?: boolean
  /** What shows through transparent parts. */
  readonly ground?: string
}

/** The picture on a canvas whose longer side is at most `maxSide`. */
export function drawWithin(
  picture: ImageBitmap | OffscreenCanvas, maxSide: number, { square = false, ground }: DrawOptions = {},
): OffscreenCanvas {
  const side = Math.min(picture.width, picture.height)
  const { width, height } = square ? { width: side, height: side } : picture
  const scale = Math.min(1, maxSide / Math.max(width, height))
  const scaled = (length: number) => Math.max(1, Math.round(length * scale))
  const context = createCanvas(scaled(width), scaled(height))
  const { canvas } = context
  if (ground !== undefined) {
    context.fillStyle = ground
    context.fillRect(0, 0, canvas.width, canvas.height)
  }
  context.imageSmoothingQuality = 'high'
  const left = Math.floor((picture.width - width) / 2)
  const top = Math.floor((picture.height - height) / 2)
  context.drawImage(picture, left, top, width, height, 0, 0, canvas.width, canvas.height)
  return canvas
}

/** The pixels as the file stores them, whatever its colour profile makes of them. Throws `ImageDecodeException`. */
export async function readPixels(file: ArrayBuffer): Promise<Picture> {
  const pixels = await copyPixels(file) ?? await readByCanvas(file)
  return { ...pixels, hasPalette: hasPalette(new Uint8Array(file)) }
}

type Pixels = Omit<Picture, 'hasPalette'>

/** The fast way, for an opaque picture that lies upright in its file. */
async function copyPixels(file: ArrayBuffer): Promise<Pixels | undefined> {
  if (readOrientation(file) !== 1) return undefined
  const picture = await openStored(fileWithout(file, 'colours'))
  const { width, height } = picture
  const pixels = await copyOpaquePixels(picture)
  picture.close()
  return pixels && { width, height, pixels }
}

async function readByCanvas(file: ArrayBuffer): Promise<Pixels> {
  const picture = await openPicture(file, { colorSpaceConversion: 'none', premultiplyAlpha: 'none' })
  const { width, height } = picture
  const context = createCanvas(width, height)
  context.drawImage(picture, 0, 0)
  picture.close()
  return { width, height, pixels: new Uint32Array(context.getImageData(0, 0, width, height).data.buffer) }
}

const PALETTE_COLOURS = 3

const hasPalette = (file: Uint8Array): boolean =>
  sniffImageMimeType(file) === 'image/png' ? file[25] === PALETTE_COLOURS : String.fromCharCode(...file.subarray(0, 3)) === 'GIF'

export function drawPixels({ width, height, pixels }: Picture): OffscreenCanvas {
  const context = createCanvas(width, height)
  const bytes = new Uint8ClampedArray(pixels.buffer, pixels.byteOffset, pixels.byteLength)
  context.putImageData(new ImageData(bytes, width, height), 0, 0)
  return context.canvas
}

export async function encode(canvas: OffscreenCanvas, options: ImageEncodeOptions): Promise<Uint8Array<ArrayBuffer>> {
  return new Uint8Array(await (await canvas.convertToBlob(options)).arrayBuffer())
}
