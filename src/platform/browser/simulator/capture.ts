import { withExif } from './exif.ts'
import { addToGallery, type GalleryPicture } from './gallery.ts'
import { penFor, screenSize, type Hotspot, type Pen } from './drawing/pen.ts'
import { drawIcon } from './drawing/pictures.ts'
import { appPage, drawRunningApp } from './drawing/runningApp.ts'
import { findPackage, lastLaunch, releasedPackage, screen } from './state.ts'

/** The name that a phone's own system writes into its pictures. */
const phoneSoftware = 'QP1.260101.014'

export interface ScreenshotOptions {
  /** Whose screen to show; the app in front or the one launched last when not given. */
  packageName?: string
  takenAt?: Date
  /** Set when somebody worked on the picture later. */
  changedAt?: Date
  software?: string
  note?: string
}

export type Drawing = (pen: Pen) => readonly Hotspot[] | void

/** A picture of exactly the phone's pixels, as the phone would write it. */
export async function screenshotFile(draw: Drawing, options: ScreenshotOptions = {}): Promise<Blob> {
  const { width, height, scale } = screenSize
  const jpeg = await encode(width * scale, height * scale, scale, draw, 'image/jpeg')
  const { takenAt = new Date(), changedAt, software = phoneSoftware } = options
  return new Blob([withExif(jpeg, { takenAt, changedAt, software })], { type: 'image/jpeg' })
}

/** Draws the running app anew at the time the picture claims, so that its clock agrees. */
export async function takeAppScreenshot(options: ScreenshotOptions = {}): Promise<GalleryPicture> {
  const current = screen.get()
  const packageName = options.packageName
    ?? (current.kind === 'app' ? current.packageName : lastLaunch.get()?.packageName)
    ?? 'com.example.sample'
  const takenAt = options.takenAt ?? new Date()
  const app = findPackage(packageName) ?? releasedPackage(packageName)
  return keepScreenshot((pen) => drawRunningApp(pen, app, takenAt), { ...options, takenAt })
}

export async function keepScreenshot(draw: Drawing, options: ScreenshotOptions = {}): Promise<GalleryPicture> {
  const takenAt = options.takenAt ?? new Date()
  const picture: GalleryPicture = {
    name: pictureName(takenAt),
    takenAt: takenAt.getTime(),
    addedAt: Date.now(),
    note: options.note ?? '',
    file: await screenshotFile(draw, { ...options, takenAt }),
  }
  await addToGallery(picture)
  return picture
}

let pictureCount = 0

function pictureName(takenAt: Date): string {
  const stamp = takenAt.toISOString().slice(0, 19).replace(/[-:]/g, '').replace('T', '-')
  pictureCount += 1
  return `Screenshot_${stamp}-${pictureCount}.jpg`
}

/** The launcher icon as PNG, as the system hands it out. */
export const iconFile = (packageName: string, label: string): Promise<Uint8Array<ArrayBuffer>> =>
  encode(192, 192, 1, (pen) => drawIcon(pen, packageName, label, 0, 0, 192), 'image/png')

async function encode(width: number, height: number, scale: number, draw: Drawing, type: string): Promise<Uint8Array<ArrayBuffer>> {
  const canvas = document.createElement('canvas')
  Object.assign(canvas, { width, height })
  const context = canvas.getContext('2d', { willReadFrequently: true })
  if (!context) throw new Error('This browser cannot draw')
  context.scale(scale, scale)
  draw(penFor(context))
  const file = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, 0.9))
  if (!file) throw new Error('This browser cannot write pictures')
  return new Uint8Array(await file.arrayBuffer())
}

/** Moves the app on, so that the next screenshot shows something else. */
export function turnAppPage(): void {
  const { tab, turn } = appPage.get()
  appPage.set({ tab: (tab + 1) % 4, turn: turn + 1 })
}
