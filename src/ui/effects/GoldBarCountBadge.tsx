/*
 * Shows a row of gold bars and now and then sends a band of light across it. Bar positions, row
 * width and mask all derive from the clamped count. The effect cycles from a timer through
 * whenStill to the shine, then through whenStill to rest and a new timer. It changes the DOM
 * through refs, so a shine renders nothing again.
 */
import { type CSSProperties, useEffect, useRef } from 'react'
import goldBar from '../../assets/images/gold_bar.png'
import { useAnimationsActive } from '../activity.ts'
import { Tooltip } from '../controls/Tooltip.tsx'
import { useText } from '../strings.ts'
import { isOnScreen, whenStill } from '../sight.ts'
import { animate } from './animate.ts'
import styles from './GoldBarCountBadge.module.css'
import { randomBelow } from './random.ts'

const shineLength = 1500
const barSize = 12
const step = barSize + 5

/** A slanting band crosses the row, waits a little before it and crosses it again. */
function shineOver(band: HTMLElement, width: number): Animation {
  // Half the row's extent along the band's slanted path, plus 0.3 of a bar to clear the edge.
  // Three bars are 46 px wide, which gives about 20.6 px.
  const reach = (0.6 * width + barSize) / Math.hypot(0.6, 1) / 2 + 0.3 * barSize
  const [before, behind] = [-reach, reach].map((way) => `rotate(59deg) translateX(${way}px)`)
  // The doubled offset 0.46 makes the band jump back unseen. Each crossing takes 690 ms, with 120
  // ms between them.
  return animate(
    band, { transform: [before, behind, before, before, behind], offset: [0, 0.46, 0.46, 0.54, 1] }, { duration: shineLength },
  )
}

/** Up to three gold bars that shine now and then. */
export function GoldBarCountBadge({ count }: { count: number }) {
  const t = useText()
  // Fractions are cut off and the result is clamped: 2.9 gives 2, 7 gives 3 and -1 gives 0.
  const bars = Math.min(3, Math.max(0, Math.trunc(count)))
  const width = bars * step - 5
  const row = useRef<HTMLSpanElement>(null)
  const light = useRef<HTMLSpanElement>(null)
  const active = useAnimationsActive() && bars > 0

  useEffect(() => {
    const [place, lit] = [row.current, light.current]
    const band = lit?.firstElementChild as HTMLElement | null | undefined
    if (!active || !place || !lit || !band) return
    let timer: ReturnType<typeof setTimeout>
    let shine: Animation | undefined
    // Does nothing until whenStill has been called, so the cleanup can call it at any time.
    let callOff = (): void => undefined
    const wait = (delay: number): void => { timer = setTimeout(() => { callOff = whenStill(start) }, delay) }
    const rest = (): void => {
      lit.hidden = true
      wait(4000 + randomBelow(8000))
    }
    const start = (): void => {
      // Off the screen this shine is skipped, but the cycle goes on with a new wait.
      if (!isOnScreen(place)) return rest()
      lit.hidden = false
      shine = shineOver(band, width)
      shine.onfinish = () => { callOff = whenStill(rest) }
    }
    wait(300 + randomBelow(5700))
    // Whichever stage is pending ends here: the timer, the whenStill request or the shine. A
    // cancelled animation doesn't fire onfinish, so no new rest begins.
    return () => {
      clearTimeout(timer)
      callOff()
      shine?.cancel()
      lit.hidden = true
    }
  }, [active, width])

  if (bars === 0) return null
  const places = Array.from({ length: bars }, (_, index) => index * step)
  // only the bars light up: they are the mask of the light
  const mask = places.map((left) => `url(${goldBar}) ${left}px 0 / ${barSize}px no-repeat`).join(', ')
  const text = t(
    `${bars} thỏi vàng · test liên tục dài ngày được thỏi vàng`,
    `Gold bars: ${bars} · test many days in a row to earn them`,
  )
  return (
    <Tooltip isWhole onTap text={text}>
      <span ref={row} className={styles.row} style={{ '--width': `${width}px` } as CSSProperties}>
        {places.map((left) => <img key={left} src={goldBar} alt="" width={barSize} height={barSize} />)}
        {/* Only while it shines: a mask in every row of a list costs every frame. */}
        <span ref={light} hidden className={styles.light} style={{ WebkitMask: mask }}><i /></span>
      </span>
    </Tooltip>
  )
}
