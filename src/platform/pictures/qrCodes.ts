import wasmUrl from 'zxing-wasm/reader/zxing_reader.wasm?url'
import { drawWithin, openPicture } from './canvas.ts'

/** One object for all calls: with another one the reader would load anew. */
const overrides = { locateFile: () => wasmUrl }

/** Enough for a code that fills a good part of the photo. */
const quickSide = 1000

/** Enough for a small one on a photographed screen; larger photos only take longer. */
const mostSide = 2000

/**
 * The texts of all QR codes in a picture, as they were found. A thorough look takes much longer, and finds small and
 * blurred ones, too. Throws `ImageDecodeException`.
 */
export async function readQrCodes(file: ArrayBuffer, { thorough }: { thorough: boolean }): Promise<string[]> {
  const [{ prepareZXingModule, readBarcodes }, picture] = await Promise.all([import('zxing-wasm/reader'), openPicture(file)])
  const canvas = drawWithin(picture, thorough ? mostSide : quickSide, { ground: '#fff' })
  picture.close()
  const pixels = canvas.getContext('2d')?.getImageData(0, 0, canvas.width, canvas.height)
  if (!pixels) return []
  prepareZXingModule({ overrides })
  const codes = await readBarcodes(pixels, { formats: ['QRCode'], maxNumberOfSymbols: 20, tryHarder: thorough })
  return codes.map(({ text }) => text)
}
