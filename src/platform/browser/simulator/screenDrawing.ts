/*
 * Turns the state of the phone into a drawing function and wires what can be pressed in it to the
 * phone's actions. Drawings are made afresh for each request, from the installed packages and the
 * store listing at that moment. Screens that are proper views, such as the picker, have no
 * drawing, and neither has a package that is no longer installed.
 */
import { keepScreenshot, screenshotFile, type Drawing } from './capture.ts'
import { chanceOf } from './drawing/pen.ts'
import { drawLandscape } from './drawing/pictures.ts'
import { drawRunningApp } from './drawing/runningApp.ts'
import { drawAppDetails, drawCamera, drawHomeScreen, drawStorePage } from './drawing/systemScreens.ts'
import { listingOf } from './listing.ts'
import { shareWithApplication } from './messages.ts'
import { answerPicker } from './picker.ts'
import {
  findPackage, installPackage, launchPackage, phoneState, returnToApplication, screen, type Screen,
} from './state.ts'

/** How the screen in front is drawn; none for the application and for what is no picture. */
export function drawingOf(current: Screen): Drawing | undefined {
  switch (current.kind) {
    case 'home': {
      // Object.values gives a new array, so sorting it leaves the stored state alone.
      const apps = Object.values(phoneState.get().packages).sort((a, b) => a.label.localeCompare(b.label))
      // A press without a package name stands for the application itself, which is not among the
      // installed packages.
      return (pen) => drawHomeScreen(pen, apps, new Date(), (name) => name === undefined ? returnToApplication() : launchPackage(name))
    }
    case 'app': {
      const app = findPackage(current.packageName)
      // An unknown package yields undefined here instead of a drawing, so callers must check
      // before they draw.
      return app && ((pen) => drawRunningApp(pen, app, new Date()))
    }
    case 'store':
      return storeDrawing(current.packageName)
    case 'settings': {
      const app = findPackage(current.packageName)
      return app && ((pen) => drawAppDetails(pen, app, new Date(), packageActions(app.packageName)))
    }
    case 'camera': {
      // Fixed outside the pen function, so repeated calls of one drawing and the photo taken from
      // it share the same seed.
      const seed = `camera ${Date.now()}`
      return (pen) => drawCamera(pen, seed, () => void takePhoto(seed))
    }
    default:
      return undefined
  }
}

const packageActions = (packageName: string) => ({
  open: () => void launchPackage(packageName),
  uninstall: () => screen.set({ kind: 'uninstall', packageName }),
})

function storeDrawing(packageName: string): Drawing {
  const listing = listingOf(packageName)
  // The listing is fixed when the drawing is made, while the installed package and the time are
  // read again at each call. The function refers to itself so that sharing a screenshot can render
  // this same page to a file.
  const draw: Drawing = (pen) => drawStorePage(pen, listing, findPackage(packageName), new Date(), {
    ...packageActions(packageName),
    install: () => installPackage(packageName, { label: listing.label, ...listing.release }),
    shareLink: () => shareWithApplication({
      subject: listing.label,
      text: `Check out "${listing.label}"\nhttps://play.google.com/store/apps/details?id=${packageName}`,
    }),
    shareScreenshot: async () => {
      const file = await screenshotFile(draw)
      shareWithApplication({ image: new Uint8Array(await file.arrayBuffer()), mime: file.type })
    },
  })
  return draw
}

async function takePhoto(seed: string): Promise<void> {
  // The photo is drawn anew from the seed, without the camera's controls, and kept in the gallery
  // before its bytes answer the picker.
  const { name, file } = await keepScreenshot((pen) => drawLandscape(pen, chanceOf(seed), 0, 0, 360, 800), { note: 'Photo' })
  answerPicker([{ name, bytes: new Uint8Array(await file.arrayBuffer()) }])
}
