import { easeOut } from './curves.ts'

const pictureCount = 12
const keptSets = 16

/** Room around the text for the widest glow. */
export const glowMargin = 30

export interface GlowSpriteSet {
  readonly width: number
  readonly height: number
  /** The text's glow alone, ever softer. */
  readonly pictures: readonly HTMLCanvasElement[]
}

export interface GlowText {
  readonly text: string
  /** A CSS font. */
  readonly font: string
  readonly letterSpacing: string
  readonly colour: string
}

/** The least recently used set comes first. */
const glowSpriteCache = new Map<string, GlowSpriteSet>()

export function glowSpritesFor(key: GlowText): GlowSpriteSet {
  const id = JSON.stringify([key.text, key.font, key.letterSpacing, key.colour])
  const set = glowSpriteCache.get(id) ?? renderGlowSprites(key)
  glowSpriteCache.delete(id)
  glowSpriteCache.set(id, set)
  const [oldest] = glowSpriteCache.keys()
  if (glowSpriteCache.size > keptSets && oldest !== undefined) glowSpriteCache.delete(oldest)
  return set
}

/** A blur radius as text styles give it, in the sigma of a normal distribution. */
export const sigmaOfRadius = (radius: number): number => 0.57735 * radius + 0.5

function renderGlowSprites({ text, font, letterSpacing, colour }: GlowText): GlowSpriteSet {
  const measure = document.createElement('canvas').getContext('2d')
  if (!measure) return { width: 0, height: 0, pictures: [] }
  measure.font = font
  measure.letterSpacing = letterSpacing
  const { width: textWidth, fontBoundingBoxAscent: ascent, fontBoundingBoxDescent: descent } = measure.measureText(text)
  const width = Math.ceil(textWidth) + 2 * glowMargin
  const height = Math.ceil(ascent + descent) + 2 * glowMargin

  const pictures = Array.from({ length: pictureCount }, (_, index) => {
    const picture = document.createElement('canvas')
    picture.width = width
    picture.height = height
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
  return { width, height, pictures }
}

/** Three waves of glow, each swelling while it fades. */
export function paintGlow(canvas: CanvasRenderingContext2D, set: GlowSpriteSet, phase: number, intensity: number): void {
  canvas.clearRect(0, 0, set.width, set.height)
  for (let wave = 0; wave < 3; wave++) {
    const age = (phase + wave / 3) % 1
    const strength = intensity * (1 - age) ** 1.4
    const position = age * (pictureCount - 1)
    const first = Math.floor(position)
    for (const [index, share] of [[first, 1 - (position - first)], [first + 1, position - first]] as const) {
      const picture = set.pictures[index]
      if (!picture || strength * share <= 0.002) continue
      canvas.globalAlpha = strength * share
      canvas.drawImage(picture, 0, 0)
    }
  }
  canvas.globalAlpha = 1
}
