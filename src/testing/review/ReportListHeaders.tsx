/*
 * Renders the headings around lists of reports: a day, the divider before handled ones, a summary
 * of one tester and the card above a tester's group. The two tester headings read facts such as
 * the last day or the name from the first report and count over the whole list. They fetch
 * nothing, so their figures cover just the reports passed in.
 */
import type { ReactNode } from 'react'
import {
  MdCalendarToday, MdCancel, MdCheckCircle, MdChevronRight, MdContentCopy, MdHourglassTop, MdLocalFireDepartment, MdPhoto,
} from 'react-icons/md'
import { formatDayKeyShort } from '../../core/formats.ts'
import { isAwaitingReview, isReportSuspect, isTodaysReport, type TestReport } from '../../records/report.ts'
import { Card } from '../../ui/controls/Card.tsx'
import { InfoChip } from '../../ui/controls/Chip.tsx'
import { SmallIconLabel } from '../../ui/controls/NoteLine.tsx'
import { PictureRow } from '../../ui/controls/PictureRow.tsx'
import { Avatar } from '../../ui/controls/ProfileAvatar.tsx'
import { useText } from '../../ui/strings.ts'
import { plural } from '../../ui/strings/english.ts'
import { reportColors } from './ReportBadges.tsx'
import styles from './ReportListHeaders.module.css'
import { countDays } from './reportRows.ts'

/**
 * The caller supplies the visible date as children; day only decides whether "Today · " goes in
 * front. The check needs no more of a report than its day.
 */
export function ReportDayHeader({ day, children }: { day: string; children: ReactNode }) {
  const t = useText()
  return (
    <h2 className={styles.day}>
      <MdCalendarToday />
      <span>{isTodaysReport({ day }) && t('Hôm nay · ', 'Today · ')}{children}</span>
    </h2>
  )
}

/** Between what awaits review and the rest. */
export function HandledReportsDivider({ count }: { count: number }) {
  const t = useText()
  return (
    <p className={styles.handled}>
      {t(`Đã xử lý · ${count} báo cáo`, `Handled · ${count} ${plural(count, 'report', 'reports')}`)}
    </p>
  )
}

/**
 * Neither order nor tester is checked here. In another order the last day and the streak would
 * come from an older report, and reports of mixed testers would all be counted under the first
 * one's name.
 */
interface TesterReportsProps {
  /** One tester's, the newest first. */
  reports: readonly TestReport[]
}

export function TesterReportsSummary({ reports, comparesPhotos }: TesterReportsProps & { comparesPhotos: boolean }) {
  const t = useText()
  // An empty list has no first entry, so nothing is drawn, and the code below can use newest
  // without further tests.
  const [newest] = reports
  if (!newest) return null
  const days = countDays(reports)
  const lastDay = formatDayKeyShort(newest.day)
  // Each figure is a pass of its own over the list with its own test, so one report may fall into
  // several.
  const count = (isCounted: (report: TestReport) => boolean) => reports.filter(isCounted).length
  const accepted = count(({ status }) => status === 'accepted')
  const pending = count(isAwaitingReview)
  // Rejected and voided reports go into one figure here, though they are separate statuses with
  // separate badges.
  const rejected = count(({ status }) => status === 'rejected' || status === 'invalid')
  // Overlaps with the figures above: a report with status "invalid" and verdict "duplicate" adds 1
  // to rejected and 1 here. The labels therefore need not add up to the number of reports.
  const similar = count((report) => isReportSuspect(report) || report.councilVerdict === 'duplicate')
  // Counts photos, not reports: reports with 2, 0 and 3 images make 5. The starting 0 is needed
  // because the sum is a number and not a report.
  const photos = reports.reduce((sum, { images }) => sum + images.length, 0)
  // Figures of 0 get no label, and a streak shows from 2 days on.
  return (
    <Card>
      <p className="title-small">
        {t(`${days} ngày có báo cáo · gần nhất ${lastDay}`, `${days} days with reports · last ${lastDay}`)}
      </p>
      <div className={styles.labels}>
        {newest.streakDay > 1 && (
          <SmallIconLabel icon={<MdLocalFireDepartment />} color={reportColors.pending}>
            {t(`Chuỗi ${newest.streakDay} ngày`, `${newest.streakDay}-day streak`)}
          </SmallIconLabel>
        )}
        {accepted > 0 && (
          <SmallIconLabel icon={<MdCheckCircle />} color={reportColors.accepted}>{t(`${accepted} đã duyệt`, `${accepted} accepted`)}</SmallIconLabel>
        )}
        {pending > 0 && (
          <SmallIconLabel icon={<MdHourglassTop />} color={reportColors.pending}>{t(`${pending} chờ duyệt`, `${pending} pending`)}</SmallIconLabel>
        )}
        {rejected > 0 && (
          <SmallIconLabel icon={<MdCancel />} color={reportColors.warning}>{t(`${rejected} từ chối`, `${rejected} rejected`)}</SmallIconLabel>
        )}
        {similar > 0 && (
          <SmallIconLabel icon={<MdContentCopy />} color={reportColors.warning}>
            {t(`${similar} nghi ảnh trùng`, `${similar} flagged as similar`)}
          </SmallIconLabel>
        )}
        {photos > 0 && (
          <SmallIconLabel icon={<MdPhoto />} color={reportColors.muted}>{t(`${photos} ảnh`, `${photos} photos`)}</SmallIconLabel>
        )}
      </div>
      {comparesPhotos && (
        <p className={styles.hint}>
          {t(
            'Ảnh xếp theo ngày để bạn tự so xem có khác nhau không. Bấm ảnh để phóng to.',
            'Photos lined up by day so you can judge whether they differ. Tap to enlarge.',
          )}
        </p>
      )}
    </Card>
  )
}

/** Above one tester's reports; opens all of them. */
export function TesterGroupHeader({ reports, onTap }: TesterReportsProps & { onTap: () => void }) {
  const t = useText()
  const [newest] = reports
  if (!newest) return null
  // Name and picture come from the newest report, so if they differ between reports the card shows
  // the latest.
  const { testerName, testerAvatar } = newest
  const days = countDays(reports)
  // With nothing pending the chip is left out; the number of all reports still stands below the
  // name.
  const pending = reports.filter(isAwaitingReview).length
  return (
    <Card className={styles.tester} label={testerName} onClick={onTap}>
      <PictureRow
        picture={<Avatar address={testerAvatar} name={testerName} radius={16} />}
        name={testerName}
        trailing={(
          <>
            {pending > 0 && <InfoChip accent label={t(`${pending} chờ duyệt`, `${pending} pending`)} />}
            <MdChevronRight />
          </>
        )}
      >
        <p className="body-small muted">
          {t(`${days} ngày · ${reports.length} báo cáo`, `${days} days · ${reports.length} reports`)}
        </p>
      </PictureRow>
    </Card>
  )
}
