/*
 * Supplies the parts of the report form that surround the screenshots: the header on points, the
 * release checkbox, the feedback field and two send buttons. They hold no state of their own;
 * values and setters come from the form object, so all parts lock together when it is busy. The
 * send buttons only report the chosen mode, and the screen does the sending.
 */
import { MdHome, MdSend } from 'react-icons/md'
import { remoteAppSettingsProvider } from '../../backend/serverSettings.ts'
import { useSource } from '../../backend/source.ts'
import { AppIcon } from '../../records/AppIcon.tsx'
import type { AppListing } from '../../records/appListing.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { Checkbox } from '../../ui/controls/Checkbox.tsx'
import { ProgressRing } from '../../ui/controls/Progress.tsx'
import { TextField } from '../../ui/controls/TextField.tsx'
import { type Translate, useAppStrings, useText } from '../../ui/strings.ts'
import { reportLine } from '../install/testerTexts.ts'
import type { ReportForm } from './reportForm.ts'
import styles from './ReportFormParts.module.css'
import { isOnItsWay } from './reportQueue.ts'
import { submitProgressText } from './reportTexts.ts'
import type { SendMode } from './useSendReport.ts'

/** What today's report earns, or why it earns nothing. */
export function ReportHeader({ app, isGuest }: { app: AppListing; isGuest: boolean }) {
  // A missing second text leaves out the whole paragraph, so headerTexts can return a title alone.
  const [title, text] = headerTexts(app, isGuest, useText())
  return (
    <Card className={styles.header}>
      <AppIcon app={app} size={48} />
      <div>
        <p className="title-small">{title}</p>
        {text !== undefined && <p className="body-small muted">{text}</p>}
      </div>
    </Card>
  )
}

/**
 * The order of the cases matters, as the first that fits wins: guest, owner, rejected report,
 * other report, running streak, and last the plain points. A guest or an owner therefore never
 * reads a promise of points, whatever streak the listing carries.
 */
function headerTexts(app: AppListing, isGuest: boolean, t: Translate): [title: string, text?: string] {
  const { myReport, myStreak, nextPoints } = app
  if (isGuest) {
    return [
      t('Báo cáo thử của khách · 0 điểm', 'Guest trial report · 0 points'),
      t('Đăng nhập để báo cáo được tính điểm theo chuỗi ngày.', 'Sign in so your reports earn streak points.'),
    ]
  }
  if (app.isOwner) {
    return [
      t('Tự test app của bạn · 0 điểm', 'Self-test your app · 0 points'),
      t(
        'Không tính điểm, quota ngày hay chuỗi ngày — chỉ để bạn thử luồng nộp báo cáo.',
        'No points, quota or streak — just for you to try the report flow.',
      ),
    ]
  }
  // Has to stand before the next check, which would take a rejected report for one that is done
  // and hide that it can be sent again.
  if (myReport?.status === 'rejected') {
    return [t('Nộp lại báo cáo hôm nay', 'Resubmit today’s report'), `${rejectedBy(myReport.rejectedBy, t)}: ${myReport.rejectReason ?? ''}`]
  }
  if (myReport) return [reportLine(myReport, t)]
  // The streak counts the days so far, and today's report would add one. With myStreak 3 and
  // nextPoints 5 the title reads '4-day streak bonus: +5 points today'.
  if (myStreak > 0) {
    return [t(
      `Thưởng chuỗi ${myStreak + 1} ngày liên tục: +${nextPoints} điểm hôm nay`,
      `${myStreak + 1}-day streak bonus: +${nextPoints} points today`,
    )]
  }
  return [t(`Điểm cộng +${nextPoints} cho báo cáo hôm nay`, `+${nextPoints} points for today's report`)]
}

/**
 * An unknown or missing judge gets the neutral sentence. The caller adds a colon and the reason,
 * so these texts end without punctuation.
 */
function rejectedBy(judge: string | undefined, t: Translate): string {
  switch (judge) {
    case 'owner': return t('Chủ app từ chối báo cáo trước', 'The app owner rejected the previous report')
    case 'council': return t('Hội đồng từ chối báo cáo trước', 'The council rejected the previous report')
    case 'admin': return t('Quản trị viên từ chối báo cáo trước', 'An admin rejected the previous report')
    default: return t('Báo cáo trước bị từ chối', 'Previous report was rejected')
  }
}

/** For testers who have updated to the release that the owner announced. */
export function UpdateProofOption({ app, form }: { app: AppListing; form: ReportForm }) {
  const t = useText()
  // For release 1.4 with 2 points this gives '1.4 (+2)'. Without a version only the points in
  // brackets are left after a space.
  const version = `${app.releaseVersion ?? ''} (+${app.releasePoints})`
  return (
    <Card className={styles.proof}>
      <Checkbox
        checked={form.provesRelease} disabled={form.busy} onChange={form.setProvesRelease}
        label={(
          <>
            <span className="title-small">{t(`Đã cập nhật bản mới ${version}`, `Updated to new version ${version}`)}</span>
            <span className="body-small muted">
              {t(
                'Kèm 1 ảnh màn "Cập nhật" trên Play Store hoặc màn hiện phiên bản mới. Chủ app từ chối báo cáo thì thu hồi.',
                'Include 1 screenshot of the Play Store "Update" screen or one showing the new version. Revoked if the owner rejects the report.',
              )}
            </span>
          </>
        )}
      />
    </Card>
  )
}

const LONGEST_FEEDBACK = 1000

/** `isPaid`: detailed feedback earns this tester points. */
export function FeedbackField({ form: { feedback, busy }, isPaid }: { form: ReportForm; isPaid: boolean }) {
  const t = useText()
  const settings = useSource(remoteAppSettingsProvider).data
  // Falls to 0 for testers who aren't paid and also until the server settings are loaded, so no
  // points are promised too early. The label and the badge both switch at 1: a value of 2 shows
  // 'detailed' and '+2 pts', while 0 shows 'optional' and no badge.
  const points = isPaid ? settings?.reportFeedbackPoints ?? 0 : 0
  // React's focus and blur events bubble, so the wrapper learns of the text field's focus without
  // the field passing on handlers.
  return (
    <div onFocus={() => feedback.setFocused(true)} onBlur={() => feedback.setFocused(false)}>
      <TextField
        multiline maxLength={LONGEST_FEEDBACK} disabled={busy} value={feedback.text} onChange={feedback.change}
        label={points < 1
          ? t('Góp ý cho chủ app (tùy chọn)', 'Feedback for the app owner (optional)')
          : t('Góp ý cho chủ app · chi tiết', 'Feedback for the owner · detailed')}
        trailing={points >= 1 && <b className={styles.points}>{t(`+${points} điểm`, `+${points} pts`)}</b>}
        helper={t(
          'Lỗi gặp phải, chỗ khó dùng, đề xuất… Góp ý hữu ích có thể được chủ app tặng thêm điểm.',
          'Bugs, confusing parts, suggestions… Useful feedback may earn extra points from the owner.',
        )}
      />
    </div>
  )
}

interface SendButtonsProps {
  form: ReportForm
  isDeviceBlocked: boolean
  /** How far a send is whose result the tester waits for. */
  statusText: string | undefined
  /**
   * Gets 'wait' from the first button and 'home' from the second. The third mode, 'next', is sent
   * by the button in the screen's title bar.
   */
  onSend: (mode: SendMode) => void
}

/**
 * The two buttons follow different progress. The first shows statusText while isSubmitting holds,
 * and the second reads the queued report, whose progress belongs to a send the tester doesn't wait
 * for.
 */
export function SendButtons({ form: { busy, isSubmitting, picked, queued }, isDeviceBlocked, statusText, onSend }: SendButtonsProps) {
  const t = useText()
  const strings = useAppStrings()
  // Shared by both buttons. Feedback alone isn't enough, as at least one screenshot must be
  // picked, and a blocked device can't send at all.
  const canSend = !busy && !isDeviceBlocked && picked.screenshots.length > 0
  // One element serves both buttons, which can show it at the same time.
  const ring = <ProgressRing size={18} stroke={2} />
  return (
    <div className={styles.buttons} aria-live="polite">
      <Button disabled={!canSend} icon={isSubmitting ? ring : <MdSend />} onClick={() => onSend('wait')}>
        {isSubmitting ? statusText : t('Gửi báo cáo', 'Send report')}
      </Button>
      <Button kind="tonal" wide disabled={!canSend} icon={isOnItsWay(queued) ? ring : <MdHome />} onClick={() => onSend('home')}>
        {queued && isOnItsWay(queued) ? submitProgressText(strings, queued.progress) : t('Gửi & Home', 'Send & Home')}
      </Button>
    </div>
  )
}
