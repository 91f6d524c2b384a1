/*
 * Does the timed picture work inside the browser, for the benchmarks that open the bench page. It
 * draws its own screenshots and a photo with QR codes, runs the application's functions on them in
 * several rounds, and returns medians together with the longest task the page was blocked by. Long
 * tasks are watched during the application's work alone, not while pictures are drawn or the
 * comparison runs. The two functions are put on the window last, which tells the waiting
 * benchmarks that the page is ready.
 */
import { toCanvas } from 'qrcode'
import { compressImageForUpload, prepareProofImage, scanQrCodes } from '../../src/backend/compression.ts'
import { computeScreenshotFingerprint } from '../../src/testing/send/fingerprint.ts'

/**
 * Optional, because the page exists before this module has run.
 */
declare global {
  interface Window {
    measurePictures?: typeof measurePictures
    measureQrCodes?: typeof measureQrCodes
  }
}

const WIDTH = 1080
const HEIGHT = 2400
/**
 * An odd number, so the median is a measured value: index 9 >> 1 = 4.
 */
const ROUNDS = 9

/** Milliseconds for the picture work of one screenshot, and for the same by the browser's own canvas. */
async function measurePictures(type: string) {
  const times = {
    compress: [] as number[], upload: [] as number[], fingerprint: [] as number[], fingerprintTwo: [] as number[],
    report: [] as number[],
  }
  let longestTask = 0
  let start = 0
  // Tasks that began before this round's start, such as the drawing, count as 0.
  const noteTasks = (tasks: PerformanceEntryList) => {
    longestTask = Math.max(longestTask, ...tasks.map((task) => (task.startTime < start ? 0 : task.duration)))
  }
  const observer = new PerformanceObserver((list) => noteTasks(list.getEntries()))
  for (let round = 0; round < ROUNDS; round++) {
    const screenshot = await drawScreenshot(type, round)
    await pause(200) // drawing leaves the page something to clean up
    start = performance.now()
    observer.observe({ type: 'longtask' })
    times.compress.push(await timed(() => compressImageForUpload(screenshot, 1600, 82)))
    times.fingerprint.push(await timed(() => computeScreenshotFingerprint(screenshot)))
    times.fingerprintTwo.push(await timed(() =>
      Promise.all([computeScreenshotFingerprint(screenshot), computeScreenshotFingerprint(screenshot)])))
    await pause(0) // a task is noted when it has ended
    // Fetches entries not yet delivered to the callback; disconnect would drop them.
    noteTasks(observer.takeRecords())
    observer.disconnect()
    // Runs after the observer is off, so the canvas does not add to longestTask. Side and quality
    // match the upload above, 0.82 standing beside 82.
    times.upload.push(await timed(() => compressByCanvas(screenshot, 1600, 0.82)))
    times.report.push(await timed(() => compressByCanvas(screenshot, 1080, 0.75)))
  }
  return {
    compress: median(times.compress),
    upload: median(times.upload),
    fingerprint: median(times.fingerprint),
    fingerprintTwo: median(times.fingerprintTwo),
    report: median(times.report),
    longestTask,
  }
}

/**
 * Even 0 ms gives control back to the event loop, so waiting callbacks can run.
 */
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

async function timed(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

/**
 * Sorts the given list in place; an empty one gives NaN.
 */
const median = (values: number[]): number => values.sort((a, b) => a - b)[values.length >> 1] ?? NaN

async function compressByCanvas(file: Uint8Array<ArrayBuffer>, longerSide: number, quality: number): Promise<void> {
  const picture = await createImageBitmap(new Blob([file]))
  // Keeps the shape of the screenshot: a longer side of 1600 gives a width of 1080 * 1600 / 2400 =
  // 720.
  const canvas = new OffscreenCanvas(Math.round((WIDTH * longerSide) / HEIGHT), longerSide)
  canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height)
  await canvas.convertToBlob({ type: 'image/jpeg', quality })
}

async function drawScreenshot(type: string, seed: number): Promise<Uint8Array<ArrayBuffer>> {
  const canvas = new OffscreenCanvas(WIDTH, HEIGHT)
  drawApp(canvas, seed)
  // The quality matters for JPEG; PNG is lossless and ignores it.
  const file = await canvas.convertToBlob({ type, quality: 0.95 })
  return new Uint8Array(await file.arrayBuffer())
}

/** A screen as testers send it: bars, a photo, lists with text. */
function drawApp(canvas: OffscreenCanvas, seed: number): void {
  const context = canvas.getContext('2d')
  if (context === null) throw new Error('no canvas')
  context.fillStyle = '#fafafc'
  context.fillRect(0, 0, WIDTH, HEIGHT)
  context.fillStyle = '#26418f'
  context.fillRect(0, 0, WIDTH, 250)
  const photo = context.createImageData(WIDTH, 700)
  for (let at = 0; at < photo.data.length; at += 4) {
    const x = (at / 4) % WIDTH
    const y = at / 4 / WIDTH
    // Multiplying and keeping the top 8 of 32 bits gives 0 to 255, so the grain lies between 0 and
    // 8. It looks random but is the same in every run, and it keeps the photo from compressing too
    // easily.
    const grain = ((at * 2654435761 + seed) >>> 24) / 32
    const shades = [128 + 100 * Math.sin(x / 90 + y / 70), 128 + 90 * Math.cos(x / 60), 120]
    photo.data.set([...shades.map((shade) => shade + grain), 255], at)
  }
  context.putImageData(photo, 0, 300)
  for (let row = 0; row < 16; row++) {
    context.fillStyle = `hsl(${(seed + row) * 47} 60% 55%)`
    context.fillRect(40, 1060 + row * 80, 60, 60)
    context.fillStyle = '#222'
    context.font = '34px sans-serif'
    context.fillText(`Row ${row + seed}: what a list of an application looks like`, 130, 1102 + row * 80)
  }
}

/** A grainy photo of 4 megapixels with two codes in it. */
async function measureQrCodes() {
  const canvas = new OffscreenCanvas(2000, 2000)
  const context = canvas.getContext('2d')
  if (context === null) throw new Error('no canvas')
  context.fillStyle = '#cfd4cc'
  context.fillRect(0, 0, 2000, 2000)
  for (const [place, text] of ['https://example.com', '00020101021138560010A0000007270126'].entries()) {
    const code = document.createElement('canvas')
    await toCanvas(code, text, { width: 500 })
    // The codes start at 250, 300 and at 1200, 1100. At about 500 pixels wide they neither overlap
    // nor leave the picture.
    context.drawImage(code, 250 + place * 950, 300 + place * 800)
  }
  const photo = context.getImageData(0, 0, 2000, 2000)
  // Leaves out every fourth byte, the opacity. White becomes 255 * 0.8 + 25 = 229 and black 25,
  // each with noise of up to 32 either way; the array clamps what falls outside 0 to 255.
  for (let at = 0; at < photo.data.length; at++) if (at % 4 < 3) photo.data[at] = (photo.data[at] ?? 0) * 0.8 + (((at * 2654435761) >>> 24) - 128) / 4 + 25
  context.putImageData(photo, 0, 0)
  const file = new Uint8Array(await (await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.92 })).arrayBuffer())
  // Counted once before the rounds, which also keeps the scanner's first run out of the times.
  const found = (await scanQrCodes(file)).length
  const times = { scan: [] as number[], prepare: [] as number[] }
  let longestTask = 0
  const observer = new PerformanceObserver((list) => { longestTask = Math.max(longestTask, ...list.getEntries().map(({ duration }) => duration)) })
  for (let round = 0; round < ROUNDS; round++) {
    // Done before the observer starts, so longestTask speaks of the scan alone.
    times.prepare.push(await timed(() => prepareProofImage(file)))
    await pause(200)
    observer.observe({ type: 'longtask' })
    times.scan.push(await timed(() => scanQrCodes(file)))
    await pause(0)
    observer.disconnect()
  }
  return { found, scan: median(times.scan), prepare: median(times.prepare), longestTask }
}

window.measurePictures = measurePictures
window.measureQrCodes = measureQrCodes
