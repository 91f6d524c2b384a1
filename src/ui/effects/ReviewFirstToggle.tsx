import { useId } from 'react'
import { useAnimationsActive } from '../activity.ts'
import { IconButton } from '../controls/IconButton.tsx'
import { useText } from '../strings.ts'
import styles from './ReviewFirstToggle.module.css'

const arrow = 'M12 3L20.500 12H15.500V20.500H8.500V12H3.500Z'

/** Closed bands that wave once over the arrow's width; one loop lifts them by their distance of 7. */
const waves = Array.from({ length: 6 }, (_, index) => {
  const top = index * 7 - 7
  const line = Array.from({ length: 25 }, (_point, x) => `${x} ${(top + 1.3 * Math.sin((2 * Math.PI * x) / 16)).toFixed(2)}`)
  const back = line.map(point => point.split(' ')).reverse().map(([x, y]) => `${x} ${(Number(y) + 1.6).toFixed(2)}`)
  return `M${[...line, ...back].join('L')}Z`
}).join('')

function ReviewFirstArrow({ isOn }: { isOn: boolean }) {
  const clip = useId()
  const active = useAnimationsActive()
  if (!isOn) return <svg viewBox="0 0 24 24" width={24} height={24} className={styles.off}><path d={arrow} /></svg>
  return (
    <svg viewBox="0 0 24 24" width={24} height={24} className={styles.on} data-moving={active}>
      <clipPath id={clip}><path d={arrow} /></clipPath>
      <path d={arrow} className={styles.glow} />
      <g clipPath={`url(#${clip})`}>
        <rect width={24} height={24} className={styles.base} />
        <rect x={8} width={8} height={24} className={styles.highlight} />
        <path d={waves} className={styles.waves} />
      </g>
      <path d={arrow} className={styles.outline} />
      <path d={arrow} className={styles.edge} />
    </svg>
  )
}

/** Puts the reports that still await review first. */
export function ReviewFirstToggle({ isOn, onToggle }: { isOn: boolean; onToggle: () => void }) {
  const t = useText()
  const label = isOn
    ? t('Tắt đưa báo cáo chờ duyệt lên đầu', 'Stop showing reports awaiting review first')
    : t('Đưa báo cáo chờ duyệt lên đầu', 'Show reports awaiting review first')
  return <IconButton icon={<ReviewFirstArrow isOn={isOn} />} label={label} selected={isOn} onClick={onToggle} />
}
