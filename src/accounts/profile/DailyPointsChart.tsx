/*
 * Draws points per day as a row of bars that are also buttons, with a caption above and the first
 * day, the best gain and the last day below. `chartScale` sets one scale for all days, so the bars
 * can be compared. The only state is which bar is chosen, and the caption follows from it.
 */
import { clsx } from 'clsx'
import { useState, type CSSProperties } from 'react'
import { formatDayKeyShort } from '../../core/formats.ts'
import type { DailyPointsSummary } from '../../points/myHub.ts'
import { plural } from '../../ui/strings/english.ts'
import { type Translate, useText } from '../../ui/strings.ts'
import { barHeight, chartScale } from './chartScale.ts'
import styles from './DailyPointsChart.module.css'

/** One bar up for what a day earned, one down for what it lost; a tapped day tells its numbers. */
export function DailyPointsChart({ days }: { days: readonly DailyPointsSummary[] }) {
  const t = useText()
  const [selected, setSelected] = useState<number>()
  const first = days[0]
  const last = days.at(-1)
  // Only an empty list has no first or last day, so the scale below always gets at least one.
  if (!first || !last) return <p className={`muted ${styles.nothing}`}>{t('Chưa có dữ liệu', 'No data yet')}</p>
  const { mostEarned, mostLost, lossHeight } = chartScale(days)
  // Compared with `undefined` because index 0, the first day, is a valid choice.
  const chosen = selected === undefined ? undefined : days[selected]
  // Losses are negative numbers, hence the minus sign before they are measured. Without any loss
  // height the lower bars are left out. Tapping the chosen bar again clears the choice.
  return (
    <div>
      <p className={clsx('body-small', styles.caption, !chosen && 'muted')} aria-live="polite">
        {chosen ? dayText(t, chosen) : t('Bấm vào cột để xem chi tiết', 'Tap a bar for details')}
      </p>
      <div className={styles.bars} style={{ '--losses': `${lossHeight}px` } as CSSProperties}>
        {days.map((day, index) => (
          <button
            key={day.day} type="button" aria-label={dayText(t, day)} aria-pressed={index === selected}
            className={styles.day} onClick={() => setSelected(index === selected ? undefined : index)}
          >
            <span className={styles.earned} data-none={day.earned <= 0 || undefined} style={{ height: barHeight(day.earned, mostEarned, 90, 2) }} />
            <span className={styles.line} />
            {lossHeight > 0 && <span className={styles.lost} style={{ height: barHeight(-day.lost, mostLost, lossHeight, 0) }} />}
          </button>
        ))}
      </div>
      <p className={`body-small muted ${styles.footer}`}>
        <span>{formatDayKeyShort(first.day)}</span>
        <span>{t(`cao nhất +${mostEarned}/ngày`, `best +${mostEarned}/day`)}</span>
        <span>{formatDayKeyShort(last.day)}</span>
      </p>
    </div>
  )
}

/**
 * The loss brings its own minus sign: 12 earned, -3 lost and 1 report read "+12 · -3 · 1 report"
 * after the date.
 */
function dayText(t: Translate, { day, earned, lost, reports }: DailyPointsSummary): string {
  const count = t(`${reports} báo cáo`, `${reports} ${plural(reports, 'report', 'reports')}`)
  return `${formatDayKeyShort(day)}: +${earned} · ${lost} · ${count}`
}
