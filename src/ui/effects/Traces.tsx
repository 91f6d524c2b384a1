/*
 * Paints two line decorations onto a canvas through Painting. One fills its area with square tiles
 * of random traces, seeded per tile so that a repaint gives the same picture; the other draws four
 * fixed traces placed by shares of width and height. Neither painter keeps state between calls.
 */
import { type Painter, Painting } from './Painting.tsx'
import { randomBelow, seededRandom } from './random.ts'

const tile = 150
const step = 15
const teal = (opacity: number): string => `rgb(34 211 166 / ${opacity})`

function drawTrace(canvas: CanvasRenderingContext2D, left: number, top: number, random: () => number): void {
  // With the draws 3, 7, 2, 1, 1, 2 a trace starts 45 right of the tile's corner, bends at 105,
  // slopes to 135 and ends at 180, so it may run on into the next tile.
  const [column, row, first, slope, up, last] = [4, 8, 3, 2, 2, 3].map((count) => randomBelow(count, random)) as
    [number, number, number, number, number, number]
  const x = left + step * column
  const y = top + step * (row + 1)
  const bendX = x + step * (first + 2)
  // Used both across and down, which makes the slope 45 degrees.
  const rise = step * (slope + 1)
  const endY = up === 1 ? y - rise : y + rise
  const endX = bendX + rise + step * (last + 1)
  canvas.strokeStyle = teal(0.08)
  canvas.beginPath()
  canvas.moveTo(x, y)
  canvas.lineTo(bendX, y)
  canvas.lineTo(bendX + rise, endY)
  canvas.lineTo(endX, endY)
  canvas.stroke()
  canvas.fillStyle = teal(0.16)
  canvas.beginPath()
  canvas.arc(x, y, 2, 0, 2 * Math.PI)
  canvas.fill()
  canvas.strokeStyle = teal(0.14)
  canvas.beginPath()
  canvas.arc(endX, endY, 3.2, 0, 2 * Math.PI)
  canvas.stroke()
}

const circuitTracesPainter: Painter = (canvas, width, height) => {
  canvas.lineWidth = 1.2
  canvas.lineCap = 'round'
  for (let row = 0; row * tile < height; row++) {
    for (let column = 0; column * tile < width; column++) {
      // The second trace goes on with the same generator and so gets other numbers than the first.
      const random = seededRandom(row * 97 + column * 13 + 7)
      drawTrace(canvas, column * tile, row * tile, random)
      drawTrace(canvas, column * tile, row * tile, random)
    }
  }
}

const edgeTracesPainter: Painter = (canvas, width, height) => {
  // At most the height of the top trace, 0.18 of the whole, so that one never rises above the
  // upper edge.
  const rise = Math.min(0.18 * height, 14)
  canvas.strokeStyle = 'rgb(255 255 255 / 12%)'
  canvas.fillStyle = 'rgb(255 255 255 / 18%)'
  canvas.lineWidth = 1.2
  for (let trace = 0; trace < 4; trace++) {
    const x = width * (0.3 + 0.12 * trace)
    const y = height * (0.18 + 0.22 * trace)
    canvas.beginPath()
    canvas.moveTo(width, y)
    canvas.lineTo(x + 14, y)
    canvas.lineTo(x, y - rise)
    canvas.lineTo(x - 18, y - rise)
    canvas.stroke()
    canvas.beginPath()
    canvas.arc(x - 18, y - rise, 2, 0, 2 * Math.PI)
    canvas.fill()
  }
}

/** Faint circuit traces over a dark backdrop. Fills its positioned parent, as does the next one. */
export const CircuitTraces = () => <Painting paint={circuitTracesPainter} sharpness={2} />

/** Four faint traces that enter a card from the right. */
export const EdgeTraces = () => <Painting paint={edgeTracesPainter} sharpness={2} />
