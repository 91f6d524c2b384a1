/** A phone's screen: 360 by 800 units, three pixels each. */
export const screenSize = { width: 360, height: 800, scale: 3 }

/** A place on a drawn screen that answers a tap. */
export interface Hotspot {
  label: string
  x: number
  y: number
  width: number
  height: number
  press(): void
}

type Fill = string | CanvasGradient

interface TextStyle {
  size?: number
  weight?: number
  color?: string
  align?: CanvasTextAlign
  /**
   * Longer text is cut to this width and ends in an ellipsis; without it, text runs on.
   */
  maxWidth?: number
}

export interface Pen {
  context: CanvasRenderingContext2D
  box(x: number, y: number, width: number, height: number, fill: Fill, radius?: number): void
  dot(x: number, y: number, radius: number, fill: Fill): void
  line(points: readonly (readonly [number, number])[], color: string, width?: number): void
  shape(points: readonly (readonly [number, number])[], fill: Fill): void
  text(text: string, x: number, y: number, style?: TextStyle): void
  fade(x: number, y: number, height: number, from: string, to: string): CanvasGradient
}

/**
 * Coordinates go to the context as they are, so whoever makes the pen sets the scale first: with a
 * scale of 3, a box 360 wide covers 1080 pixels.
 */
export function penFor(context: CanvasRenderingContext2D): Pen {
  // On an empty path the first `lineTo` only sets the starting point, so it needs no `moveTo`. The
  // path stays open: `line` draws no closing edge, while `shape` is closed by the filling itself.
  const trace = (points: readonly (readonly [number, number])[]) => {
    context.beginPath()
    for (const [x, y] of points) context.lineTo(x, y)
  }
  return {
    context,
    box(x, y, width, height, fill, radius = 0) {
      context.fillStyle = fill
      context.beginPath()
      context.roundRect(x, y, width, height, radius)
      context.fill()
    },
    dot(x, y, radius, fill) {
      context.fillStyle = fill
      context.beginPath()
      context.arc(x, y, radius, 0, 2 * Math.PI)
      context.fill()
    },
    line(points, color, width = 2) {
      trace(points)
      Object.assign(context, { strokeStyle: color, lineWidth: width, lineCap: 'round', lineJoin: 'round' })
      context.stroke()
    },
    shape(points, fill) {
      trace(points)
      context.fillStyle = fill
      context.fill()
    },
    text(text, x, y, { size = 14, weight = 400, color = '#1b1c1e', align = 'left', maxWidth } = {}) {
      // The font must be set before `shorten` measures, or it would measure with the font of an
      // earlier text.
      Object.assign(context, { font: `${weight} ${size}px Roboto, 'Noto Sans', sans-serif`, fillStyle: color, textAlign: align })
      context.fillText(maxWidth === undefined ? text : shorten(context, text, maxWidth), x, y)
    },
    fade(x, y, height, from, to) {
      // Runs a little slanted: with a height of 80 it ends 20 to the right. The points are the
      // canvas's, not the filled shape's, so pass the shape's own corner.
      const gradient = context.createLinearGradient(x, y, x + height / 4, y + height)
      gradient.addColorStop(0, from)
      gradient.addColorStop(1, to)
      return gradient
    },
  }
}

function shorten(context: CanvasRenderingContext2D, text: string, maxWidth: number): string {
  if (context.measureText(text).width <= maxWidth) return text
  let end = text.length
  // The ellipsis is measured along with the text. At least one character stays, even if that is
  // still too wide.
  while (end > 1 && context.measureText(`${text.slice(0, end)}…`).width > maxWidth) end -= 1
  return `${text.slice(0, end).trimEnd()}…`
}

/** The same picture for the same seed, another one for every other. */
export interface Chance {
  /**
   * For whole numbers, with both ends included: between 1 and 3, a draw of 0.5 gives floor(1 + 0.5
   * * 3) = 2.
   */
  between(low: number, high: number): number
  pick<T>(items: readonly [T, ...T[]]): T
}

/**
 * Each draw moves the state on, so a picture also depends on the order of its draws: one added in
 * the middle changes those after it.
 */
export function chanceOf(seed: string): Chance {
  let state = 2166136261
  for (const character of seed) state = Math.imul(state ^ (character.codePointAt(0) ?? 0), 16777619)
  const next = () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    // `>>> 0` makes the number unsigned, and dividing by 2^32 brings it to at least 0 and below 1.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }
  return {
    between: (low, high) => Math.floor(low + next() * (high - low + 1)),
    // As a draw stays below 1, the index stays inside the list: 0.9 of three items gives
    // floor(2.7) = 2.
    pick: (items) => items[Math.floor(next() * items.length)] ?? items[0],
  }
}
