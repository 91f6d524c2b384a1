/*
 * Lights a picture through a fragment shader whose uniforms are worked out anew from the elapsed
 * seconds. Sums of sines with different speeds move the light and make it flicker, and a flare
 * kept in a closure adds a burst at random intervals. With reduced motion, constant uniforms take
 * the place of the moving ones.
 */
import { useState } from 'react'
import judge from '../../assets/images/nguoi_phan_xu.webp'
import { useReducedMotion } from '../activity.ts'
import { clampShare } from './curves.ts'
import { loadOnce, ShaderView } from './ShaderView.tsx'
import type { Uniforms } from './shaderProgram.ts'
import styles from './ShaderViews.module.css'

/**
 * The shader source and the decoded picture are fetched side by side, and the view gets them
 * together.
 */
const loadCandlelightAssets = loadOnce(async () => {
  const image = new Image()
  image.src = judge
  const [{ default: source }] = await Promise.all([import('../../assets/shaders/candlelight.frag?raw'), image.decode()])
  return { source, image }
})

/** A moment in which the candle burns higher, in seconds. */
interface Flare {
  readonly start: number
  readonly length: number
}

/** The brightness of a flickering candle, from 0 to 1. */
function candleFlickerLevel(time: number, flare: Flare): number {
  // The calm part stays between 0.29 and 0.61. A flare adds half a sine wave on top: with start
  // 1.2 and length 0.9, time 1.65 gives share 0.5, the peak, which adds 0.2 to 0.6.
  const { sin, PI } = Math
  const calm = 0.45 + 0.07 * sin(2.1 * time) + 0.05 * sin(5.3 * time + 1.3) + 0.04 * sin(11.7 * time + 0.7)
  const share = (time - flare.start) / flare.length
  if (share < 0 || share > 1) return clampShare(calm)
  return clampShare(calm + sin(PI * share) * (0.4 + 0.12 * sin(31 * time) + 0.08 * sin(19 * time + 2)))
}

/** Where the candle is, in pixels of the picture. */
function candleAt(time: number, flare: Flare): Uniforms {
  const { sin } = Math
  return {
    light: [
      430 + 230 * sin(0.31 * time) + 70 * sin(0.77 * time + 1) + 6 * sin(13 * time),
      360 + 110 * sin(0.23 * time + 2) + 40 * sin(0.61 * time) + 4 * sin(17 * time + 1),
    ],
    radius: [370 + 50 * sin(0.19 * time + 0.5)],
    intensity: [2.4 * (0.65 + 0.5 * candleFlickerLevel(time, flare))],
  }
}

const stillCandle: Uniforms = { light: [200, 380], radius: [380], intensity: [2.1] }

/** A candle that flares up now and then. */
function lightCandle(): (time: number) => Uniforms {
  let flare: Flare = { start: 1.2, length: 0.9 }
  return (time) => {
    // The next flare is drawn once the last one is over. It begins 2.5 to 7 seconds from now, and
    // until then its share is negative, which leaves the calm flicker.
    if (time > flare.start + flare.length) {
      flare = { start: time + 2.5 + 4.5 * Math.random(), length: 0.5 + 0.9 * Math.random() }
    }
    return candleAt(time, flare)
  }
}

/** The judge's picture in the light of a candle that wanders through the room. */
export function CandleLightView() {
  // React calls lightCandle once and keeps the function it returns, so the flare survives new
  // renders.
  const [burningCandle] = useState(lightCandle)
  const reducedMotion = useReducedMotion()
  return (
    <div className={styles.candle}>
      <ShaderView
        name="candlelight" load={loadCandlelightAssets} className={styles.canvas}
        fallback={<img src={judge} alt="" />}
        uniforms={(seconds, image) => ({
          picture: [image?.naturalWidth ?? 1, image?.naturalHeight ?? 1],
          ...(reducedMotion ? stillCandle : burningCandle(seconds)),
        })}
      />
    </div>
  )
}
