/** Red, green and blue from 0 to 255, as CSS writes them. */
export type Colour = `${number} ${number} ${number}`

export const rgb = (colour: Colour, opacity = 1): string => `rgb(${colour} / ${opacity})`

type Stop = readonly [at: number, colour: Colour, opacity: number]

/** Fills a circle with colours from its centre outward. */
export function fillRadial(
  canvas: CanvasRenderingContext2D, x: number, y: number, radius: number, stops: readonly Stop[],
): void {
  const gradient = canvas.createRadialGradient(x, y, 0, x, y, radius)
  for (const [at, colour, opacity] of stops) gradient.addColorStop(at, rgb(colour, opacity))
  canvas.fillStyle = gradient
  canvas.fillRect(x - radius, y - radius, 2 * radius, 2 * radius)
}

const pictures = new Map<string, HTMLCanvasElement>()

/** Blurred painting that never changes is drawn once and kept. */
export function keptPicture(
  key: string, width: number, height: number, draw: (canvas: CanvasRenderingContext2D) => void,
): HTMLCanvasElement {
  const kept = pictures.get(key)
  if (kept) return kept
  const picture = document.createElement('canvas')
  picture.width = width
  picture.height = height
  const context = picture.getContext('2d')
  if (context) draw(context)
  pictures.set(key, picture)
  return picture
}

/** A disc blurred by `sigma`: a small one loses light in its middle, too. */
export function softDisc(
  canvas: CanvasRenderingContext2D, x: number, y: number, radius: number, sigma: number, colour: Colour, opacity: number,
): void {
  const picture = keptPicture(`disc ${colour}`, 64, 64, (context) =>
    fillRadial(context, 32, 32, 32, [[0, colour, 1], [0.25, colour, 0.82], [0.5, colour, 0.4], [0.75, colour, 0.1], [1, colour, 0]]))
  const reach = radius + 2 * sigma
  canvas.globalAlpha = opacity * (1 - Math.exp(-(radius ** 2) / (2 * sigma ** 2)))
  canvas.drawImage(picture, x - reach, y - reach, 2 * reach, 2 * reach)
  canvas.globalAlpha = 1
}

/** A star with four points; `waist` is how far from the centre its sides bend in, as a share of the radius. */
export function fourPointedStar(
  canvas: CanvasRenderingContext2D, x: number, y: number, radius: number, waist = 0, turn = 0,
): void {
  for (let corner = 0; corner <= 4; corner++) {
    const angle = turn + (corner * Math.PI) / 2
    const between = angle - Math.PI / 4
    const tipX = x + radius * Math.sin(angle)
    const tipY = y - radius * Math.cos(angle)
    if (corner === 0) canvas.moveTo(tipX, tipY)
    else {
      const bend = radius * waist * Math.SQRT2
      canvas.quadraticCurveTo(x + bend * Math.sin(between), y - bend * Math.cos(between), tipX, tipY)
    }
  }
}
