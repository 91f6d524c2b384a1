import type { CSSProperties, ReactNode } from 'react'
import { sigmaOfRadius } from '../effects/glowSprites.ts'
import { useText } from '../strings.ts'
import styles from './ProductionBadge.module.css'
import { Tooltip } from './Tooltip.tsx'

const clamp = (value: number, lowest: number, highest: number) => Math.min(highest, Math.max(lowest, value))
/** The dot is drawn smaller than its nominal size. */
const drawnShare = 0.7

interface ProductionBadgeProps {
  size: number
  /** By default the colour of cards. */
  ringColor?: string
}

/** A green light: the app is live in the store. */
export function ProductionBadge({ size, ringColor }: ProductionBadgeProps) {
  const t = useText()
  const nominal = size / drawnShare
  return (
    <Tooltip isWhole text={t('Đã lên production trên Google Play', 'Live on Google Play (production)')} onTap>
      <span
        className={styles.badge}
        style={{
          width: size, height: size, borderWidth: clamp(0.09 * nominal, 0.75, 1.5), borderColor: ringColor,
          '--blur': `${2 * sigmaOfRadius(0.2 * nominal)}px`, '--spread': `${0.03 * nominal}px`,
        } as CSSProperties}
      />
    </Tooltip>
  )
}

interface ProductionCornerBadgeProps {
  live: boolean
  iconSize: number
  /** The icon is a circle, and the badge sits on its edge. */
  round?: boolean
  ringColor?: string
  children: ReactNode
}

/** An app's icon with the green light at its lower right corner. */
export function ProductionCornerBadge({ live, iconSize, round = false, ringColor, children }: ProductionCornerBadgeProps) {
  if (!live) return children
  const size = drawnShare * clamp(0.3 * iconSize, 11, 18)
  const offset = round ? 0.146 * iconSize - size / 2 : -0.3 * size
  return (
    <span className={styles.icon}>
      {children}
      <span className={styles.corner} style={{ right: offset, bottom: offset }}>
        <ProductionBadge size={size} ringColor={ringColor} />
      </span>
    </span>
  )
}
