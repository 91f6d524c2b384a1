import { describe, expect, test } from 'vitest'
import { decodePicture } from './codecs.ts'
import { compressPicture, encodeJpegUnderLimit } from './compress.ts'
import { encodeJpeg } from './encodeJpeg.ts'
import { cutSquareIcon } from './squareIcon.ts'
import { asPng, drawPicture, rgb, WHITE } from './testPictures.ts'

const shades = (pixel = 0) => [pixel & 255, (pixel >>> 8) & 255, (pixel >>> 16) & 255, pixel >>> 24]
/** Looks random, is always the same and takes many bytes. */
const noise = (x: number, y: number) => (Math.imul(x * 7919 + y * 104729 + 1, 2654435761) | 0xff000000) >>> 0
const photo = (x: number, y: number) => rgb((x * 2) & 255, 128 + Math.round(90 * Math.sin(y / 9)), (x + y) & 255)

describe('the JPEG encoder', () => {
  const sizes = [[1, 1], [17, 9], [64, 48], [33, 130]] as const
  test.each(sizes)('writes %i x %i pixels that decode to nearly the same', async (width, height) => {
    for (const colourAt of [photo, () => rgb(250, 3, 90)]) {
      const drawn = drawPicture(width, height, (x, y) => colourAt(x >> 2, y >> 2))
      const { picture } = await decodePicture(encodeJpeg(drawn, 95).buffer)
      expect([picture.width, picture.height]).toEqual([width, height])
      const errors = Array.from(picture.pixels, (pixel, at) => Math.abs(shades(pixel)[1]! - shades(drawn.pixels[at])[1]!))
      expect(errors.reduce((sum, error) => sum + error, 0) / errors.length).toBeLessThan(6)
    }
  })

  test('writes the hardest picture at every quality', async () => {
    const checks = drawPicture(160, 160, (x, y) => ((x + y) % 2 === 0 ? WHITE : noise(x, y)))
    const sizes = []
    for (const quality of [1, 40, 82, 100]) {
      const file = encodeJpeg(checks, quality)
      sizes.push(file.length)
      expect((await decodePicture(file.buffer)).picture.width).toBe(160)
    }
    expect(sizes).toEqual(sizes.toSorted((a, b) => a - b))
  })
})

describe('the upload limit', () => {
  const picture = drawPicture(40, 800, noise)

  test.each([[82, 67], [67, 52], [52, 40]])('lowers the quality from %i to %i first', (from, to) => {
    const expected = encodeJpeg(picture, to)
    expect(encodeJpegUnderLimit(picture, from, expected.length)).toEqual({ bytes: expected, width: 40, height: 800 })
  })

  test('then shrinks by a quarter at a time, and leaves a small picture as it is', () => {
    const tooLarge = encodeJpeg(picture, 40).length - 1
    expect(encodeJpegUnderLimit(picture, 82, tooLarge)).toMatchObject({ width: 30, height: 600 })
    expect(encodeJpegUnderLimit(picture, 82, 100)).toMatchObject({ width: 13, height: 252 }) // 800, 600, 450, 337, 252
    expect(encodeJpegUnderLimit(drawPicture(320, 20, noise), 82, 100)).toMatchObject({ width: 320, height: 20 })
  })
})

describe('compressing for upload', () => {
  test.each([
    { from: [400, 300], maxSide: 160, square: false, to: [160, 120] },
    { from: [100, 160], maxSide: 26, square: true, to: [26, 26] },
    { from: [200, 100], maxSide: 256, square: true, to: [100, 100] },
    { from: [70, 50], maxSide: 256, square: false, to: [70, 50] },
  ])('$from to a side of $maxSide, square: $square', async ({ from, maxSide, square, to }) => {
    const file = await asPng(drawPicture(from[0]!, from[1]!, photo))
    const { picture } = await decodePicture((await compressPicture(file, { maxSide, quality: 85, square })).buffer)
    expect([picture.width, picture.height]).toEqual(to)
  })

  test('shows transparent parts white', async () => {
    const file = await asPng(drawPicture(32, 32, (x) => (x < 16 ? rgb(0, 0, 0, 0) : rgb(0, 0, 0, 127))))
    const jpeg = await compressPicture(file, { maxSide: 1600, quality: 80, square: false })
    const { picture } = await decodePicture(jpeg.buffer)
    expect(shades(picture.pixels[0])).toEqual([255, 255, 255, 255])
    expect(shades(picture.pixels[30])[0]).toBeCloseTo(128, -1)
  })
})

describe('a square icon', () => {
  test('is cut from the centre, and only made smaller', async () => {
    const middle = await cutSquareIcon(await asPng(drawPicture(90, 40, (x) => (x >= 25 && x < 65 ? WHITE : rgb(9, 9, 9)))))
    const { picture } = await decodePicture(middle.buffer)
    expect(picture).toMatchObject({ width: 40, height: 40 })
    expect(picture.pixels.every((pixel) => pixel === WHITE)).toBe(true)
  })

  test('has no dark rim where it turns transparent', async () => {
    const icon = drawPicture(1024, 1024, (x) => (x < 301 ? rgb(0, 0, 0, 0) : rgb(200, 100, 50)))
    const { picture } = await decodePicture((await cutSquareIcon(await asPng({ ...icon, hasAlpha: true }))).buffer)
    expect(picture.width).toBe(512)
    expect(shades(picture.pixels[150])).toEqual([199, 100, 50, 128])
  })
})
