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

export async function decodePicture(bytes: Uint8Array<ArrayBuffer>): Promise<DecodedPicture> {
  const type = sniffImageMimeType(bytes)
  if (type === undefined) throw new ImageDecodeException()
  const codec = codecs[type]
  await codec.ready()
  const image = await codec.decode(bytes).catch(() => undefined)
  if (image === undefined || image.width === 0 || image.height === 0) throw new ImageDecodeException()
  const { width, height, data } = image
  const exif = readExif(bytes)
  const pixels = new Uint32Array(data.buffer, data.byteOffset, width * height)
  return { exif, picture: turnUpright({ width, height, pixels, ...codec.channels(bytes) }, exif.orientation) }
}

interface Codec {
  ready(): Promise<unknown>
  decode(bytes: Uint8Array<ArrayBuffer>): Promise<ImageData>
  channels(bytes: Uint8Array): Pick<Picture, 'hasAlpha' | 'hasPalette'>
}

const codecs: Record<ImageMimeType, Codec> = {
  'image/jpeg': {
    ready: once(async () => initJpeg(await compileWasm(jpegWasm), QUIET)),
    decode: (bytes) => decodeJpegFile(bytes),
    channels: () => ({ hasAlpha: false, hasPalette: false }),
  },
  'image/png': {
    ready: once(async () => initPngDecoder(await compileWasm(pngWasm))),
    decode: (bytes) => decodePngFile(bytes),
    channels: pngChannels,
  },
  'image/webp': {
    ready: once(async () => initWebp(await compileWasm(webpWasm), QUIET)),
    decode: (bytes) => decodeWebpFile(bytes),
    channels: () => ({ hasAlpha: true, hasPalette: false }),
  },
}

/** The codecs would write about broken files to the console; the caller hears of them anyway. */
const QUIET = { print: () => {}, printErr: () => {} }
