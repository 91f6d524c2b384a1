// Renders the drawings in pictures/ to the picture files of the application.
// node scripts/art/pictures.mjs [name ...]
import { copyFile, mkdir, readFile, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { chromium } from '@playwright/test'
import { requireBrowser } from '../browser.mjs'

const here = dirname(fileURLToPath(import.meta.url))
/**
 * Both folders are found from the script's own place, so it can be started from any directory.
 */
const sources = join(here, 'pictures')
const target = join(here, '../../src/assets/images')

/** File name: drawing, width and height in pixels (three times the largest size on screen), webp quality. */
const rendered = {
  'gem.png': { from: 'gem.svg', width: 192, height: 192 },
  'gold_bar.png': { from: 'gold_bar.svg', width: 96, height: 96 },
  'coin.webp': { from: 'coin.svg', width: 320, height: 320, quality: 0.92 },
  'chest_closed.webp': { from: 'chest_closed.svg', width: 720, height: 720, quality: 0.88 },
  'chest_opened.webp': { from: 'chest_opened.svg', width: 720, height: 720, quality: 0.88 },
  'chest_icon.png': { from: 'chest_icon.svg', width: 120, height: 96 },
  'hammer_blue.webp': { from: 'hammer_blue.svg', width: 640, height: 354, quality: 0.9 },
  'hammer_red.webp': { from: 'hammer_red.svg', width: 640, height: 362, quality: 0.9 },
  'nguoi_phan_xu.webp': { from: 'nguoi_phan_xu.svg', width: 860, height: 720, quality: 0.88 },
}

/** Small drawings that ship as they are. */
const copied = ['facebook_logo.svg', 'whatsapp_logo.svg', 'telegram_logo.svg', 'zalo_logo.svg', 'google_play.svg']

/**
 * Runs inside the browser page, so it can use nothing from this module: its input comes as one
 * serialisable argument and the picture goes back as a string. Without waiting for decode, the
 * canvas could be drawn on before the image is ready.
 */
async function draw({ url, width, height, type, quality }) {
  const image = new Image()
  image.src = url
  await image.decode()
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  canvas.getContext('2d').drawImage(image, 0, 0, width, height)
  return canvas.toDataURL(type, quality)
}

const wanted = process.argv.slice(2)
/**
 * Names are those of the finished files, so 'coin.webp' is found and 'coin.svg' is not. Without
 * names everything is made.
 */
const isWanted = (name) => wanted.length === 0 || wanted.includes(name)

await mkdir(target, { recursive: true })
for (const name of copied.filter(isWanted)) await copyFile(join(sources, name), join(target, name))

const browser = await chromium.launch({ executablePath: requireBrowser() })
// The browser is a process of its own and must be closed even when a drawing fails.
try {
  const page = await browser.newPage()
  for (const [name, { from, width, height, quality }] of Object.entries(rendered)) {
    if (!isWanted(name)) continue
    const svg = await readFile(join(sources, from))
    // Carrying the drawing in the URL spares the page any access to files, and keeps the canvas
    // readable: toDataURL throws once an image from another origin has been drawn.
    const url = `data:image/svg+xml;base64,${svg.toString('base64')}`
    const type = name.endsWith('.png') ? 'image/png' : 'image/webp'
    const answer = await page.evaluate(draw, { url, width, height, type, quality })
    // The answer looks like 'data:image/png;base64,...', and only what follows the comma is the
    // file.
    const bytes = Buffer.from(answer.slice(answer.indexOf(',') + 1), 'base64')
    await writeFile(join(target, name), bytes)
    console.log(`${name} ${width}x${height} ${(bytes.length / 1024).toFixed(1)} KB`)
  }
} finally {
  await browser.close()
}
