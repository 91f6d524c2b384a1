import { type CSSProperties, useEffect, useRef, useState } from 'react'
import goldBar from '../../assets/images/gold_bar.png'
import { useAnimationsActive } from '../activity.ts'
import { Tooltip } from '../controls/Tooltip.tsx'
import { useText } from '../strings.ts'
import styles from './GoldBarCountBadge.module.css'
import { randomBelow } from './random.ts'

const shineLength = 1500
const barSize = 12
const step = barSize + 5

function isOnScreen(element: Element | null): boolean {
  if (!element) return false
  const { left, top, right, bottom } = element.getBoundingClientRect()
  return right > 0 && bottom > 0 && left < innerWidth && top < innerHeight
}

/** Up to three gold bars that shine now and then. */
export function GoldBarCountBadge({ count }: { count: number }) {
  const t = useText()
  const bars = Math.min(3, Math.max(0, Math.trunc(count)))
  const row = useRef<HTMLSpanElement>(null)
  const active = useAnimationsActive() && bars > 0
  const [isShining, setIsShining] = useState(false)

  useEffect(() => {
    if (!active) return
    let timer: ReturnType<typeof setTimeout>
    const wait = (delay: number): void => {
      timer = setTimeout(() => {
        if (!isOnScreen(row.current)) return wait(4000 + randomBelow(8000))
        setIsShining(true)
        timer = setTimeout(() => {
          setIsShining(false)
          wait(4000 + randomBelow(8000))
        }, shineLength)
      }, delay)
    }
    wait(300 + randomBelow(5700))
    return () => {
      clearTimeout(timer)
      setIsShining(false)
    }
  }, [active])

  if (bars === 0) return null
  const places = Array.from({ length: bars }, (_, index) => index * step)
  const width = bars * step - 5
  // from where the slanting band leaves the row's corners
  const reach = (0.6 * width + barSize) / Math.hypot(0.6, 1) / 2 + 0.3 * barSize
  // only the bars light up: they are the mask of the light
  const mask = places.map(left => `url(${goldBar}) ${left}px 0 / ${barSize}px no-repeat`).join(', ')
  const text = t(
    `${bars} thỏi vàng · test liên tục dài ngày được thỏi vàng`,
    `Gold bars: ${bars} · test many days in a row to earn them`,
  )
  return (
    <Tooltip text={text} onTap>
      <span
        ref={row} className={styles.row}
        style={{ '--width': `${width}px`, '--reach': `${reach}px`, '--length': `${shineLength}ms` } as CSSProperties}
      >
        {places.map(left => <img key={left} src={goldBar} alt="" width={barSize} height={barSize} />)}
        {isShining && <span className={styles.shine} style={{ mask }} />}
      </span>
    </Tooltip>
  )
}
