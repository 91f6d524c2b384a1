import { clsx } from 'clsx'
import type { ComponentProps } from 'react'
import styles from './DotsButton.module.css'
import { tooltipProps } from './tooltip.ts'

interface DotsButtonProps extends Pick<ComponentProps<'button'>, 'ref' | 'onClick' | 'className' | 'children'> {
  /** Tooltip and accessible name: what is shown now. */
  label: string
}

/** Dots in a pill: each press leads on to the next of a few views. */
export const DotsButton = ({ label, className, ...button }: DotsButtonProps) => (
  <button type="button" aria-label={label} className={clsx('pressable', styles.button, className)} {...button} {...tooltipProps(label)} />
)
