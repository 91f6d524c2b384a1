/*
 * Shows a rating as five stars, either as one picture with a spoken label or, once `onChange` is
 * given, as a group of radio buttons. The caller holds the value in both forms.
 */
import { clsx } from 'clsx'
import { MdStar, MdStarBorder } from 'react-icons/md'
import { useText } from '../strings.ts'
import styles from './Stars.module.css'

interface StarsProps {
  /** 0 to 5; 0 is not rated. */
  value: number
  size?: number
  /** Given, the stars can be chosen. */
  onChange?: (value: number) => void
  disabled?: boolean
}

/**
 * The default of `size` reads `onChange`, so `onChange` has to stand before it in the pattern.
 */
export function Stars({ value, onChange, disabled = false, size = onChange ? 36 : 18 }: StarsProps) {
  const t = useText()
  const label = (count: number) => t(`${count} sao`, count === 1 ? '1 star' : `${count} stars`)
  // A star is filled only when fully reached: 3.5 fills three. At 0 no star is filled and no radio
  // is checked.
  const star = (count: number) => (count <= value ? <MdStar /> : <MdStarBorder />)
  if (!onChange) {
    return (
      <span role="img" aria-label={label(value)} className={styles.stars} style={{ fontSize: size }}>
        {[1, 2, 3, 4, 5].map((count) => <span key={count}>{star(count)}</span>)}
      </span>
    )
  }
  return (
    <span role="radiogroup" aria-label={t('Số sao', 'Stars')} className={styles.stars} style={{ fontSize: size }}>
      {[1, 2, 3, 4, 5].map((count) => (
        <label key={count} className={clsx('pressable', styles.choice)}>
          <input
            type="radio" className="visually-hidden" aria-label={label(count)} checked={count === value} disabled={disabled}
            onChange={() => onChange(count)}
          />
          {star(count)}
        </label>
      ))}
    </span>
  )
}
