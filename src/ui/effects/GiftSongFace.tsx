import { useState } from 'react'
import styles from './GiftSongFace.module.css'

/** The round golden face of the gift-song button. A shine passes over it once when it is first shown. */
export function GiftSongFace({ isPlaying, size = 30 }: { isPlaying: boolean; size?: number }) {
  // kept, the shine would pass again whenever a hidden page comes back
  const [hasShone, setHasShone] = useState(false)
  return (
    <span className={styles.face} style={{ width: size, height: size }}>
      <span className={styles.disc} />
      <svg viewBox="-50 -50 100 100" aria-hidden className={styles.symbol}>
        {isPlaying
          ? <rect x={-15.5} y={-15.5} width={31} height={31} rx={4} />
          : <path d="M-14.800 -22.500L24.200 0L-14.800 22.500Z" strokeLinejoin="round" />}
      </svg>
      {!hasShone && <span className={styles.shine} onAnimationEnd={() => setHasShone(true)} />}
    </span>
  )
}
