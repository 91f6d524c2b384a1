import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import { tooltipProps } from './tooltip.ts'
import styles from './Tooltip.module.css'

interface TooltipProps {
  text: string
  /** Also shown on a plain tap, for things that do nothing else. */
  onTap?: boolean
  className?: string
  children: ReactNode
}

/** Explains something that isn't a button. `IconButton` explains itself. */
export function Tooltip({ text, onTap = false, className, children }: TooltipProps) {
  return (
    <span className={clsx(styles.anchor, className)} title={undefined} {...tooltipProps(text, { onTap })}>
      {children}
      <span className="visually-hidden">{text}</span>
    </span>
  )
}
