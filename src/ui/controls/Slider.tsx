/*
 * Wraps a native range input whose value belongs to the caller: `onChange` reports each movement,
 * `onChangeEnd` the value once a pointer or key is released. The filled part reaches the
 * stylesheet as `--share`, from 0 to 1: 30 between 20 and 40 gives 0.5. Equal bounds give 0
 * instead of a division by zero.
 */
import type { CSSProperties } from 'react'
import styles from './Slider.module.css'

interface SliderProps {
  label: string
  value: number
  min?: number
  max?: number
  step?: number
  disabled?: boolean
  onChange: (value: number) => void
  /** After the thumb was let go. */
  onChangeEnd?: (value: number) => void
}

export const Slider = ({
  label, value, min = 0, max = 100, step = 1, disabled = false, onChange, onChangeEnd,
}: SliderProps) => (
  <input
    type="range" aria-label={label} className={styles.slider} min={min} max={max} step={step} value={value}
    disabled={disabled}
    style={{ '--share': max === min ? 0 : (value - min) / (max - min) } as CSSProperties}
    onChange={(event) => onChange(event.target.valueAsNumber)}
    onPointerUp={(event) => onChangeEnd?.(event.currentTarget.valueAsNumber)}
    onKeyUp={(event) => onChangeEnd?.(event.currentTarget.valueAsNumber)}
  />
)
