import { IconCropException, ImageDecodeException } from '../../core/appErrors.ts'
import { drawPixels, encode, readPixels } from './canvas.ts'
import { locateIconRect } from './locateIcon.ts'
import { cutOut, type Picture } from './picture.ts'
import { areaAverage } from './scale.ts'
import { ICON_SIDE } from './squareIcon.ts'

/** How much of the found square is kept: its rounded corners and outline stay outside. */
const INNER_PART = 0.74
const CORNER_RADIUS = 51.2

/** The icon that a portrait screenshot of a store page shows, as a PNG of 512 x 512 pixels with round corners. */
export async function cutStoreIcon(file: ArrayBuffer): Promise<Uint8Array<ArrayBuffer>> {
  const screenshot = await readPixels(file).catch((error: unknown) => {
    throw error instanceof ImageDecodeException ? new IconCropException('unreadable') : error
  })
  return encode(drawPixels(cutIcon(screenshot)), { type: 'image/png' })
}

export const cutIcon = (screenshot: Picture): Picture =>
  roundIconCorners(areaAverage(findIcon(screenshot), ICON_SIDE, ICON_SIDE), CORNER_RADIUS)

function findIcon(screenshot: Picture): Picture {
  const { width, height } = screenshot
  if (width >= height) throw new IconCropException('notPortrait')
  const rect = locateIconRect(screenshot)
  if (rect === undefined) throw new IconCropException('notFound')
  const side = Math.round(INNER_PART * Math.min(rect.right - rect.left + 1, rect.bottom - rect.top + 1))
  const start = (from: number, to: number, length: number) =>
    Math.min(Math.max(Math.round((from + to) / 2 - side / 2), 0), length - side)
  const icon = cutOut(screenshot, start(rect.left, rect.right, width), start(rect.top, rect.bottom, height), side, side)
  if (isSingleColourIcon(icon)) throw new IconCropException('monochrome')
  return icon
}

/** At most two colours: a placeholder and its outline, as the store shows before the icon is there. */
function isSingleColourIcon(icon: Picture): boolean {
  const { width, height, pixels } = icon
  const step = Math.max(1, Math.floor(width / 32))
  const colours = new Set<number>()
  for (let y = 0; y < height; y += step) {
    for (let x = 0; x < width; x += step) {
      colours.add((pixels[y * width + x] ?? 0) & 0xf0f0f0)
      if (colours.size > 2) return false
    }
  }
  return true
}

/** Sets the alpha of the four corners, in place. */
export function roundIconCorners(icon: Picture, radius: number): Picture {
  const { width, height, pixels } = icon
  const centre = (at: number, length: number) =>
    at < radius ? radius : at >= length - radius ? length - radius - 1 : undefined
  for (let y = 0; y < height; y++) {
    const centreY = centre(y, height)
    if (centreY === undefined) continue
    for (let x = 0; x < width; x++) {
      const centreX = centre(x, width)
      if (centreX === undefined) continue
      const distance = Math.sqrt((x - centreX) ** 2 + (y - centreY) ** 2)
      if (distance <= radius - 1) continue
      const alpha = distance > radius ? 0 : Math.min(255, Math.round((radius - distance) * 255))
      const at = y * width + x
      pixels[at] = ((pixels[at] ?? 0) & 0xffffff) | (alpha << 24)
    }
  }
  return icon
}
