import { easeOut } from './curves.ts'

const pictureCount = 12
const keptStrips = 16

/** Room around the text for the widest glow. */
export const glowMargin = 30

/** Three waves follow each other in three seconds: after one second the glow looks as before. */
export const glowLoop = { length: 1000, frames: 20 }

/** A picture of all frames of a text's swelling glow, one below the other. */
export interface GlowStrip {
  readonly address: string
  readonly width: number
  /** Of one frame. */
  readonly height: number
}

export interface GlowText {
  readonly text: string
  /** A CSS font. */
  readonly font: string
  readonly letterSpacing: string
  readonly colour: string
}

/** The least recently used strip comes first. */
const glowSpriteCache = new Map<string, Promise<GlowStrip | undefined>>()

/** None where the device can't draw it. */
export function glowStripFor(key: GlowText): Promise<GlowStrip | undefined> {
  const id = JSON.stringify([key.text, key.font, key.letterSpacing, key.colour])
  const strip = glowSpriteCache.get(id) ?? renderStrip(renderGlowSprites(key))
  glowSpriteCache.delete(id)
  glowSpriteCache.set(id, strip)
  const [oldest] = glowSpriteCache
  if (glowSpriteCache.size > keptStrips && oldest) {
    glowSpriteCache.delete(oldest[0])
    void oldest[1].then((forgotten) => { if (forgotten) URL.revokeObjectURL(forgotten.address) })
  }
  return strip
}

/** A blur radius as text styles give it, in the sigma of a normal distribution. */
export const sigmaOfRadius = (radius: number): number => 0.57735 * radius + 0.5

function canvasOf(width: number, height: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  return canvas
}

function measure(text: string, { font, letterSpacing }: GlowText): TextMetrics | undefined {
  const canvas = canvasOf(0, 0).getContext('2d')
  if (!canvas) return undefined
  canvas.font = font
  canvas.letterSpacing = letterSpacing
  return canvas.measureText(text)
}

/** What is left to see of a text that is cut with dots at so many pixels. */
export function cutToFit(key: GlowText, room: number): GlowText {
  const widthOf = (text: string): number => measure(text, key)?.width ?? 0
  if (widthOf(key.text) <= room) return key
  let { text } = key
  while (text !== '' && widthOf(`${text}…`) > room) text = text.slice(0, -1)
  return { ...key, text }
}

/** The text's glow alone, ever softer. */
function renderGlowSprites(key: GlowText): readonly HTMLCanvasElement[] {
  const { text, font, letterSpacing, colour } = key
  const metrics = measure(text, key)
  if (!metrics) return []
  const { width: textWidth, fontBoundingBoxAscent: ascent, fontBoundingBoxDescent: descent } = metrics
  const width = Math.ceil(textWidth) + 2 * glowMargin
  const height = Math.ceil(ascent + descent) + 2 * glowMargin

  return Array.from({ length: pictureCount }, (_, index) => {
    const picture = canvasOf(width, height)
    const canvas = picture.getContext('2d')
    if (canvas) {
      canvas.font = font
      canvas.letterSpacing = letterSpacing
      canvas.shadowColor = colour
      canvas.shadowBlur = 2 * sigmaOfRadius(1.5 + 14.5 * easeOut(index / (pictureCount - 1)))
      // the text itself stays outside the picture: only its shadow falls into it
      canvas.shadowOffsetX = width
      canvas.fillText(text, glowMargin - width, glowMargin + ascent)
    }
    return picture
  })
}

async function renderStrip(pictures: readonly HTMLCanvasElement[]): Promise<GlowStrip | undefined> {
  const { width, height } = pictures[0] ?? { width: 0, height: 0 }
  const strip = canvasOf(width, height * glowLoop.frames)
  const canvas = strip.getContext('2d')
  if (!canvas) return undefined
  for (let frame = 0; frame < glowLoop.frames; frame++) {
    paintGlow(canvas, pictures, frame / glowLoop.frames / 3, frame * height)
  }
  // a picture costs the screen less than a canvas
  const file = await new Promise<Blob | null>((resolve) => { strip.toBlob(resolve) })
  return file ? { address: URL.createObjectURL(file), width, height } : undefined
}

/** Three waves of glow, each swelling while it fades. */
function paintGlow(canvas: CanvasRenderingContext2D, pictures: readonly HTMLCanvasElement[], phase: number, top: number): void {
  for (let wave = 0; wave < 3; wave++) {
    const age = phase + wave / 3
    const strength = (1 - age) ** 1.4
    const position = age * (pictureCount - 1)
    const first = Math.floor(position)
    for (const [index, share] of [[first, 1 - (position - first)], [first + 1, position - first]] as const) {
      const picture = pictures[index]
      if (!picture || strength * share <= 0.002) continue
      canvas.globalAlpha = strength * share
      canvas.drawImage(picture, 0, top)
    }
  }
}
