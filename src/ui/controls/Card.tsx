import { clsx } from 'clsx'
import { useId, type CSSProperties, type ReactNode } from 'react'
import styles from './Card.module.css'

interface CardProps {
  children: ReactNode
  /** Makes the whole card a button; controls inside keep working. */
  onClick?: () => void
  /** The button's accessible name; without it the card's whole text. */
  label?: string
  /** Without inner padding, for cards that hold tiles or pictures. */
  flush?: boolean
  className?: string
  style?: CSSProperties
}

export function Card({ children, onClick, label, flush = false, className, style }: CardProps) {
  const id = useId()
  return (
    <div className={clsx(styles.card, !flush && styles.padded, className)} style={style}>
      {onClick !== undefined && (
        <button
          type="button"
          aria-label={label}
          aria-labelledby={label === undefined ? id : undefined}
          className={clsx('pressable', styles.touchArea)}
          onClick={onClick}
        />
      )}
      {onClick === undefined ? children : <div id={id} className={styles.content}>{children}</div>}
    </div>
  )
}
