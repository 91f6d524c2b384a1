/*
 * Renders one report as a card, from its header and photos down to the findings and the review
 * controls. The mode of the surrounding list chooses between the tester's own view and the
 * reviewing view, and the latter also loads the tester's other days. That one result feeds both
 * the photo timeline and the findings, so they work from the same reports. The card keeps no state
 * of its own: busy state and actions come from the list.
 */
import { useAtomValue } from 'jotai'
import { memo } from 'react'
import { MdPhoneAndroid } from 'react-icons/md'
import { appSettingsProvider } from '../../backend/settings.ts'
import { formatDayKeyShort } from '../../core/formats.ts'
import { isUiToggleOn, type ReportsMode } from '../../core/kinds.ts'
import { AppIcon } from '../../records/AppIcon.tsx'
import { appPagePath } from '../../records/appRules.ts'
import { hasOwnerResponse, type TestReport } from '../../records/report.ts'
import { Card } from '../../ui/controls/Card.tsx'
import { NoteLine } from '../../ui/controls/NoteLine.tsx'
import { Avatar } from '../../ui/controls/ProfileAvatar.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { type Translate, useText } from '../../ui/strings.ts'
import { reportColors, ReportFeedbackSection, ReportStatusBadge, TypingFlagChip } from './ReportBadges.tsx'
import { ReportControls } from './ReportControls.tsx'
import { ReportFindings } from './ReportFindings.tsx'
import { PhotoTimelineByDay, ReportImageStrip } from './ReportPhotos.tsx'
import { useReportDays } from './reportSources.ts'
import type { ReviewActions } from './reviewActions.ts'
import styles from './TestReportCard.module.css'

interface TestReportCardProps {
  report: TestReport
  /** Of the list that shows it. */
  mode: ReportsMode
  /**
   * True for this report's own pending action; it marks the article for assistive technology and
   * is passed on to the controls.
   */
  isBusy: boolean
  reviewBonus: number
  actions: ReviewActions
}

/**
 * memo compares props by identity, so a card skips rendering only while the list passes the same
 * report and actions objects.
 */
export const TestReportCard = memo(function TestReportCard({ report, mode, isBusy, reviewBonus, actions }: TestReportCardProps) {
  // Goes by the list's mode and not by report.isOwner, so 'app' and 'inbox' both get the timeline
  // and the device line.
  const isOwnerView = mode !== 'mine'
  // The hook has to run in each mode, so the flag turns it off instead of a condition around it.
  // For 'mine' it gives an empty list without a request, and a report that brought its prevDays
  // needs none either.
  const days = useReportDays(report, isOwnerView)
  // The atom is read before the toggle is tested, which keeps the hook order fixed between
  // renders.
  const showsDevice = isUiToggleOn(useAtomValue(appSettingsProvider), 'testerDevice')
  const { testerDevice: device = '', images, typingFlag } = report
  // Trimmed first, so a comment of nothing but spaces leaves no empty paragraph.
  const comment = report.comment?.trim() ?? ''
  return (
    <article aria-label={`${report.testerName} · ${report.appName}`} aria-busy={isBusy || undefined}>
      <Card className={styles.card}>
        <ReportHeader report={report} mode={mode} />
        {isOwnerView && showsDevice && device !== '' && (
          <NoteLine icon={<MdPhoneAndroid />} color={reportColors.muted}>{device}</NoteLine>
        )}
        {isOwnerView
          ? <PhotoTimelineByDay report={report} days={days} />
          : images.length > 0 && <ReportImageStrip report={report} others={[]} height={120} />}
        {comment !== '' && <p className={styles.comment}>{comment}</p>}
        {typingFlag && <TypingFlagChip flag={typingFlag} />}
        {hasOwnerResponse(report) && <ReportFeedbackSection report={report} />}
        <ReportFindings report={report} days={days.data ?? []} reviewBonus={reviewBonus} />
        <ReportControls report={report} isBusy={isBusy} actions={actions} />
      </Card>
    </article>
  )
})

/** Who sent the report; testers see which app it is about. */
function ReportHeader({ report, mode }: Pick<TestReportCardProps, 'report' | 'mode'>) {
  const t = useText()
  const { push } = useNavigation()
  const { appId, appName, appIcon, testerName, testerAvatar, status } = report
  // The tester's own list is told apart by app, the others by person; name and picture are
  // switched together so they can't disagree.
  const [name, picture] = mode === 'mine' ? [appName, appIcon] : [testerName, testerAvatar]
  const content = (
    <>
      <Avatar address={picture} name={name} radius={18} />
      <span className={styles.texts}>
        <span className={styles.title}>
          <span className="title-small two-lines">{name}</span>
          <ReportStatusBadge status={status} />
        </span>
        <span className="body-small muted">{subtitle(report, t)}</span>
        {mode === 'inbox' && <span className={styles.about}><AppIcon app={{ name: appName, iconUrl: appIcon, productionAt: undefined }} size={18} />{appName}</span>}
      </span>
    </>
  )
  // In the list of one app its page lies just below.
  if (mode === 'app') return <div className={styles.header}>{content}</div>
  // In the other two modes the whole header is a button that opens the app's page.
  return (
    <button type="button" className={`pressable ${styles.header}`} onClick={() => void push(appPagePath(appId))}>{content}</button>
  )
}

/**
 * Points are left out for an owner looking at somebody else's report. An owner who tested their
 * own app still sees them, because isMine is checked as well.
 */
function subtitle({ day, streakDay, pointsAwarded, isOwner, isMine }: TestReport, t: Translate): string {
  const date = formatDayKeyShort(day)
  const streak = t(`${date} · ngày ${streakDay} liên tục`, `${date} · streak day ${streakDay}`)
  if (isOwner && !isMine) return streak
  // Anything below 1 shows as a plain "0" without a sign, while 3 becomes "+3".
  const points = pointsAwarded < 1 ? '0' : `+${pointsAwarded}`
  return streak + t(` · ${points} điểm`, ` · ${points} points`)
}
