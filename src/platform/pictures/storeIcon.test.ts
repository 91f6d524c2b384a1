import { describe, expect, test } from 'vitest'
import { IconCropException } from '../../core/appErrors.ts'
import { locateIconRect } from './locateIcon.ts'
import type { Picture } from './picture.ts'
import { cutIcon, roundIconCorners } from './storeIcon.ts'
import { BLACK, drawPicture, rgb, WHITE } from './testPictures.ts'

interface Page {
  scale?: number
  ground?: number
  /** In units of a screen 360 wide. */
  icon?: { left: number; top: number; width: number; height: number }
  iconColour?: (x: number, y: number) => number
}

const ICON = { left: 24, top: 96, width: 64, height: 64 }
const colourful = (x: number, y: number) => rgb(200, (x * 3) & 255, (y * 2) & 255)

/** The store's page of an app: a back arrow, the icon, the name beside it, pictures below. */
function storePage({ scale = 1, ground = WHITE, icon = ICON, iconColour = colourful }: Page = {}): Picture {
  const ink = ground === WHITE ? BLACK : WHITE
  const lies = (x: number, y: number, left: number, top: number, width: number, height: number) =>
    x >= left && x < left + width && y >= top && y < top + height
  return drawPicture(360 * scale, 640 * scale, (column, row) => {
    const x = column / scale
    const y = row / scale
    if (lies(x, y, 16, 40, 16, 12) || lies(x, y, 120, 100, 180, 18)) return ink
    if (lies(x, y, icon.left, icon.top, icon.width, icon.height)) return iconColour(column, row)
    return lies(x, y, 16, 260, 150, 260) ? colourful(column, row) : ground
  })
}

function outcomeOf(screenshot: Picture): unknown {
  try {
    cutIcon(screenshot)
    return 'cut'
  } catch (error) {
    return error instanceof IconCropException ? error.reason : error
  }
}

describe('the icon of a store page', () => {
  test.each([
    ['on a light page', {}],
    ['on a dark page', { ground: rgb(18, 18, 20) }],
    ['on a large screen', { scale: 3 }],
  ])('is found %s', (_, page: Page) => {
    const scale = page.scale ?? 1
    expect(locateIconRect(storePage(page))).toEqual({
      left: 24 * scale, top: 96 * scale, right: 88 * scale - 1, bottom: 160 * scale - 1,
    })
  })

  test('is cut inside its edges, as 512 pixels with round corners', () => {
    // Green in its inner three quarters, red outside them.
    const inner = (at: number, from: number) => at >= from + 8 && at < from + 56
    const iconColour = (x: number, y: number) =>
      inner(x, 24) && inner(y, 96) ? rgb((x % 3) * 16, 180, (y % 3) * 16) : rgb(255, 0, 0)
    const icon = cutIcon(storePage({ iconColour }))
    expect([icon.width, icon.height]).toEqual([512, 512])
    expect(icon.pixels.every((pixel) => ((pixel >>> 8) & 255) === 180)).toBe(true)
    expect([0, 511, 512 * 511, 512 * 512 - 1].map((at) => icon.pixels[at]! >>> 24)).toEqual([0, 0, 0, 0])
  })

  test.each<[string, Picture, string]>([
    ['a landscape picture', drawPicture(640, 360, () => WHITE), 'notPortrait'],
    ['a square picture', drawPicture(360, 360, () => WHITE), 'notPortrait'],
    ['an empty white page', drawPicture(360, 640, () => WHITE), 'notFound'],
    ['an empty black page', drawPicture(360, 640, () => BLACK), 'notFound'],
    ['an icon too narrow for its height', storePage({ icon: { ...ICON, height: 76 } }), 'notFound'],
    ['an icon of 47 pixels', storePage({ icon: { ...ICON, width: 47, height: 47 } }), 'notFound'],
    ['an icon of 48 pixels', storePage({ icon: { ...ICON, width: 48, height: 48 } }), 'cut'],
    ['an icon that has not loaded', storePage({ iconColour: () => rgb(220, 220, 224) }), 'monochrome'],
  ])('%s', (_, screenshot, outcome) => {
    expect(outcomeOf(screenshot)).toBe(outcome)
  })

  test('is bridged over small gaps, and a band that is too high is skipped whole', () => {
    const rows = (height: number, isGap: (y: number) => boolean) => {
      const page = storePage({ icon: { ...ICON, height } })
      return { ...page, pixels: page.pixels.map((pixel, at) => (isGap(Math.floor(at / 360)) ? WHITE : pixel)) }
    }
    expect(locateIconRect(rows(64, (y) => y >= 120 && y < 123))).toMatchObject({ top: 96, bottom: 159 })
    expect(locateIconRect(rows(64, (y) => y >= 120 && y < 124))).toBeUndefined()
    // 101 rows: none of them is looked at again, so that its lower part isn't taken for the icon.
    expect(locateIconRect(rows(101, () => false))).toBeUndefined()
  })
})

test('round corners mirror one another', () => {
  const { pixels } = roundIconCorners(drawPicture(512, 512, () => WHITE), 51.2)
  const alpha = (x: number, y: number) => pixels[y * 512 + x]! >>> 24
  const places = [[14, 14], [15, 15], [16, 16], [1, 51], [0, 51], [0, 52]] as const
  expect(places.map(([x, y]) => alpha(x, y))).toEqual([0, 1, 255, 255, 0, 255])
  for (let at = 0; at < 52; at++) {
    expect([alpha(511 - at, 15), alpha(at, 496), alpha(511 - at, 496)]).toEqual(Array(3).fill(alpha(at, 15)))
  }
})
