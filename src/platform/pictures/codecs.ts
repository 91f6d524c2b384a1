import decodeJpegFile, { init as initJpeg } from '@jsquash/jpeg/decode.js'
import jpegWasm from '@jsquash/jpeg/codec/dec/mozjpeg_dec.wasm?url'
import pngWasm from '@jsquash/png/codec/pkg/squoosh_png_bg.wasm?url'
import decodePngFile, { init as initPngDecoder } from '@jsquash/png/decode.js'
import encodePngFile, { init as initPngEncoder } from '@jsquash/png/encode.js'
import decodeWebpFile, { init as initWebp } from '@jsquash/webp/decode.js'
import webpWasm from '@jsquash/webp/codec/dec/webp_dec.wasm?url'
import { ImageDecodeException } from '../../core/failures.ts'
import { decodeGif } from './decodeGif.ts'
import { readExif, type ExifTexts } from './exif.ts'
import { turnUpright, type Picture } from './picture.ts'
import { sniffImageMimeType, type ImageMimeType } from './sniff.ts'
import { compileWasm } from './wasm.ts'

export interface DecodedPicture {
  /** Upright: the file's orientation is applied. */
  readonly picture: Picture
  readonly exif: ExifTexts
}

/** Reads PNG, JPEG, WebP and GIF files. Throws `ImageDecodeException`. */
export async function decodePicture(file: ArrayBuffer): Promise<DecodedPicture> {
  const bytes = new Uint8Array(file)
  const type = sniffImageMimeType(bytes)
  const codec = type === undefined ? undefined : codecs[type]
  await (codec === undefined ? undefined : (codec.ready ??= codec.prepare()))
  try {
    const stored = codec === undefined ? decodeGif(bytes) : pictureOf(await codec.decode(file), codec.channels(bytes))
    const exif = readExif(file)
    return { exif, picture: turnUpright(stored, exif.orientation) }
  } catch {
    throw new ImageDecodeException()
  }
}

/** The size of the upright picture. */
export async function measurePicture(file: ArrayBuffer): Promise<{ width: number; height: number }> {
  const { width, height } = (await decodePicture(file)).picture
  return { width, height }
}

type Channels = Pick<Picture, 'hasAlpha' | 'hasPalette'>

const pictureOf = ({ width, height, data }: ImageData, channels: Channels): Picture =>
  ({ width, height, pixels: new Uint32Array(data.buffer, data.byteOffset, width * height), ...channels })

interface Codec {
  ready?: Promise<unknown>
  readonly prepare: () => Promise<unknown>
  readonly decode: (file: ArrayBuffer) => Promise<ImageData>
  readonly channels: (bytes: Uint8Array) => Channels
}

const codecs: Record<ImageMimeType, Codec> = {
  'image/jpeg': {
    prepare: async () => initJpeg(instantiating(await compileWasm(jpegWasm))),
    decode: (file) => decodeJpegFile(file),
    channels: () => ({ hasAlpha: false, hasPalette: false }),
  },
  'image/png': {
    prepare: async () => initPngDecoder(await compileWasm(pngWasm)),
    decode: (file) => decodePngFile(file),
    channels: pngChannels,
  },
  'image/webp': {
    prepare: async () => initWebp(instantiating(await compileWasm(webpWasm))),
    decode: (file) => decodeWebpFile(file),
    channels: () => ({ hasAlpha: true, hasPalette: false }),
  },
}

/** Options of the codecs made with Emscripten: the compiled code, and no complaints about broken files on the console. */
const instantiating = (module: WebAssembly.Module) => ({
  printErr: () => {},
  instantiateWasm: (imports: WebAssembly.Imports, done: (instance: WebAssembly.Instance) => void) => {
    const instance = new WebAssembly.Instance(module, imports)
    done(instance)
    return instance.exports
  },
})

const PALETTE_COLOURS = 3
const ALPHA_CHANNEL = 4

/** Reads the colour type of a PNG file; a palette can have transparent colours, which a chunk before the pixels tells. */
function pngChannels(bytes: Uint8Array): Channels {
  const colourType = bytes[25] ?? 0
  return {
    hasPalette: colourType === PALETTE_COLOURS,
    hasAlpha: (colourType & ALPHA_CHANNEL) !== 0 || hasTransparencyChunk(bytes),
  }
}

function hasTransparencyChunk(bytes: Uint8Array): boolean {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  for (let at = 8; at + 8 <= bytes.length; at += view.getUint32(at) + 12) {
    const name = String.fromCharCode(...bytes.subarray(at + 4, at + 8))
    if (name === 'tRNS') return true
    if (name === 'IDAT') return false
  }
  return false
}

let pngEncoder: Promise<unknown> | undefined

export async function encodePng(picture: Picture): Promise<Uint8Array<ArrayBuffer>> {
  await (pngEncoder ??= compileWasm(pngWasm).then(initPngEncoder))
  const { width, height } = picture
  const data = new Uint8ClampedArray(picture.pixels.slice().buffer)
  return new Uint8Array(await encodePngFile(new ImageData(data, width, height)))
}
