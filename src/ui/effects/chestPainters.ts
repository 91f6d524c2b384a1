/*
 * Paints the light of an opening chest in two layers, one for behind the picture and one for in
 * front of it. Both work out everything from the ChestLight they are given: `opening` fades the
 * light in and times the one-off flash, ring and burst, while `loop` drives what repeats. The
 * random tables are made once from fixed seeds, and blurred shapes come from kept pictures, so a
 * frame mostly stretches and dims images. Light is added to light, and both painters leave the
 * canvas in that mode.
 */
import { clampShare, easeOut, easeOutCubic } from './curves.ts'
import { type Colour, fillRadial, fourPointedStar, keptPicture, rgb, softDisc } from './light.ts'
import { randomBelow, scatter } from './random.ts'

const white: Colour = '255 255 255'
const turn = 2 * Math.PI

/** The light of an opening gift chest. `loop` and `opening` run from 0 to 1. */
export interface ChestLight {
  /**
   * Rays and glows centre on this point; the beam and the sparkles rise from it.
   */
  readonly x: number
  readonly y: number
  /** The chest picture's width. */
  readonly chest: number
  /**
   * Pulses and flickers multiply this by whole numbers, so that they end at 1 as they began at 0.
   */
  readonly loop: number
  /**
   * Zero paints nothing, and the steady light has its full strength from 0.15 on.
   */
  readonly opening: number
}

const rays = scatter(7, 16, (random) => {
  // Speed is 1 to 4 whole flickers per loop. The order of the draws decides which number each
  // property gets, so a new property is best drawn last.
  const [length, width, speed, phase] = [random(), random(), randomBelow(4, random) + 1, random()]
  return { speed, phase, length: 0.72 + 0.28 * length, width: 0.7 + 0.6 * width }
})

const rayLength = 256
const rayHeight = 64

/** One soft ray to the right; the painter turns, stretches and dims it. */
const rayPicture = (key: string, near: Colour, far: Colour, middle: number, dim: number): HTMLCanvasElement =>
  keptPicture(`ray ${key}`, rayLength, rayHeight, (canvas) => {
    const gradient = canvas.createLinearGradient(0, 0, rayLength, 0)
    gradient.addColorStop(0, rgb(near))
    gradient.addColorStop(middle, rgb(far, dim))
    gradient.addColorStop(1, rgb(far, 0))
    canvas.fillStyle = gradient
    // Has to be set before the fill, as it acts only on what is painted later. The 8 pixels left
    // free above and below the wedge give the blur room.
    canvas.filter = 'blur(3px)'
    canvas.beginPath()
    canvas.moveTo(0, rayHeight / 2)
    canvas.lineTo(rayLength, 8)
    canvas.lineTo(rayLength, rayHeight - 8)
    canvas.fill()
  })

function drawRay(
  canvas: CanvasRenderingContext2D, picture: HTMLCanvasElement,
  { x, y, angle, length, halfAngle, opacity }: Record<'x' | 'y' | 'angle' | 'length' | 'halfAngle' | 'opacity', number>,
): void {
  // The wedge fills only 48 of the picture's 64 rows at its wide end, so the picture must be
  // taller than the ray. For length 100 and a tangent of 0.1 the ray is 20 high and the picture
  // 26.7.
  const height = (2 * length * Math.tan(halfAngle) * rayHeight) / (rayHeight - 16)
  canvas.save()
  canvas.translate(x, y)
  canvas.rotate(angle)
  canvas.globalAlpha = clampShare(opacity)
  // The wedge's tip is halfway down the left edge, so this puts it on the turning point.
  canvas.drawImage(picture, 0, -height / 2, length, height)
  canvas.restore()
}

/** Behind the chest: a glow, two fans of rays turning against each other, a flash and a ring as it opens. */
export function chestRaysPainter(canvas: CanvasRenderingContext2D, { x, y, chest, loop, opening }: ChestLight): void {
  const radius = 0.95 * chest
  const strength = easeOut(clampShare(opening / 0.15))
  if (strength <= 0) return
  const pulse = 0.88 + 0.12 * Math.sin(4 * turn * loop)
  canvas.globalCompositeOperation = 'lighter'
  fillRadial(canvas, x, y, 1.05 * radius * pulse, [
    [0, '255 236 170', 0.55 * strength], [0.3, '255 190 40', 0.3 * strength], [0.6, '255 140 0', 0.1 * strength], [1, '255 140 0', 0],
  ])

  const broad = rayPicture('broad', '255 245 200', '255 200 60', 0.4, 0.46)
  for (const [index, ray] of rays.entries()) {
    // Stays between 0.5 and 1, so a broad ray never goes out.
    const light = 0.75 + 0.25 * Math.sin(turn * (loop * ray.speed + ray.phase))
    // Sixteen rays stand π/8 apart. Each takes 0.29 to 0.55 of its room, so neighbours don't
    // overlap. In one loop the fan turns by two gaps, which brings the ray directions back into
    // line.
    drawRay(canvas, broad, {
      x, y,
      angle: (loop * Math.PI) / 4 + (index * Math.PI) / 8,
      length: 1.35 * radius * ray.length * (0.92 + 0.08 * light),
      halfAngle: (ray.width * 0.42 * Math.PI) / 16,
      opacity: 0.7 * strength * light,
    })
  }
  const thin = rayPicture('thin', '255 255 235', '255 215 90', 0.5, 0.33)
  for (let index = 0; index < 10; index++) {
    const light = 0.6 + 0.4 * Math.sin(turn * (loop * (2 + (index % 3)) + index / 10))
    // Turns the other way by exactly one gap of π/5 per loop.
    drawRay(canvas, thin, {
      x, y,
      angle: (-loop * Math.PI) / 5 + Math.PI / 10 + (index * Math.PI) / 5,
      length: 1.6 * radius, halfAngle: 0.035, opacity: 0.55 * strength * light,
    })
  }
  fillRadial(canvas, x, y, 0.42 * radius * pulse, [
    [0, '255 255 245', 0.85 * strength], [0.45, '255 230 140', 0.35 * strength], [1, '255 230 140', 0],
  ])

  if (opening < 0.2) {
    // Half a sine wave: nothing at 0, brightest at 0.1 and gone again at 0.2.
    const flash = Math.sin((Math.PI * opening) / 0.2)
    fillRadial(canvas, x, y, radius * (0.6 + 4 * opening), [[0, white, 0.9 * flash], [0.5, '255 240 190', 0.4 * flash], [1, white, 0]])
  }
  const shock = opening / 0.45
  // The ring lives only while `opening` is below 0.45. This return makes it the last step:
  // anything that should outlast it belongs above.
  if (shock <= 0 || shock >= 1) return
  const reach = easeOutCubic(shock)
  const ring = radius * (0.3 + 1.5 * reach)
  const soft = 0.04 * radius * (1 - reach) + 9
  // With a small chest the young ring is narrower than its soft edge, and a negative radius would
  // throw. For a radius of 20 it starts near 6 with an edge of almost 10.
  const gradient = canvas.createRadialGradient(x, y, Math.max(0, ring - soft), x, y, ring + soft)
  gradient.addColorStop(0, rgb('255 230 150', 0))
  gradient.addColorStop(0.5, rgb('255 230 150', 0.8 * (1 - shock)))
  gradient.addColorStop(1, rgb('255 230 150', 0))
  canvas.strokeStyle = gradient
  // Just as wide as the gradient's band, which fades to nothing at both edges.
  canvas.lineWidth = 2 * soft
  canvas.beginPath()
  canvas.arc(x, y, ring, 0, turn)
  canvas.stroke()
}

const risingSparkles = scatter(21, 34, (random) => {
  // Speeds become 2 to 5 and twinkles 3 to 7, whole numbers again for a loop without a jump.
  const [offset, drift, speed, phase, size, star, twinkle] =
    [random(), random(), randomBelow(4, random), random(), random(), random(), randomBelow(5, random)]
  return {
    offset: 2 * offset - 1, drift: 0.45 * (2 * drift - 1), speed: speed + 2, phase,
    size: 7 * size + 3, isStar: star < 0.55, twinkle: twinkle + 3,
  }
})

const burst = scatter(5, 22, (random) => {
  const [angle, speed, size] = [random(), random(), random()]
  // Negative angles point up, as y grows downward: the burst spreads over the upper half but keeps
  // clear of the horizontal.
  return { angle: -Math.PI * (0.08 + 0.84 * angle), speed: 0.5 + 0.7 * speed, size: 8 * size + 5 }
})

function drawSparkle(
  canvas: CanvasRenderingContext2D, x: number, y: number, size: number, brightness: number, isStar: boolean,
): void {
  // Sets the alpha back to 1 when done, so the core below is dimmed by its fill colour alone.
  softDisc(canvas, x, y, size * (isStar ? 0.9 : 1.2), 4, '255 214 90', 0.75 * brightness)
  canvas.fillStyle = rgb('255 252 235', brightness)
  canvas.beginPath()
  if (isStar) {
    fourPointedStar(canvas, x, y, 1.6 * size, 0.18)
    // Joins the same path, turned by 45 degrees, which adds four shorter points between the long
    // ones.
    fourPointedStar(canvas, x, y, 0.7 * size, 0.18, Math.PI / 4)
  } else canvas.arc(x, y, 0.45 * size, 0, turn)
  canvas.fill()
}

const beamPicture = (): HTMLCanvasElement => keptPicture('beam', 200, 200, (canvas) => {
  const gradient = canvas.createLinearGradient(0, 188, 0, 12)
  gradient.addColorStop(0, rgb('255 240 180', 0.55))
  gradient.addColorStop(0.45, rgb('255 210 80', 0.18))
  gradient.addColorStop(1, rgb('255 210 80', 0))
  canvas.fillStyle = gradient
  canvas.filter = 'blur(6px)'
  canvas.beginPath()
  canvas.moveTo(100 - 42, 188)
  canvas.lineTo(100 + 42, 188)
  canvas.lineTo(100 + 80, 12)
  canvas.lineTo(100 - 80, 12)
  canvas.fill()
})

/** In front of the chest: a beam out of its mouth, rising sparkles and a burst as it opens. */
export function chestHaloPainter(canvas: CanvasRenderingContext2D, { x, y, chest, loop, opening }: ChestLight): void {
  const inner = 0.52 * chest
  const outer = 1.05 * chest
  const strength = easeOut(clampShare(opening / 0.15))
  if (strength <= 0) return
  const pulse = 0.85 + 0.15 * Math.sin(5 * turn * loop)
  canvas.globalCompositeOperation = 'lighter'
  canvas.globalAlpha = strength * pulse
  // The beam covers 176 rows of its picture, from 188 up to 12. They are stretched to reach from
  // just below the mouth to 0.9 of `outer` above it.
  const scale = (0.06 * inner + 0.9 * outer) / 176
  canvas.drawImage(beamPicture(), x - (1.7 * inner * 200) / 320, y + 0.06 * inner - 188 * scale, (1.7 * inner * 200) / 160, 200 * scale)
  canvas.globalAlpha = 1

  canvas.save()
  canvas.translate(x, y)
  // Squeezes the round disc into an upright ellipse.
  canvas.scale(0.38 / 1.1, 1)
  softDisc(canvas, 0, 0, 0.55 * inner, 12, '255 225 120', 0.35 * strength * pulse)
  canvas.restore()

  for (const sparkle of risingSparkles) {
    // With loop 0.5, speed 3 and phase 0.7 this is 2.2 % 1, a fifth of the way up. Brightness is
    // zero at both ends of the way, which hides the leap from top to bottom.
    const way = (loop * sparkle.speed + sparkle.phase) % 1
    const twinkle = 0.55 + 0.45 * Math.sin(turn * (loop * sparkle.twinkle + sparkle.phase))
    const brightness = clampShare(strength * Math.sin(Math.PI * way) * twinkle)
    if (brightness <= 0.02) continue
    const size = sparkle.size * (0.6 + 0.4 * twinkle) * (1 - 0.35 * way)
    const left = x + (sparkle.offset * inner) / 2 + sparkle.drift * outer * way
    drawSparkle(canvas, left, y - outer * easeOut(way), size, brightness, sparkle.isStar)
  }

  const burstShare = (opening - 0.1) / 0.5
  // The burst lasts from 0.1 to 0.6 of the opening.
  if (burstShare <= 0 || burstShare >= 1) return
  const reach = outer * easeOutCubic(burstShare)
  for (const { angle, speed, size } of burst) {
    // Grows with the square of the time, so the sparks slow, then sink as if they had weight.
    const fallen = 0.25 * outer * burstShare ** 2
    drawSparkle(
      canvas, x + reach * speed * Math.cos(angle), y + reach * speed * Math.sin(angle) + fallen,
      (1 - 0.5 * burstShare) * size, strength * (1 - burstShare), true,
    )
  }
}
