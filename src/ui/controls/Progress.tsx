import { clsx } from 'clsx'
import type { CSSProperties } from 'react'
import { useText } from '../strings.ts'
import styles from './Progress.module.css'

interface ProgressRingProps {
  size?: number
  stroke?: number
  /** 0 to 1; without it the ring turns. */
  value?: number
  /** What it waits for lies outside the application and may take long: the page itself is complete. */
  isPatient?: boolean
  /** What goes on, for screen readers, unless a text beside it or its button says so. */
  label?: string
  className?: string
}

export function ProgressRing({ size = 36, stroke = 4, value, isPatient = false, label, className }: ProgressRingProps) {
  const radius = (size - stroke) / 2
  const length = 2 * Math.PI * radius
  const share = value === undefined ? 0.7 : Math.min(1, Math.max(0, value))
  return (
    <svg
      width={size}
      height={size}
      viewBox={`0 0 ${size} ${size}`}
      data-loading={(value === undefined && !isPatient) || undefined}
      {...(label === undefined
        ? { 'aria-hidden': true }
        : { role: 'progressbar', 'aria-label': label, 'aria-valuemin': 0, 'aria-valuemax': 1, 'aria-valuenow': value })}
      className={clsx(value === undefined && styles.turning, className)}
    >
      <circle
        cx={size / 2} cy={size / 2} r={radius} fill="none" stroke="currentColor" strokeWidth={stroke}
        strokeLinecap="round" strokeDasharray={`${length * share} ${length}`}
        transform={`rotate(-90 ${size / 2} ${size / 2})`}
      />
    </svg>
  )
}

/** A ring in the middle of the free space. */
export function Spinner() {
  const t = useText()
  return <div className={styles.spinner}><ProgressRing label={t('Đang tải…', 'Loading…')} /></div>
}

interface LinearProgressProps {
  /** What it measures, for screen readers. */
  label: string
  /** 0 to 1; without it the bar runs. */
  value?: number
  /** As in CSS. */
  color?: string
  thick?: boolean
}

export function LinearProgress({ label, value, color, thick = false }: LinearProgressProps) {
  const share = value === undefined ? undefined : Math.min(1, Math.max(0, value))
  return (
    <div
      role="progressbar" aria-label={label} aria-valuemin={0} aria-valuemax={1} aria-valuenow={share}
      className={clsx(styles.track, thick && styles.thick)} style={{ color }}
    >
      <div
        className={clsx(styles.fill, share === undefined && styles.running)}
        style={share === undefined ? undefined : { '--share': share } as CSSProperties}
      />
    </div>
  )
}
