import decodeJpegFile, { init as initJpeg } from '@jsquash/jpeg/decode.js'
import jpegWasm from '@jsquash/jpeg/codec/dec/mozjpeg_dec.wasm?url'
import pngWasm from '@jsquash/png/codec/pkg/squoosh_png_bg.wasm?url'
import decodePngFile, { init as initPngDecoder } from '@jsquash/png/decode.js'
import encodePngFile, { init as initPngEncoder } from '@jsquash/png/encode.js'
import decodeWebpFile, { init as initWebp } from '@jsquash/webp/decode.js'
import webpWasm from '@jsquash/webp/codec/dec/webp_dec.wasm?url'
import { ImageDecodeException } from '../../core/failures.ts'
import { readExif, type ExifTexts } from './exif.ts'
import { turnUpright, type Picture } from './picture.ts'
import { sniffImageMimeType, type ImageMimeType } from './sniff.ts'
import { compileWasm } from './wasm.ts'

export interface DecodedPicture {
  /** Upright: the file's orientation is applied. */
  readonly picture: Picture
  readonly exif: ExifTexts
}

export async function decodePicture(file: ArrayBuffer): Promise<DecodedPicture> {
  const bytes = new Uint8Array(file)
  const type = sniffImageMimeType(bytes)
  if (type === undefined) throw new ImageDecodeException()
  const codec = codecs[type]
  await (codec.ready ??= codec.prepare())
  const image = await codec.decode(file).catch(() => undefined)
  if (image === undefined || image.width === 0 || image.height === 0) throw new ImageDecodeException()
  const { width, height, data } = image
  const exif = readExif(file)
  const pixels = new Uint32Array(data.buffer, data.byteOffset, width * height)
  return { exif, picture: turnUpright({ width, height, pixels, ...codec.channels(bytes) }, exif.orientation) }
}

interface Codec {
  ready?: Promise<unknown>
  readonly prepare: () => Promise<unknown>
  readonly decode: (file: ArrayBuffer) => Promise<ImageData>
  readonly channels: (bytes: Uint8Array) => Pick<Picture, 'hasAlpha' | 'hasPalette'>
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
function pngChannels(bytes: Uint8Array): Pick<Picture, 'hasAlpha' | 'hasPalette'> {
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
