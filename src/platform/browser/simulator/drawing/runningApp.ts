/*
 * Draws the launched app and returns the areas that can be tapped. The tab and turn in `appPage`,
 * together with the package, its version and the day, seed one Chance, which is handed to the
 * drawer of the current tab. Each draw from it moves it on, so adding, dropping or reordering a
 * draw changes what follows on that page. A press only sets `appPage`; the new page shows once
 * drawRunningApp is called again.
 */
import { observable } from '../../../../core/observable.ts'
import type { InstalledPackage } from '../state.ts'
import { chanceOf, type Chance, type Hotspot, type Pen } from './pen.ts'
import { drawGestureBar, drawLandscape, drawStatusBar } from './pictures.ts'

/** Where the user is in the launched app. Every tap leads to other contents, so screenshots differ. */
export const appPage = observable({ tab: 0, turn: 0 })

/**
 * The position is the tab's number: the list of drawers in drawRunningApp must keep the same
 * order.
 */
const tabs = ['Home', 'Browse', 'Progress', 'Profile'] as const
const titles = [
  'Morning walk', 'Night market', 'Rice terraces', 'Old town', 'River crossing', 'Weekend plan', 'Lemon tart',
  'Quiet corners', 'First steps', 'Long way home', 'Blue lantern', 'Garden notes', 'Rainy season', 'Tea house',
] as const
const subtitles = [
  '12 minutes · easy', 'Added today', 'Shared by Linh', '3 of 8 done', 'New this week', 'Saved for later',
  'Updated an hour ago', '48 people like this', 'Due tomorrow', 'Near you',
] as const

interface Colors {
  accent: string
  soft: string
  page: string
  card: string
  text: string
  faint: string
}

/**
 * Takes a Chance of its own, seeded by the package alone, so an app keeps its colours across tabs,
 * turns, days and versions.
 */
function colorsOf(packageName: string): Colors {
  const chance = chanceOf(`colours ${packageName}`)
  const hue = chance.between(0, 359)
  // Only a 0 gives the dark set; 1 and 2 both give the light one.
  return chance.between(0, 2) === 0
    ? { accent: `hsl(${hue} 80% 68%)`, soft: `hsl(${hue} 30% 28%)`, page: '#121316', card: '#1f2126', text: '#f1f1f4', faint: '#a2a5ad' }
    : { accent: `hsl(${hue} 68% 42%)`, soft: `hsl(${hue} 70% 91%)`, page: '#f7f7f9', card: '#ffffff', text: '#1b1c1e', faint: '#6a6d75' }
}

export function drawRunningApp(pen: Pen, app: InstalledPackage, time: Date): Hotspot[] {
  const { tab, turn } = appPage.get()
  const colors = colorsOf(app.packageName)
  // Only the day of the time goes into the seed, so the clock can move on a minute while the
  // contents stay.
  const chance = chanceOf([app.packageName, app.versionCode, time.toDateString(), tab, turn].join(' '))

  pen.box(0, 0, 360, 800, colors.page)
  drawStatusBar(pen, time, colors.text)
  pen.text(tab === 0 ? app.label : (tabs[tab] ?? ''), 20, 74, { size: 24, weight: 700, color: colors.text, maxWidth: 270 })
  pen.dot(328, 66, 14, colors.soft)
  ;[drawHome, drawBrowse, drawProgress, drawProfile][tab]?.(pen, chance, colors)

  // Painted after the page, because the pages' lists may run below 716 and this bar has to cover
  // their ends.
  pen.box(0, 716, 360, 84, colors.card)
  drawGestureBar(pen, colors.faint)
  tabs.forEach((name, index) => {
    const active = index === tab
    if (active) pen.box(17 + index * 90, 726, 56, 28, colors.soft, 14)
    pen.box(38 + index * 90, 733, 14, 14, active ? colors.accent : colors.faint, index === 1 ? 7 : 3)
    pen.text(name, 45 + index * 90, 771, { size: 11, weight: active ? 700 : 500, color: colors.text, align: 'center' })
  })

  // Reaches from 96 to 716, where the areas of the tabs begin, so the two don't overlap.
  const opens = { label: 'Open what is shown', x: 0, y: 96, width: 360, height: 620 }
  // Opening raises the turn and keeps the tab; a tab keeps the turn. Going from Home to Browse and
  // back without opening anything therefore leads to the same seed, and the same Home page.
  return [
    { ...opens, press: () => appPage.set({ tab, turn: turn + 1 }) },
    ...tabs.map((label, index) => (
      { label, x: index * 90, y: 716, width: 90, height: 66, press: () => appPage.set({ tab: index, turn }) })),
  ]
}

function drawHome(pen: Pen, chance: Chance, colors: Colors): void {
  // Everything below the large picture moves down with its height. With 200 the title stands at
  // 326 and the cards start at 364 and 552; the next row would be at 740, which is past the limit.
  const tall = chance.between(190, 300)
  drawLandscape(pen, chance, 16, 98, 328, tall, 20)
  pen.text(chance.pick(titles), 16, 126 + tall, { size: 19, weight: 700, color: colors.text })
  pen.text(chance.pick(subtitles), 16, 146 + tall, { size: 13, color: colors.faint })
  for (let top = 164 + tall; top < 700; top += 188) {
    // Two cards of 158 with a gap of 12 leave 16 free on both sides: the right one ends at 344.
    for (const left of [16, 186]) {
      pen.box(left, top, 158, 174, colors.card, 16)
      drawLandscape(pen, chance, left, top, 158, 112, 16)
      pen.text(chance.pick(titles), left + 12, top + 135, { size: 14, weight: 600, color: colors.text, maxWidth: 134 })
      pen.text(chance.pick(subtitles), left + 12, top + 154, { size: 11, color: colors.faint, maxWidth: 134 })
    }
  }
}

/** Pictures of many heights keep two visits of one page from looking alike. */
function drawBanner(pen: Pen, chance: Chance, top: number): number {
  // The returned value is where the next content may start, 16 below the picture: a top of 98 and
  // a height of 150 give 264.
  const height = chance.pick([90, 150, 210, 270, 330])
  drawLandscape(pen, chance, 16, top, 328, height, 20)
  return top + height + 16
}

function drawBrowse(pen: Pen, chance: Chance, colors: Colors): void {
  pen.box(16, 98, 328, 44, colors.soft, 22)
  pen.text('Search', 40, 125, { color: colors.faint })
  // One row height for the whole list also chooses its look: 64 has round dots, 76 and 92 have
  // square pictures of 62 and 78. The texts start 14 to the right of either: at 76, 92 or 108.
  const height = chance.pick([64, 76, 92])
  for (let top = drawBanner(pen, chance, 158); top < 712; top += height) {
    // Drawn for every row, though only the dots use it; moving it into that branch would change
    // the picture rows.
    const hue = chance.between(0, 359)
    if (height === 64) pen.dot(42, top + 24, 20, `hsl(${hue} 60% 58%)`)
    else drawLandscape(pen, chance, 16, top, height - 14, height - 14, 12)
    const left = height === 64 ? 76 : height + 16
    pen.text(chance.pick(titles), left, top + 22, { size: 15, weight: 600, color: colors.text, maxWidth: 190 })
    pen.text(chance.pick(subtitles), left, top + 41, { size: 12, color: colors.faint, maxWidth: 190 })
    pen.text(String(chance.between(2, 98)), 340, top + 30, { size: 13, weight: 600, color: colors.accent, align: 'right' })
  }
}

function drawProgress(pen: Pen, chance: Chance, colors: Colors): void {
  // The banner stands either above the card or below it, never in both places. Above, it pushes
  // the card down: a height of 210 puts the card at 324.
  const isPictureFirst = chance.between(0, 1) === 0
  const top = isPictureFirst ? drawBanner(pen, chance, 98) : 98
  pen.box(16, top, 328, 330, colors.card, 20)
  pen.text(String(chance.between(120, 9800)), 36, top + 54, { size: 40, weight: 700, color: colors.text })
  pen.text(chance.pick(['points this week', 'steps today', 'minutes this month']), 36, top + 76, { color: colors.faint })
  if (chance.between(0, 1) === 0) {
    const today = chance.between(0, 6)
    for (let day = 0; day < 7; day += 1) {
      // Bars stand on a common ground at 306 below the card's top, so a height of 100 starts at
      // 206.
      const high = chance.between(20, 190)
      pen.box(36 + day * 42, top + 306 - high, 26, high, day === today ? colors.accent : colors.soft, 6)
    }
  } else {
    // Nine points 36 apart run from 36 to 324, the same edges at which the filled shape below them
    // is closed.
    const points = Array.from({ length: 9 }, (_, step) => [36 + step * 36, top + chance.between(112, 302)] as const)
    pen.shape([[36, top + 310], ...points, [324, top + 310]], colors.soft)
    pen.line(points, colors.accent, 4)
  }
  // The card's 330 and a gap of 16 make 346. After a tall banner there may be no tiles at all:
  // with 270 the card starts at 384 and the first tile would be at 730.
  for (let tile = isPictureFirst ? top + 346 : drawBanner(pen, chance, top + 346); tile < 700; tile += 136) {
    for (const left of [16, 186]) {
      pen.box(left, tile, 158, 122, chance.between(0, 1) === 0 ? colors.soft : colors.card, 18)
      pen.text(`${chance.between(1, 99)}%`, left + 16, tile + 52, { size: 28, weight: 700, color: colors.accent })
      pen.text(chance.pick(titles), left + 16, tile + 78, { size: 13, color: colors.text, maxWidth: 126 })
    }
  }
}

function drawProfile(pen: Pen, chance: Chance, colors: Colors): void {
  // Both the lower edge of the cover picture and the middle of the portrait, so the portrait lies
  // half over the cover.
  const top = chance.pick([180, 240, 300, 360])
  drawLandscape(pen, chance, 0, 96, 360, top - 96)
  const x = chance.pick([72, 180, 288])
  // A larger dot in the page's colour leaves a ring of 5 around the portrait.
  pen.dot(x, top, 42, colors.page)
  pen.dot(x, top, 37, `hsl(${chance.between(0, 359)} 60% 58%)`)
  const name = chance.pick(['Linh', 'Minh', 'Anna', 'Bao', 'Sara', 'Tuan'])
  pen.text(name, x, top + 68, { size: 20, weight: 700, color: colors.text, align: 'center' })
  for (let row = top + 90; row < 700; row += 62) {
    const isOn = chance.between(0, 1) === 1
    pen.box(16, row, 328, 52, colors.card, 14)
    pen.text(chance.pick(titles), 34, row + 31, { size: 15, color: colors.text, maxWidth: 220 })
    pen.box(284, row + 15, 42, 22, isOn ? colors.accent : colors.soft, 11)
    // The knob sits 11, half the track's height, from either end: 284 + 11 is 295, 326 - 11 is
    // 315.
    pen.dot(isOn ? 315 : 295, row + 26, 8, isOn ? colors.card : colors.faint)
  }
}
