import { describe, expect, test } from 'vitest'
import { ImageDecodeException } from '../../core/failures.ts'
import { decodePicture } from './codecs.ts'
import { asJpeg, asPng, BLACK, drawPicture, rgb, WHITE, withOrientation } from './testPictures.ts'

const RED = rgb(255, 0, 0)
const GREEN = rgb(0, 200, 0)
const BLUE = rgb(0, 0, 255)

/** The colours of the corners, read from the top left one clockwise. */
const corners = [RED, GREEN, BLUE, WHITE]
const fourCorners = drawPicture(48, 32, (x, y) => corners[y < 16 ? (x < 24 ? 0 : 1) : x < 24 ? 3 : 2] ?? 0)

const isNear = (pixel: number, colour: number) =>
  [0, 8, 16].every((shift) => Math.abs(((pixel >>> shift) & 255) - ((colour >>> shift) & 255)) < 12)

describe('decoding', () => {
  test.each([
    // What the orientation values mean: which stored corner ends up at the top left, top right, bottom right, bottom left.
    [1, [0, 1, 2, 3]],
    [2, [1, 0, 3, 2]],
    [3, [2, 3, 0, 1]],
    [4, [3, 2, 1, 0]],
    [5, [0, 3, 2, 1]],
    [6, [3, 0, 1, 2]],
    [7, [2, 1, 0, 3]],
    [8, [1, 2, 3, 0]],
  ])('turns a JPEG with orientation %i upright', async (orientation, order) => {
    const { picture } = await decodePicture(withOrientation(asJpeg(fourCorners), orientation))
    const { width, height, pixels } = picture
    expect([width, height]).toEqual(orientation < 5 ? [48, 32] : [32, 48])
    const seen = [0, width - 1, width * height - 1, width * (height - 1)].map((at) => pixels[at] ?? 0)
    expect(seen.map((pixel) => corners.findIndex((colour) => isNear(pixel, colour)))).toEqual(order)
  })

  test('keeps every pixel of a PNG, its transparency too', async () => {
    const drawn = { ...drawPicture(5, 3, (x, y) => rgb(x * 50, y * 100, 7, 255 - x * 60)), hasAlpha: true }
    expect((await decodePicture(await asPng(drawn))).picture).toEqual(drawn)
  })

  test('reads a WebP', async () => {
    const file = Buffer.from('UklGRiAAAABXRUJQVlA4TBQAAAAvAgAAAA9wLdhBfs///AcPMqL/AQ==', 'base64')
    const { picture } = await decodePicture(Uint8Array.from(file).buffer)
    expect([...picture.pixels]).toEqual([rgb(200, 10, 60), rgb(0, 90, 255), rgb(0, 90, 255)])
  })

  test('reads the interlaced rows of a GIF', async () => {
    const file = Buffer.from('R0lGODlhBQAEAPEAAP8AAKoAVVUAqgAA/yH5BAAAAAAALAAAAAAFAAQAQAIHhD2Zwhz/CgA7', 'base64')
    const rows = [RED, rgb(85, 0, 170), BLUE, rgb(170, 0, 85)]
    const { picture } = await decodePicture(Uint8Array.from(file).buffer)
    expect(picture).toEqual({ ...drawPicture(5, 4, (_, y) => rows[y] ?? 0), hasPalette: true })
  })

  test.each([
    ['nothing', async () => new ArrayBuffer(0)],
    ['a text', async () => new TextEncoder().encode('no picture at all').buffer],
    ['a JPEG that ends after its start', async () => asJpeg(fourCorners).slice(0, 30)],
    ['a GIF without a frame', async () => new TextEncoder().encode('GIF89a123456789').buffer],
    ['half a PNG', async () => (await asPng(fourCorners)).slice(0, 60)],
  ])('refuses %s, and decodes the next file', async (_, file) => {
    await expect(decodePicture(await file())).rejects.toThrow(ImageDecodeException)
    expect((await decodePicture(asJpeg(drawPicture(8, 8, () => BLACK)))).picture.width).toBe(8)
    expect((await decodePicture(await asPng(fourCorners))).picture.width).toBe(48)
  })
})
