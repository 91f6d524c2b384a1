/*
 * Decides what the viewer of an app's page can do next. An app on its owner's device, or one that
 * isn't active, ends in a plain card. Otherwise there is a button to test, then either the next
 * step or the report that was sent, and corrections below. TesterStatusBlock settles once whether
 * today's test is still open, and the parts below rely on it. The buttons drawn here take their
 * busy state from the page, whose runAppPageAction also runs the removal of the installed mark.
 */
import type { ReactNode } from 'react'
import {
  MdAddPhotoAlternate, MdBlock, MdCancel, MdContentCopy, MdDownload, MdDownloadDone, MdGavel, MdHistory, MdOutlineCheckCircle,
  MdPauseCircleOutline, MdPhonelinkOff, MdUndo, MdWarningAmber,
} from 'react-icons/md'
import { useEnsureGuestSession } from '../../accounts/guestSession.ts'
import { useAppPage } from '../../catalogue/appPage.ts'
import { appStatusLabel } from '../../catalogue/AppStatusChip.tsx'
import { pathTo } from '../../core/paths.ts'
import type { AppListing } from '../../records/appListing.ts'
import { appReportRoute, appReportsPath } from '../../records/appRules.ts'
import { hasOwnerResponse, type TestReport } from '../../records/report.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { Chip } from '../../ui/controls/Chip.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { ReportFeedbackSection, ReportStatusBadge } from '../review/ReportBadges.tsx'
import { unmarkInstalled, useConfirmInstalled } from './installedMark.ts'
import { TestAppButton } from './TestAppButton.tsx'
import styles from './TesterStatusBlock.module.css'
import { modeTexts, reportLine, stepLine, submitLabel, type TesterMode } from './testerTexts.ts'

interface TesterStatusBlockProps {
  app: AppListing
  /**
   * Anything but 'member' gets an introduction above the test button, and 'guest' gets no link to
   * earlier reports.
   */
  mode: TesterMode
  /** For members, who may say that they can't download the app, and take that back. */
  onCantDownload?: () => void
  /**
   * When it is left out, no chip to take the statement back is drawn.
   */
  onWithdrawCantDownload?: () => void
}

/** On an app's page: where the viewer stands with today's test, and the next step. */
export function TesterStatusBlock({ app, mode, onCantDownload, onWithdrawCantDownload }: TesterStatusBlockProps) {
  const t = useText()
  const { runAppPageAction } = useAppPage()
  // Checked before the status, so someone on the owner's device reads this reason even when the
  // app isn't active.
  if (app.sameDeviceAsOwner) {
    return (
      <StatusCard icon={<MdPhonelinkOff />} title={t('Cùng thiết bị với chủ app', 'Same device as the app owner')}>
        {t('Bạn không được tính là tester của app này.', 'You don’t count as a tester for this app.')}
      </StatusCard>
    )
  }
  if (app.status !== 'active') {
    return (
      <StatusCard icon={<MdPauseCircleOutline />} title={appStatusLabel(app, t)}>
        {t('App hiện không nhận tester.', 'This app isn’t accepting testers right now.')}
      </StatusCard>
    )
  }
  // From here on the app is active, so neither NextStep nor Corrections looks at its status again.
  const report = app.myReport
  // A rejected report may be sent again and counts as open; a 'suspect' or 'invalid' one counts as
  // sent. As both values are const, TypeScript concludes from isOpen that the report is set where
  // SubmittedReport receives it.
  const isOpen = !report || report.status === 'rejected'
  // Serves two places: the test button, for a phone without the app, and the chip by which the
  // user says so.
  const unmark = () => void runAppPageAction(() => unmarkInstalled(app.id))
  return (
    <Card className={styles.block}>
      {mode !== 'member' && (
        <div>
          <p className="title-medium">{t(...modeTexts[mode].title)}</p>
          <p className={styles.text}>{t(...modeTexts[mode].text)}</p>
        </div>
      )}
      <TestAppButton app={app} onUninstalled={unmark} />
      {isOpen ? <NextStep app={app} mode={mode} /> : <SubmittedReport app={app} mode={mode} report={report} />}
      <Corrections
        app={app} isOpen={isOpen} onNotInstalled={unmark}
        onCantDownload={mode === 'member' ? onCantDownload : undefined}
        onWithdrawCantDownload={mode === 'member' ? onWithdrawCantDownload : undefined}
      />
    </Card>
  )
}

interface StatusLineProps {
  icon: ReactNode
  danger?: boolean
  children: ReactNode
}

/**
 * React leaves out an attribute that is undefined but writes false as the text "false", which a
 * selector for [data-danger] would match. Hence the undefined for a line without danger.
 */
const StatusLine = ({ icon, danger = false, children }: StatusLineProps) => (
  <p className={styles.line} data-danger={danger || undefined}>{icon}<span>{children}</span></p>
)

const StatusCard = ({ icon, title, children }: { icon: ReactNode; title: string; children: ReactNode }) => (
  <Card className={styles.status}>
    {icon}
    <div>
      <p className="title-small">{title}</p>
      <p className={styles.text}>{children}</p>
    </div>
  </Card>
)

/** Install the app, or report on it: for the first time today, or again after a rejection. */
function NextStep({ app, mode }: { app: AppListing; mode: TesterMode }) {
  const t = useText()
  const { busy } = useAppPage()
  const { push } = useNavigation()
  const ensureGuestSession = useEnsureGuestSession()
  const confirmInstalled = useConfirmInstalled(app)
  // The form opens only after ensureGuestSession has answered true; otherwise the user stays on
  // this page.
  const submit = async () => { if (await ensureGuestSession()) void push(appReportRoute(app.id)) }
  // Holds only because this is drawn while the test is open: a report that exists here must then
  // be a rejected one.
  const isRejected = app.myReport !== undefined
  // The first match wins, so a rejected report on an installed app shows the cross and not the
  // finished download.
  const icon = isRejected ? <MdCancel /> : app.installedByMe ? <MdDownloadDone /> : app.blockedByMe ? <MdBlock /> : <MdDownload />
  // After a rejection the form can be reached even if the installed mark is gone. Without a
  // report, the mark has to be set first.
  return (
    <>
      <StatusLine icon={icon} danger={isRejected}>{stepLine(app, mode, t)}</StatusLine>
      {isRejected || app.installedByMe
        ? (
          <Button icon={<MdAddPhotoAlternate />} busy={busy} onClick={() => void submit()}>{submitLabel(app, mode, t)}</Button>
        )
        : (
          <Button icon={<MdDownloadDone />} busy={busy} onClick={() => void confirmInstalled()}>
            {t('Xác nhận đã cài/Cài đặt', 'Confirm installed / Install')}
          </Button>
        )}
    </>
  )
}

interface SubmittedReportProps {
  app: AppListing
  mode: TesterMode
  /**
   * Never a rejected one: TesterStatusBlock sends those to NextStep.
   */
  report: TestReport
}

function SubmittedReport({ app, mode, report }: SubmittedReportProps) {
  const t = useText()
  const { busy } = useAppPage()
  const { push } = useNavigation()
  const { councilCaseId: caseId, status, maxSimilarity } = report
  // Both statuses change the icon, but the warning with the percentage is for 'suspect' alone.
  const isDoubted = status === 'suspect' || status === 'invalid'
  // The council button depends on the case id only, so it stays after the vote; councilOpen just
  // picks its label.
  return (
    <>
      <StatusLine icon={isDoubted ? <MdContentCopy className={styles.doubted} /> : <MdOutlineCheckCircle className={styles.done} />}>
        {reportLine(report, t)}
        <span className={styles.badge}><ReportStatusBadge status={status} /></span>
      </StatusLine>
      {hasOwnerResponse(report) && <ReportFeedbackSection report={report} />}
      {status === 'suspect' && (
        <p className={styles.warning}>
          {t(
            `Ảnh giống ${maxSimilarity}% ảnh 3 ngày gần đây của bạn. Ngày mai hãy chụp màn hình khác.`,
            `Screenshot is ${maxSimilarity}% similar to one from your last 3 days. Take a different screenshot tomorrow.`,
          )}
        </p>
      )}
      {caseId !== undefined && (
        <Button kind="text" icon={<MdGavel />} disabled={busy} onClick={() => void push(pathTo('/council/:id', { id: caseId }))}>
          {report.councilOpen
            ? t('Hội đồng đang bỏ phiếu · xem', 'Council is voting · view')
            : t('Xem kết luận hội đồng', 'View council verdict')}
        </Button>
      )}
      {mode !== 'guest' && (
        <Button kind="outlined" icon={<MdHistory />} disabled={busy} onClick={() => void push(appReportsPath(app.id))}>
          {t('Xem báo cáo của tôi với app này', 'View my reports for this app')}
        </Button>
      )}
    </>
  )
}

interface CorrectionsProps {
  app: AppListing
  /** Today's report is still to be sent. */
  isOpen: boolean
  onNotInstalled: () => void
  /**
   * Undefined for a viewer who isn't a member, and also when the page gave no handler. The chip is
   * then left out.
   */
  onCantDownload: (() => void) | undefined
  onWithdrawCantDownload: (() => void) | undefined
}

/** What the user said about the app and may take back, and what stands in the way of a test. */
function Corrections({ app, isOpen, onNotInstalled, onCantDownload, onWithdrawCantDownload }: CorrectionsProps) {
  const t = useText()
  const { busy } = useAppPage()
  // A report that stands locks the mark, and a rejection makes it removable again.
  const canUnmark = app.installedByMe && isOpen
  const canWithdraw = app.blockedByMe && onWithdrawCantDownload !== undefined
  // Needs the opposite of blockedByMe, so this chip and the one to withdraw never show together.
  // Any report rules it out, even a rejected one, for which isOpen is still true.
  const canReport = !app.blockedByMe && !app.myReport && onCantDownload !== undefined
  // Without this, a div with nothing in it would be left in the card.
  if (!canUnmark && !canWithdraw && !canReport) return null
  return (
    <div className={styles.corrections}>
      {canUnmark && <Chip icon={<MdUndo />} disabled={busy} label={t('Chưa cài', 'Not installed')} onClick={onNotInstalled} />}
      {canWithdraw && (
        <Chip
          icon={<MdUndo />} disabled={busy} onClick={onWithdrawCantDownload}
          label={t('Rút báo cáo "không tải được"', 'Withdraw "can’t download" report')}
        />
      )}
      {canReport && (
        <Chip
          icon={<MdWarningAmber className={styles.doubted} />} disabled={busy} onClick={onCantDownload}
          label={t('Không tải được', 'Can’t download')}
        />
      )}
    </div>
  )
}
