import { describe, expect, test } from 'vitest'
import { decodePicture } from './codecs.ts'
import { fingerprintScreenshot } from './fingerprint.ts'
import { colorSignature, cropSystemBars, dctHash16, dctHash8, differenceHash } from './hashes.ts'
import { asJpeg, asPng, BLACK, drawPicture, rgb, WHITE } from './testPictures.ts'

const pattern = drawPicture(540, 1200, (x, y) =>
  rgb((x * 3 + y) & 255, (Math.floor((x * x) / 40) + y * 2) & 255, Math.floor((x * y) / 97) & 255))

/** A screen of an application: a bar, a list of rows, each with a picture and some text. */
const screen = drawPicture(540, 1200, (x, y) => {
  const row = Math.floor(y / 90)
  if (y < 90) return rgb(40, 60, 140)
  if (x > 20 && x < 80 && y % 90 > 15) return rgb((row * 120) & 255, (row * 90) & 255, 210)
  return y % 90 > 30 && y % 90 < 50 && x > 100 && x < 200 + ((row * 111) % 300) ? rgb(30, 30, 30) : WHITE
})

const distance = (a: string, b: string) =>
  [...a].reduce((sum, digit, at) => {
    const difference = parseInt(digit, 16) ^ parseInt(b[at] ?? '0', 16)
    return sum + [8, 4, 2, 1].filter((bit) => difference & bit).length
  }, 0)

describe('fingerprints', () => {
  test('are the ones that the server knows of this picture', async () => {
    // Computed from the pixels by another program.
    expect(await fingerprintScreenshot(await asPng(pattern))).toMatchObject({
      width: 486,
      height: 1080,
      phash: '8005173f1f7f7f7f',
      dhash: '1b66d9b66d9b64d9',
      phash2: '800000b85ff203f9dff08ff8dfd0aff85d520007fead0416ffac0c16ffe00c76',
      dhash2: 'da5ab696a5a52969da523696ad254b4992d294b4ad2d4b4b92d2d4a4292d5b4a',
      csig: '8a8128887f7c7c7f89737f897e7f838b8080867f78797f7d788155757f86827f818c8080827f8176807f778081857f7d' +
        '8682748b7e787f7f7c74807f7b8080897f7f89807f7d7f807b8269737e867f807e8b8080867f7e797f80747f81817f7e' +
        '8282718c7f7e82808376807e767f80857f808b807f807f807f8277747f7c7b8080897f80897f7f7c7f80737f807e807f' +
        '7e81738b7f85867f7e79807e737f81827f7f8c7f7f838080828178767f7e7780808580808c7f7f7f7f7f747f807a807f',
    })
  })

  test('stay near when a picture is saved again, and are far from those of another one', async () => {
    const first = await fingerprintScreenshot(await asPng(screen))
    const again = await fingerprintScreenshot(asJpeg(screen, 70))
    const other = await fingerprintScreenshot(await asPng(pattern))
    for (const hash of ['phash', 'dhash', 'phash2', 'dhash2'] as const) {
      const bits = first[hash].length * 4
      expect(distance(first[hash], again[hash]) / bits).toBeLessThan(0.1)
      expect(distance(first[hash], other[hash]) / bits).toBeGreaterThan(0.25)
    }
  })

  test('of a picture without detail', async () => {
    const transparent = { ...drawPicture(90, 160, () => 0), hasAlpha: true }
    const white = await fingerprintScreenshot(await asPng(transparent))
    expect(white).toMatchObject({ dhash: '0'.repeat(16), dhash2: '0'.repeat(64), csig: 'f'.repeat(384), width: 90 })
    expect((await decodePicture(white.jpeg.buffer)).picture.pixels[0]).toBe(WHITE)
  })

  test('take pixels of a palette as they are', () => {
    const stripes = drawPicture(64, 64, (x) => (x % 2 === 0 ? WHITE : BLACK))
    expect(colorSignature(stripes)).toBe('80'.repeat(192))
    expect(colorSignature({ ...stripes, hasPalette: true })).toBe('ff'.repeat(192))
  })

  test('work on a picture smaller than their grids', () => {
    const tiny = drawPicture(3, 2, (x) => rgb(x * 100, 0, 0))
    expect([dctHash8(tiny), dctHash16(tiny), differenceHash(tiny, 8)].map((hash) => hash.length)).toEqual([16, 64, 16])
  })
})

test.each([
  { size: [486, 1080], kept: [49, 972] },
  { size: [1080, 486], kept: [0, 486] },
  { size: [1000, 1000], kept: [0, 1000] },
  { size: [2, 3], kept: [0, 3] },
])('system bars of $size: $kept remain', ({ size: [width = 0, height = 0], kept: [top, rest] }) => {
  const content = cropSystemBars(drawPicture(width, height, (_, y) => y))
  expect([content.pixels[0], content.height]).toEqual([top, rest])
})
