/*
 * Draws the phone's own screens: store page, app details, home screen and camera. Each paints over
 * the whole screen, then its contents, and returns hotspots that tie an area to a callback of the
 * caller. Nothing here installs, opens or takes anything itself. Painting and hotspots share no
 * layout apart from the code here, so whoever moves a button must keep its area in step.
 */
import type { InstalledPackage } from '../state.ts'
import type { Listing } from '../listing.ts'
import { chanceOf, type Hotspot, type Pen } from './pen.ts'
import { drawGestureBar, drawIcon, drawLandscape, drawStatusBar } from './pictures.ts'

const ink = '#1f2023'
const faint = '#5f6368'
const green = '#0b7a4b'

/**
 * The drawers only attach these to hotspots; they are called on a press, not while drawing.
 */
export interface StoreActions {
  install(): void
  uninstall(): void
  open(): void
  shareLink(): void
  shareScreenshot(): void
}

/** The store's page of a package. The icon lies where store apps show it, so it can be cut out of a screenshot. */
export function drawStorePage(
  pen: Pen, listing: Listing, installed: InstalledPackage | undefined, time: Date, actions: StoreActions,
): Hotspot[] {
  const hotspots: Hotspot[] = []
  // Paints a row of buttons and records their hotspots from the same numbers, so the two can't
  // drift apart.
  const buttons = (y: number, ...row: [label: string, filled: boolean, press: () => void][]) => {
    // The row fills 312 with gaps of 12: two buttons are 150 wide at 24 and 186, three are 96 wide
    // at 24, 132 and 240.
    const width = (312 - 12 * (row.length - 1)) / row.length
    row.forEach(([label, filled, press], index) => {
      const x = 24 + index * (width + 12)
      pen.box(x, y, width, 40, filled ? green : '#e4f2eb', 20)
      pen.text(label, x + width / 2, y + 25, { weight: 600, color: filled ? '#fff' : green, align: 'center' })
      hotspots.push({ label, x, y, width, height: 40, press })
    })
  }

  pen.box(0, 0, 360, 800, '#ffffff')
  drawStatusBar(pen, time, ink)
  pen.line([[32, 52], [22, 60], [32, 68]], ink)
  pen.text('App store', 180, 66, { size: 15, weight: 500, color: faint, align: 'center' })

  // The loaded icon is drawn whole, with its corners; drawIcon would round them off.
  if (listing.icon) pen.context.drawImage(listing.icon, 24, 96, 72, 72)
  else drawIcon(pen, listing.packageName, listing.label, 24, 96, 72)
  pen.text(listing.label, 116, 120, { size: 21, weight: 600, color: ink, maxWidth: 224 })
  pen.text(listing.packageName, 116, 142, { size: 12, color: green, maxWidth: 224 })
  pen.text(listing.release ? `Version ${listing.release.versionName}` : 'In closed testing', 116, 161, { size: 12, color: faint })

  // A store page that names no version may always have a newer one.
  const hasUpdate = !listing.release || (installed?.versionCode ?? 0) < listing.release.versionCode
  // Update runs the same action as Install. With release 5, an installed version 4 gets three
  // buttons and version 5 gets two.
  if (!installed) buttons(192, ['Install', true, actions.install])
  else if (hasUpdate) buttons(192, ['Uninstall', false, actions.uninstall], ['Update', false, actions.install], ['Open', true, actions.open])
  else buttons(192, ['Uninstall', false, actions.uninstall], ['Open', true, actions.open])

  // One Chance runs through all three pictures, so each continues where the last stopped instead
  // of repeating it. The third ends at 368 and is cut by the screen's edge.
  const chance = chanceOf(`store ${listing.packageName}`)
  for (const left of [24, 142, 260]) drawLandscape(pen, chance, left, 256, 108, 200, 12)
  pen.text('About this app', 24, 496, { size: 17, weight: 600, color: ink })
  pen.text(listing.description, 24, 522, { color: faint, maxWidth: 312 })
  pen.box(24, 548, 312, 1, '#e3e4e8')
  pen.text('Share with Quorvel', 24, 582, { size: 17, weight: 600, color: ink })
  // Adds to the same list of hotspots as the buttons above.
  buttons(598, ['Share link', false, actions.shareLink], ['Share screenshot', false, actions.shareScreenshot])
  drawGestureBar(pen, ink)
  return hotspots
}

/** The package's page in the system's settings. */
export function drawAppDetails(
  pen: Pen, app: InstalledPackage, time: Date, actions: Pick<StoreActions, 'open' | 'uninstall'>,
): Hotspot[] {
  pen.box(0, 0, 360, 800, '#f2f3f7')
  drawStatusBar(pen, time, ink)
  pen.text('App info', 24, 76, { size: 26, weight: 500, color: ink })
  pen.box(16, 104, 328, 190, '#fff', 24)
  drawIcon(pen, app.packageName, app.label, 150, 122, 60)
  pen.text(app.label, 180, 208, { size: 18, weight: 600, color: ink, align: 'center', maxWidth: 300 })
  pen.text('Open', 98, 262, { weight: 600, color: '#2f5bd0', align: 'center' })
  pen.text('Uninstall', 262, 262, { weight: 600, color: '#c2322b', align: 'center' })
  const rows = [['Version', `${app.versionName} (${app.versionCode})`], ['Package', app.packageName], ['Notifications', 'On']] as const
  // Cards of 66 with a gap of 8 start at 310, 384 and 458.
  rows.forEach(([name, value], index) => {
    pen.box(16, 310 + index * 74, 328, 66, '#fff', 18)
    pen.text(name, 36, 338 + index * 74, { size: 15, color: ink })
    pen.text(value, 36, 360 + index * 74, { size: 13, color: faint, maxWidth: 290 })
  })
  drawGestureBar(pen, ink)
  // The two areas split the card in half at 180, and each word is centred in its half, at 98 and
  // 262.
  return [
    { label: 'Open', x: 16, y: 236, width: 164, height: 48, press: actions.open },
    { label: 'Uninstall', x: 180, y: 236, width: 164, height: 48, press: actions.uninstall },
  ]
}

export function drawHomeScreen(
  pen: Pen, apps: readonly InstalledPackage[], time: Date, open: (packageName: string | undefined) => void,
): Hotspot[] {
  // The seed is fixed, so the wallpaper depends on neither the time nor the apps.
  drawLandscape(pen, chanceOf('wallpaper 4'), 0, 0, 360, 800)
  drawStatusBar(pen, time, ink)
  pen.text(time.toLocaleTimeString([], { hour: '2-digit', minute: '2-digit' }), 180, 130, { size: 56, weight: 300, align: 'center' })
  pen.text(time.toLocaleDateString([], { weekday: 'long', day: 'numeric', month: 'long' }), 180, 158, { size: 15, align: 'center' })
  drawGestureBar(pen, '#fff')
  // The first entry opens with undefined, the others with their package name. With it, 19 apps
  // make 20 icons, which is five rows of four; further apps are left out.
  const icons = [{ packageName: 'com.pelnora.quorvel12', label: 'Quorvel', press: () => open(undefined) }, ...apps.slice(0, 19).map(
    ({ packageName, label }) => ({ packageName, label, press: () => open(packageName) }))]
  return icons.map(({ packageName, label, press }, index) => {
    // Index 5 is the second icon of the second row: x is 101 and y is 320. The icon and its label
    // are both centred on x + 37.5, the middle of the tappable 75.
    const x = 18 + (index % 4) * 83
    const y = 220 + Math.floor(index / 4) * 100
    drawIcon(pen, packageName, label, x + 10, y, 55)
    pen.text(label, x + 37.5, y + 72, { size: 12, weight: 500, color: '#fff', align: 'center', maxWidth: 78 })
    return { label, x, y, width: 75, height: 84, press }
  })
}

/**
 * The view comes from the seed alone, so the caller decides with it what the camera sees.
 */
export function drawCamera(pen: Pen, seed: string, takePicture: () => void): Hotspot[] {
  pen.box(0, 0, 360, 800, '#000')
  drawLandscape(pen, chanceOf(seed), 0, 90, 360, 480)
  // White, black and white dots on top of each other make a shutter button with a ring; the order
  // matters.
  pen.dot(180, 680, 36, '#fff')
  pen.dot(180, 680, 31, '#000')
  pen.dot(180, 680, 28, '#fff')
  return [{ label: 'Take picture', x: 140, y: 640, width: 80, height: 80, press: takePicture }]
}
