import { useAnimationsActive } from '../activity.ts'
import { IconButton } from '../controls/IconButton.tsx'
import { useText } from '../strings.ts'
import styles from './ReviewFirstToggle.module.css'

const arrow = 'M12 3L20.500 12H15.500V20.500H8.500V12H3.500Z'

/** Closed bands, 7 apart, that wave once every 16: moved by so much, they look the same. */
const waves = Array.from({ length: 6 }, (_, index) => {
  const top = Array.from({ length: 41 }, (_point, x) => [x, index * 7 + 1.3 * Math.sin((2 * Math.PI * x) / 16)] as const)
  const bottom = top.map(([x, y]) => [x, y + 1.6] as const).reverse()
  return `M${[...top, ...bottom].map(([x, y]) => `${x} ${y.toFixed(2)}`).join('L')}Z`
}).join('')

function ReviewFirstArrow({ isOn }: { isOn: boolean }) {
  const active = useAnimationsActive()
  if (!isOn) return <svg viewBox="0 0 24 24" width={24} height={24} className={styles.off}><path d={arrow} /></svg>
  // each moving part is a layer of its own, which moves without being painted again
  return (
    <span className={styles.on} data-moving={active}>
      <svg viewBox="0 0 24 24" className={styles.glow}><path d={arrow} /></svg>
      <span className={styles.inside} style={{ clipPath: `path('${arrow}')` }}>
        <svg viewBox="0 0 40 40" className={styles.waves}><path d={waves} /></svg>
      </span>
      <svg viewBox="0 0 24 24" className={styles.outline}><path d={arrow} /><path d={arrow} className={styles.edge} /></svg>
    </span>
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
