import { expect, test } from 'vitest'
import { ImageDecodeException } from '../core/failures.ts'
import { asJpeg, drawPicture, rgb, withOrientation } from '../platform/pictures/testPictures.ts'
import { compressImageForUpload, measureImage, prepareProofImage, prepareSquareIcon } from './compression.ts'

const photo = drawPicture(1800, 900, (x, y) => rgb(x & 255, y & 255, 90))
const heldSideways = new Uint8Array(withOrientation(asJpeg(photo), 6))

test('pictures leave upright and in the size of their use', async () => {
  const sizeOf = async (picture: Promise<Uint8Array>) => Object.values(await measureImage(await picture))
  expect(await measureImage(heldSideways)).toEqual({ width: 900, height: 1800 })
  expect(await sizeOf(compressImageForUpload(heldSideways, 1280, 80))).toEqual([640, 1280])
  expect(await sizeOf(compressImageForUpload(heldSideways, 256, 85, { square: true }))).toEqual([256, 256])
  expect(await sizeOf(prepareProofImage(heldSideways))).toEqual([800, 1600])
  expect(await sizeOf(prepareSquareIcon(heldSideways))).toEqual([512, 512])
}, 30_000)

test.each([
  ['compressImageForUpload', () => compressImageForUpload(new Uint8Array(9), 100, 80)],
  ['prepareProofImage', () => prepareProofImage(new Uint8Array(9))],
  ['prepareSquareIcon', () => prepareSquareIcon(new Uint8Array(9))],
])('%s refuses what is no picture', async (_, run) => {
  await expect(run()).rejects.toThrow(ImageDecodeException)
})
