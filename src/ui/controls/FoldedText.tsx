import { clsx } from 'clsx'
import { type ReactNode, useState } from 'react'
import styles from './FoldedText.module.css'

interface FoldedTextProps {
  children: ReactNode
  className?: string
}

/** Two lines of a long text leave room for what lies below; a tap shows the rest. */
export function FoldedText({ children, className }: FoldedTextProps) {
  const [isWhole, setIsWhole] = useState(false)
  return (
    <button type="button" aria-expanded={isWhole} className={clsx('pressable', styles.text, className)} onClick={() => setIsWhole(!isWhole)}>
      <span className={clsx(!isWhole && 'two-lines')}>{children}</span>
    </button>
  )
}
