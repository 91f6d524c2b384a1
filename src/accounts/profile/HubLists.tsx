/*
 * Turns the member's hub statistics into sections of compact rows: testing counts, quota penalties
 * and points by source. Each exported component gets the translator from its hook and maps its
 * part of the statistics to HubRow objects, which HubRows draws with dividers between them. The
 * row builders are plain functions that take the translator as an argument, so they call no hooks
 * and can run inside a map.
 */
import { clsx } from 'clsx'
import { Fragment, type ReactNode } from 'react'
import { MdWarningAmber } from 'react-icons/md'
import { formatDayKeyShort } from '../../core/formats.ts'
import { ledgerReasonLabel } from '../../points/ledgerReason.ts'
import type { MyHubStats, QuotaPenaltyDay } from '../../points/myHub.ts'
import { SignedPoints } from '../../points/SignedPoints.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { Divider } from '../../ui/controls/Divider.tsx'
import { plural } from '../../ui/strings/english.ts'
import { type Translate, useAppStrings, useText } from '../../ui/strings.ts'
import styles from './hub.module.css'
import { HubSection } from './HubSection.tsx'

/**
 * The key must be unique within one list, as React tells the rows apart by it. An empty subtitle
 * is treated like a missing one.
 */
interface HubRow {
  key: string
  icon?: ReactNode
  title: string
  subtitle?: string
  value: ReactNode
}

/** Compact rows with a number at their end. */
const HubRows = ({ rows }: { rows: readonly HubRow[] }) => (
  <Card flush>
    {rows.map(({ key, icon, title, subtitle, value }, index) => (
      <Fragment key={key}>
        {index > 0 && <Divider />}
        <div className={styles.row}>
          {icon}
          <span>{title}{subtitle && <small>{subtitle}</small>}</span>
          <b>{value}</b>
        </div>
      </Fragment>
    ))}
  </Card>
)

export function TestingStats({ stats }: { stats: MyHubStats }) {
  const t = useText()
  return <HubRows rows={testingRows(t, stats)} />
}

/**
 * Builds the rows in the order in which they are shown. Their keys are fixed words, so a row keeps
 * its identity when the language or a count changes.
 */
function testingRows(t: Translate, stats: MyHubStats): HubRow[] {
  const { reportsRejected, reportsInvalid, reviewsRewarded, completionProofsApproved } = stats
  // Each part is either a text or false. With 2 rejected and 1 voided the subtitle becomes "2
  // rejected · 1 voided by council"; with both at zero nothing is left to join, and the empty text
  // shows no subtitle.
  const refused = [
    reportsRejected > 0 && t(`${reportsRejected} bị từ chối`, `${reportsRejected} rejected`),
    reportsInvalid > 0 && t(`${reportsInvalid} hội đồng hủy`, `${reportsInvalid} voided by council`),
  ]
  const rows: HubRow[] = [
    {
      key: 'valid', title: t('Báo cáo hợp lệ', 'Valid reports'), value: `${stats.reportsValid}/${stats.reportsTotal}`,
      subtitle: refused.filter((part) => part !== false).join(' · '),
    },
    {
      key: 'days', title: t('Ngày có test · app đã test', 'Days tested · apps tested'),
      value: `${stats.daysActive} · ${stats.appsTested}`,
    },
    { key: 'groups', title: t('Nhóm hoàn thành', 'Groups completed'), value: stats.groupsCompleted },
    {
      key: 'reviews', title: t('Đánh giá app đã viết', 'App reviews written'), value: stats.reviewsWritten,
      subtitle: reviewsRewarded >= 1 ? t(`${reviewsRewarded} được thưởng`, `${reviewsRewarded} rewarded`) : undefined,
    },
    { key: 'releases', title: t('Xác nhận cập nhật bản mới', 'Update confirmations'), value: stats.releasesConfirmed },
    {
      key: 'gifts', title: t('Điểm góp ý nhận · tặng', 'Feedback points received · given'),
      value: `+${stats.giftsReceived} · −${stats.giftsSent}`,
    },
  ]
  // Only a member with apps of their own gets this row; for others it would be a line of zeros
  // about something they don't do.
  if (stats.myApps > 0) {
    rows.push({
      key: 'apps', title: t('App của tôi · báo cáo nhận được', 'My apps · reports received'),
      value: `${stats.myApps} · ${stats.reportsReceived}`,
      subtitle: completionProofsApproved >= 1
        ? t(`${completionProofsApproved} chứng nhận hoàn thành`, `${completionProofsApproved} completion certificates`)
        : undefined,
    })
  }
  return rows
}

interface PenaltyHistoryProps {
  stats: MyHubStats
  /** How to win points back. */
  children: ReactNode
}

/**
 * The summary uses the count and the points that come with the statistics, not the length or sum
 * of the listed days, so the two can differ. The minus sign is written here, which means that
 * points is expected as a positive amount. The children appear even when no day is listed.
 */
export function PenaltyHistory({ stats: { penalties, penaltiesCount: count, penaltiesPoints: points }, children }: PenaltyHistoryProps) {
  const t = useText()
  return (
    <HubSection
      title={t('Lịch sử phạt quota', 'Quota penalty history')}
      summary={count === 0
        ? t('Chưa bị phạt lần nào 👍', 'No penalties yet 👍')
        : t(`${count} lần · tổng −${points} điểm`, `${count} ${plural(count, 'time', 'times')} · total −${points} points`)}
    >
      {children}
      {penalties.length > 0 && (
        // The server may tell the same unknown day twice, and the order never changes.
        <HubRows rows={penalties.map((penalty, index) => penaltyRow(t, penalty, String(index)))} />
      )}
    </HubSection>
  )
}

/**
 * The key comes from the caller, because the day can be undefined and so can't identify a row.
 */
function penaltyRow(t: Translate, penalty: QuotaPenaltyDay, key: string): HubRow {
  const { done, required, missing, percent, pointsCut } = penalty
  // The formatter is called only with a real day key; an unknown day becomes an empty text.
  const day = penalty.day === undefined ? '' : formatDayKeyShort(penalty.day)
  return {
    key,
    icon: <MdWarningAmber className={clsx('danger', styles.warning)} />,
    title: t(`${day} · thiếu ${missing} app (${done}/${required})`, `${day} · ${missing} apps short (${done}/${required})`),
    value: <span className="danger">−{pointsCut} ({percent}%)</span>,
  }
}

/** What brought and cost the most comes first. */
export function PointsBySource({ byReason }: { byReason: MyHubStats['byReason'] }) {
  const t = useText()
  const strings = useAppStrings()
  // Object.entries makes a new array, so the sort below doesn't reorder anything in the shared
  // statistics. A reason without a number counts as 0.
  const sources = Object.entries(byReason).map(([reason, points = 0]) => ({ reason, points }))
  // This return has to stay below the hooks above, which React needs to run in the same order on
  // every render.
  if (sources.length === 0) return null
  // Sorted by size regardless of sign: −50 comes before +30, and +30 before −10.
  sources.sort((a, b) => Math.abs(b.points) - Math.abs(a.points))
  return (
    <HubSection title={t('Điểm theo nguồn (mọi lúc)', 'Points by source (all time)')}>
      <HubRows
        rows={sources.map(({ reason, points }) => ({
          key: reason, title: ledgerReasonLabel({ reason, delta: 0 }, strings), value: <SignedPoints points={points} />,
        }))}
      />
    </HubSection>
  )
}
