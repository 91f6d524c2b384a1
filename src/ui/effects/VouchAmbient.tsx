import { type CSSProperties, useRef, useState } from 'react'
import { useReducedMotion } from '../activity.ts'
import { useSize } from './useSize.ts'
import styles from './VouchAmbient.module.css'

interface ChainProps {
  from: readonly [number, number]
  to: readonly [number, number]
  /** The shorter side of the box: every measure follows it. */
  unit: number
}

function Chain({ from, to, unit }: ChainProps) {
  const [dx, dy] = [to[0] - from[0], to[1] - from[1]]
  const link = 0.13 * unit
  const gap = 0.78 * link
  const count = Math.floor(Math.hypot(dx, dy) / gap) + 1
  const turn = (Math.atan2(dy, dx) * 180) / Math.PI
  return (
    <g transform={`translate(${from[0]} ${from[1]}) rotate(${turn})`}>
      {Array.from({ length: count }, (_, index) => index % 2 === 0
        ? <rect key={index} x={index * gap - link / 2} y={-0.28 * link} width={link} height={0.56 * link} rx={0.28 * link} strokeWidth={0.2 * link} className={styles.link} />
        : <path key={index} d={`M${index * gap - 0.42 * link} 0h${0.84 * link}`} strokeWidth={0.26 * link} className={styles.bar} />)}
    </g>
  )
}

/** In units of the shorter side, around the middle of the lock. The bow is as wide as its legs stand apart. */
const Padlock = () => (
  <>
    <path
      d="M-.1054 -.027V-.135M.1054 -.027V-.135M-.1054 -.135A.1054 .105 0 0 1 .1054 -.135"
      strokeWidth={0.05} className={styles.shackle}
    />
    <rect x={-0.135} y={-0.1295} width={0.27} height={0.34} rx={0.04} className={styles.body} />
    <circle cy={0.0216} r={0.028} className={styles.keyhole} />
    <rect x={-0.009} y={0.024} width={0.018} height={0.06} className={styles.keyhole} />
  </>
)

/** Two chains and a padlock over a locked panel; they drop in once when `animate` is set. Fills its positioned parent. */
export function VouchAmbient({ animate = false, faint = false }: { animate?: boolean; faint?: boolean }) {
  const ref = useRef<HTMLDivElement>(null)
  const size = useSize(ref)
  const [isLocked, setIsLocked] = useState(!animate)
  // For good: nothing drops later, when motion is wanted again.
  if (useReducedMotion() && !isLocked) setIsLocked(true)
  const unit = size ? Math.min(size.width, size.height) : 0
  return (
    <div
      ref={ref} aria-hidden className={styles.ambient} data-animate={!isLocked} data-faint={faint}
      style={{ '--unit': `${unit}px` } as CSSProperties}
    >
      {size && (
        <svg width={size.width} height={size.height}>
          <g className={styles.first}>
            <Chain unit={unit} from={[0.06 * size.width, 0.1 * size.height]} to={[0.94 * size.width, 0.9 * size.height]} />
          </g>
          <g className={styles.second}>
            <Chain unit={unit} from={[0.94 * size.width, 0.1 * size.height]} to={[0.06 * size.width, 0.9 * size.height]} />
          </g>
          <g transform={`translate(${size.width / 2} ${size.height / 2 + 0.06 * unit}) scale(${unit})`}>
            <g className={styles.lock} onAnimationEnd={() => setIsLocked(true)}><Padlock /></g>
          </g>
        </svg>
      )}
    </div>
  )
}
