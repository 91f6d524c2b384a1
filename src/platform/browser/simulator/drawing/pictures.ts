/*
 * Paints the pieces that several screens share: status bar, gesture bar, app icons and landscapes,
 * placed for a screen 360 wide. Icons and landscapes clip the canvas to a rounded box and restore
 * it at the end, so later drawing isn't cut. Their variety comes from a Chance: an icon makes its
 * own from the package name, a landscape draws on the caller's and so moves it on.
 */
import { listingOf } from '../listing.ts'
import { labelOf } from '../state.ts'
import { chanceOf, type Chance, type Pen } from './pen.ts'

/** Clock, reception and battery, as on top of every screen. */
export function drawStatusBar(pen: Pen, time: Date, color: string): void {
  const clock = `${String(time.getHours()).padStart(2, '0')}:${String(time.getMinutes()).padStart(2, '0')}`
  pen.text(clock, 24, 23, { size: 13, weight: 500, color })
  // All four bars end at 24 and grow upwards: step 0 starts at 21 with height 3, step 3 at 12 with
  // height 12.
  for (const step of [0, 1, 2, 3]) pen.box(294 + step * 4, 21 - step * 3, 3, 3 + step * 3, color, 1)
  pen.box(318, 12, 20, 11, color, 3)
  pen.box(338.5, 15, 2, 5, color, 1)
}

export const drawGestureBar = (pen: Pen, color: string): void => pen.box(126, 788, 108, 4, color, 2)

/** The icon of its store page, if that is known; else two colours, a shape and its first letter. */
export function drawIcon(pen: Pen, packageName: string, label: string, x: number, y: number, size: number): void {
  const { icon } = listingOf(packageName)
  const chance = chanceOf(`icon ${packageName}`)
  const hue = chance.between(0, 359)
  const { context } = pen
  context.save()
  context.beginPath()
  context.roundRect(x, y, size, size, size * 0.22)
  context.clip()
  if (icon) {
    context.drawImage(icon, x, y, size, size)
    // The early way out must restore too, or the clip would stay on the canvas.
    return context.restore()
  }
  pen.box(x, y, size, size, pen.fade(x, y, size, `hsl(${hue} 72% 52%)`, `hsl(${(hue + 40) % 360} 78% 34%)`))
  const shade = `hsl(${(hue + 180) % 360} 80% 72% / 55%)`
  if (chance.between(0, 1) === 0) pen.dot(x + size * 0.82, y + size * 0.2, size * 0.38, shade)
  else pen.shape([[x, y + size], [x + size, y + size * 0.45], [x + size, y + size]], shade)
  // An empty label falls back to the one kept for the package.
  const letter = (label || labelOf(packageName)).charAt(0).toUpperCase()
  pen.text(letter, x + size / 2, y + size * 0.69, { size: size * 0.54, weight: 700, color: '#fff', align: 'center' })
  context.restore()
}

/** Sky, a sun or moon and three ranges of hills. */
export function drawLandscape(pen: Pen, chance: Chance, x: number, y: number, width: number, height: number, radius = 0): void {
  const hue = chance.between(0, 359)
  const { context } = pen
  context.save()
  context.beginPath()
  context.roundRect(x, y, width, height, radius)
  context.clip()
  pen.box(x, y, width, height, pen.fade(x, y, height, `hsl(${hue} 70% 72%)`, `hsl(${(hue + 50) % 360} 80% 86%)`))
  const sun = height * chance.between(8, 18) / 100
  pen.dot(x + width * chance.between(15, 85) / 100, y + height * chance.between(15, 45) / 100, sun, '#fffbe6')
  for (const range of [0, 1, 2]) {
    // Later ranges start lower and cover earlier ones: for a height of 200 their bases lie 100,
    // 130 and 160 below the top.
    const base = y + height * (0.5 + range * 0.15)
    // Seven points make six steps, so the ridge reaches both edges exactly.
    const ridge = Array.from({ length: 7 }, (_, step) =>
      [x + width * step / 6, base - height * chance.between(0, 22) / 100] as const)
    const shade = `hsl(${(hue + 130) % 360} ${30 + range * 8}% ${56 - range * 15}%)`
    pen.shape([[x, y + height], ...ridge, [x + width, y + height]], shade)
  }
  context.restore()
}
