import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import { tooltipProps } from './tooltip.ts'
import styles from './Tooltip.module.css'

interface TooltipProps {
  text: string
  /** Also shown on a plain tap, for things that do nothing else. */
  onTap?: boolean
  /** The text says all that the children show: screen readers read it in their place. */
  isWhole?: boolean
  className?: string
  children: ReactNode
}

/** Explains something that isn't a button. `IconButton` explains itself. */
export function Tooltip({ text, onTap = false, isWhole = false, className, children }: TooltipProps) {
  return (
    <span
      className={clsx(styles.anchor, className)} {...(isWhole && { role: 'img', 'aria-label': text })}
      {...tooltipProps(text, { onTap })}
    >
      {children}
      {!isWhole && <span className="visually-hidden">{text}</span>}
    </span>
  )
}
