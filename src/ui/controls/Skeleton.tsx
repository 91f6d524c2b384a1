/*
 * Draws placeholder bars in the rough shape of content that is still loading: a card, a list or a
 * detail page. The list and the detail page each wrap their bars in a single pulse scope, which
 * hides them from screen readers and carries the one attribute that tells whether animations run.
 * `SkeletonCard` brings no scope of its own and relies on the one around it. Sizes are fixed
 * numbers, so nothing here waits for data.
 */
import type { CSSProperties, ReactNode } from 'react'
import { useAnimationsActive } from '../activity.ts'
import { Card } from './Card.tsx'
import styles from './Skeleton.module.css'

/** All bars below it pulse together. */
const SkeletonPulseScope = ({ children }: { children: ReactNode }) => (
  <div aria-hidden className={styles.scope} data-pulsing={useAnimationsActive() || undefined}>{children}</div>
)

interface SkeletonBarProps {
  /** As wide as the parent allows without it. */
  width?: number
  height: number
  radius?: number
}

/**
 * An omitted `width` stays undefined, which React leaves out of the inline style, so the
 * stylesheet decides.
 */
const SkeletonBar = ({ width, height, radius = 6 }: SkeletonBarProps) => (
  <div data-loading className={styles.bar} style={{ width, height, borderRadius: radius }} />
)

export const SkeletonCard = ({ height }: { height: number }) => (
  <Card flush className={styles.card} style={{ height }}>
    <SkeletonBar width={160} height={16} />
    <SkeletonBar height={8} radius={4} />
    <SkeletonBar width={240} height={11} />
  </Card>
)

interface SkeletonListProps {
  count?: number
  /** Starts with a larger card. */
  header?: boolean
  /** Side of the square at the start of each row. */
  leadingSize?: number
  /** As in CSS; by default that of a page's content. */
  padding?: CSSProperties['padding']
}

/**
 * The text widths repeat every three rows, 140, 170 and 200 pixels, so that the list looks less
 * uniform. The corner radius follows the square: a `leadingSize` of 40 gives 10. Index keys are
 * enough because the rows hold no state.
 */
export const SkeletonList = ({ count = 6, header = false, leadingSize = 40, padding }: SkeletonListProps) => (
  <SkeletonPulseScope>
    <div className={styles.list} style={{ padding }}>
      {header && <div className={styles.header}><SkeletonCard height={120} /></div>}
      {Array.from({ length: count }, (_, row) => (
        <Card key={row} flush className={styles.row}>
          <SkeletonBar width={leadingSize} height={leadingSize} radius={leadingSize / 4} />
          <div className={styles.texts}>
            <SkeletonBar width={140 + 30 * (row % 3)} height={14} />
            <SkeletonBar width={90} height={11} />
            <SkeletonBar width={200} height={10} />
          </div>
        </Card>
      ))}
    </div>
  </SkeletonPulseScope>
)

export const SkeletonDetailPage = () => (
  <SkeletonPulseScope>
    <div className={styles.detail}>
      <div className={styles.title}>
        <SkeletonBar width={64} height={64} radius={16} />
        <div className={styles.texts}>
          <SkeletonBar width={180} height={18} />
          <SkeletonBar width={120} height={12} />
        </div>
      </div>
      <SkeletonCard height={96} />
      <SkeletonCard height={140} />
      <SkeletonCard height={96} />
    </div>
  </SkeletonPulseScope>
)
