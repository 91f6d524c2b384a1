import { expect, test } from 'vitest'
import { colorSignature, cropSystemBars, dctHash16, dctHash8, differenceHash, hashPicture } from './hashes.ts'
import { onWhite } from './picture.ts'
import { shrinkTo } from './scale.ts'
import { BLACK, drawPicture, pattern, patternHashes, rgb, WHITE } from './testPictures.ts'

test('the same pixels always give the same hashes', () => {
  const shrunk = shrinkTo(pattern, 1080)
  expect([shrunk.width, shrunk.height]).toEqual([486, 1080])
  expect(hashPicture(shrunk)).toEqual(patternHashes)
})

test('a picture without detail, seen on white', () => {
  expect(hashPicture(onWhite(drawPicture(90, 160, () => 0)))).toMatchObject(
    { dhash: '0'.repeat(16), dhash2: '0'.repeat(64), csig: 'f'.repeat(384) })
})

test('pixels of a palette are taken as they are', () => {
  const stripes = drawPicture(64, 64, (x) => (x % 2 === 0 ? WHITE : BLACK))
  expect(colorSignature(stripes)).toBe('80'.repeat(192))
  expect(colorSignature({ ...stripes, hasPalette: true })).toBe('ff'.repeat(192))
})

test('a picture may be smaller than its grid', () => {
  const tiny = drawPicture(3, 2, (x) => rgb(x * 100, 0, 0))
  expect([dctHash8(tiny), dctHash16(tiny), differenceHash(tiny, 8)].map((hash) => hash.length)).toEqual([16, 64, 16])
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
