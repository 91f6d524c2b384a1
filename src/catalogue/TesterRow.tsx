/*
 * Draws the row by which an app's owner judges one tester, and hands that tester back when the row
 * is tapped. A line of text tells the history: installation, number of reports, last report. The
 * chips below tell the present state: tested today or days missed, streak, reports waiting for
 * review. Both read the same record, and the rule for who counts as inactive comes from
 * testerStatus.ts, so the faded card and the red chip agree.
 */
import { clsx } from 'clsx'
import { memo, type ReactNode } from 'react'
import { MdCheckCircle, MdChevronRight, MdHourglassTop, MdLocalFireDepartment, MdSchedule } from 'react-icons/md'
import { formatDayKeyShort, formatDayMonth } from '../core/formats.ts'
import type { AppTester } from '../records/appRecords.ts'
import { Badge } from '../ui/controls/Badge.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { PictureRow } from '../ui/controls/PictureRow.tsx'
import { Avatar } from '../ui/controls/ProfileAvatar.tsx'
import { type Translate, useText } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import styles from './TesterRow.module.css'
import { daysWithoutReport, isInactiveTester } from './testerStatus.ts'

interface TesterRowProps {
  tester: AppTester
  /**
   * Should stay the same function between renders: the row is memoized, and a new function each
   * time would draw every row again.
   */
  onTap: (tester: AppTester) => void
}

/** One tester of an app, as its owner sees them. Who stopped testing fades. */
export const TesterRow = memo(function TesterRow({ tester, onTap }: TesterRowProps) {
  const t = useText()
  return (
    <Card
      label={tester.displayName} className={clsx(isInactiveTester(tester) && styles.inactive)}
      onClick={() => onTap(tester)}
    >
      <PictureRow
        picture={(
          <Badge value={tester.pendingCount}>
            <Avatar address={tester.avatarUrl} name={tester.displayName} radius={22} />
          </Badge>
        )}
        name={tester.displayName}
        trailing={<MdChevronRight />}
      >
        <p className="body-small muted">{metaLine(tester, t)}</p>
        <TesterChips tester={tester} />
      </PictureRow>
    </Card>
  )
})

/**
 * Joins the parts that apply: three reports, the last on 3 July and none today, give 'Installed
 * 01/07 · 3 reports · last 03/07'.
 */
function metaLine(tester: AppTester, t: Translate): string {
  const installedOn = formatDayMonth(tester.installedAt)
  const { reportsTotal: count, lastReportDay } = tester
  const parts = [
    t(`Cài ${installedOn}`, `Installed ${installedOn}`),
    count === 0
      ? t('chưa báo cáo', 'no reports yet')
      : t(`${count} báo cáo`, `${count} ${plural(count, 'report', 'reports')}`),
  ]
  // Left out when the tester has tested today, since the chip below already says so.
  if (lastReportDay !== undefined && !tester.testedToday) {
    parts.push(t('gần nhất ', 'last ') + formatDayKeyShort(lastReportDay))
  }
  return parts.join(' · ')
}

/**
 * Tested today takes the place of the days without a report, so the two chips never stand
 * together. The streak and pending chips are decided separately and can join either.
 */
function TesterChips({ tester }: { tester: AppTester }) {
  const t = useText()
  // A count of 0 gives no chip, as for somebody who has only just installed the app.
  const days = daysWithoutReport(tester)
  const { streakDay, pendingCount } = tester
  return (
    <div className={styles.chips}>
      {tester.testedToday
        ? <TesterRowChip icon={<MdCheckCircle />} color="var(--primary)" label={t('Đã test hôm nay', 'Tested today')} />
        : days > 0 && (
          <TesterRowChip
            icon={<MdSchedule />} color={isInactiveTester(tester) ? 'var(--error)' : 'var(--on-surface-variant)'}
            label={t(`${days} ngày không báo cáo`, `${days} ${plural(days, 'day', 'days')} without reports`)}
          />
        )}
      {streakDay > 1 && (
        <TesterRowChip
          icon={<MdLocalFireDepartment />} color="var(--tertiary)" label={t(`Chuỗi ${streakDay} ngày`, `${streakDay}-day streak`)}
        />
      )}
      {pendingCount > 0 && (
        <TesterRowChip
          icon={<MdHourglassTop />} color="var(--tertiary)" label={t(`${pendingCount} chờ duyệt`, `${pendingCount} pending review`)}
        />
      )}
    </div>
  )
}

/**
 * The color is set on the whole chip, so the label takes it too, as does an icon drawn in the
 * current text color.
 */
const TesterRowChip = ({ icon, color, label }: { icon: ReactNode; color: string; label: string }) => (
  <span className={styles.chip} style={{ color }}>{icon}{label}</span>
)
