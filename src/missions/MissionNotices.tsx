/*
 * Holds the text cards of a mission's page: what the owner asks for, why the mission is paused,
 * where the owner's points went, and why the viewer's submission was rejected. Each reads the
 * mission it is given and keeps no state. Resuming and cancelling are left to the caller through
 * callbacks, with a `busy` flag that disables the buttons meanwhile. In the paused notice, button
 * and text are chosen separately from the same two fields, so those choices have to stay in step.
 */
import {
  MdApps, MdAssignment, MdCalendarToday, MdContentCopy, MdInfoOutline, MdOutlinePauseCircle, MdPlayArrow, MdReport, MdUndo,
} from 'react-icons/md'
import { formatCompactCount } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { InlineInfoButton } from '../ui/controls/InlineInfoButton.tsx'
import { NoticeCard } from '../ui/controls/NoticeCard.tsx'
import { useCopyText } from '../ui/controls/useCopyText.ts'
import { useNavigation } from '../ui/navigation.ts'
import { type Translate, useText } from '../ui/strings.ts'
import { useOpenHomeTab } from '../ui/useOpenHomeTab.ts'
import type { Mission } from './mission.ts'
import styles from './MissionCards.module.css'
import { canSubmitNow } from './missionRules.ts'

/** What the owner asks for, and how much each submission needs. */
export function OwnerRequestCard({ mission: { kind, description, minScreens, minWords } }: { mission: Mission }) {
  const t = useText()
  const copyText = useCopyText()
  // A missing or blank description becomes an empty string, which removes both the copy button and
  // the paragraph. The heading stays, and the copied text is the trimmed one that is displayed.
  const request = description?.trim() ?? ''
  // The minimum is shown for daily and streak missions only; for rating and A-B missions the card
  // leaves it out. With `minScreens` 2 and `minWords` 20 it reads "at least 2 images · 20 words".
  return (
    <Card className={styles.stack}>
      <div className={styles.heading}>
        <MdAssignment />
        <h2 className="title-medium">
          {kind === 'streak' ? t('Ghi chú của chủ app (phải làm đủ):', 'Owner notes (follow all):') : t('Yêu cầu của chủ app', "Owner's request")}
        </h2>
        {request !== '' && (
          <IconButton
            icon={<MdContentCopy />} label={t('Chép yêu cầu', 'Copy requirements')} className={styles.copy}
            onClick={() => copyText(request, t('Đã chép yêu cầu của chủ app', "Copied the owner's requirements"))}
          />
        )}
      </div>
      {(kind === 'daily' || kind === 'streak') && (
        <p className={styles.minimum}>
          {t(
            `Mỗi lần nộp: ít nhất ${minScreens} ảnh · ${minWords} từ ghi chú`,
            `Each submission: at least ${minScreens} images · ${minWords} words`,
          )}
        </p>
      )}
      {request !== '' && <p className={styles.request}>{request}</p>}
    </Card>
  )
}

/**
 * `busy` disables whichever button is shown, also those that only navigate. `onResume` is reached
 * only when the owner has no resume block.
 */
interface MissionPausedNoticeProps {
  mission: Mission
  busy: boolean
  onResume: () => void
}

/** Why a mission stands still, and what its owner can do about it. */
export function MissionPausedNotice({ mission, busy, onResume }: MissionPausedNoticeProps) {
  const t = useText()
  const { push } = useNavigation()
  const openHomeTab = useOpenHomeTab()
  const { isOwner, resumeBlock, appId } = mission
  // Picks at most one button. A viewer who isn't the owner gets none, an owner without a block can
  // resume at once, and each of the two known blocks leads to the place where it can be lifted:
  // the app's page or the home tab "today". For another block value the last comparison gives
  // false.
  const action = !isOwner ? undefined
    : resumeBlock === undefined
      ? <Button wide={false} icon={<MdPlayArrow />} className={styles.solid} disabled={busy} onClick={onResume}>{t('Chạy lại nhiệm vụ', 'Resume mission')}</Button>
      : resumeBlock === 'app_paused_inactive'
        ? (
          <Button kind="tonal" icon={<MdApps />} className={styles.solid} disabled={busy} onClick={() => void push(pathTo('/apps/:id', { id: appId }))}>
            {t('Mở app để bấm "Mở lại"', 'Open the app to reopen it')}
          </Button>
        )
        : resumeBlock === 'report_required_to_reopen' && (
          <Button kind="tonal" icon={<MdCalendarToday />} className={styles.solid} disabled={busy} onClick={() => openHomeTab('today')}>
            {t('Đi test app khác', 'Test other apps')}
          </Button>
        )
  // `|| undefined` turns that false into no actions at all, so the card never receives a boolean.
  return (
    <NoticeCard tone="attention" icon={<MdOutlinePauseCircle />} title={t('Nhiệm vụ tạm dừng', 'Mission paused')} actions={action || undefined}>
      {pauseText(t, mission)}
    </NoticeCard>
  )
}

/**
 * Follows the same order of cases as the button in MissionPausedNotice. A new block reason needs a
 * branch in both places, or the text will tell the owner to press something that isn't there.
 */
function pauseText(t: Translate, { isOwner, resumeBlock }: Mission): string {
  // Checked before the block reason, because the steps below are for the owner; a tester is told
  // only what happens to the deposit and the streak.
  if (!isOwner) {
    return t(
      'Tạm dừng vì chủ app không hoạt động — cọc và tiến độ của bạn được giữ nguyên, ngày dừng không làm đứt chuỗi. Dừng quá 7 ngày thì nhiệm vụ tự kết thúc và bạn được hoàn đủ cọc.',
      'Paused because the app owner has been inactive — your deposit and progress are kept, paused days don’t break your streak. If it stays paused for more than 7 days, the mission ends and your deposit is refunded in full.',
    )
  }
  // Here the mission resumes through its app, so the text names the app's "Reopen" and not the
  // resume button, which this case doesn't show.
  if (resumeBlock === 'app_paused_inactive') {
    return t(
      'Tạm dừng vì bạn không nộp báo cáo nào trong thời gian quy định. Mở lại app (nộp 1 báo cáo cho app người khác rồi bấm "Mở lại") — nhiệm vụ sẽ chạy lại theo.',
      'Paused because you didn’t submit any report in time. Reopen the app (submit 1 report for someone else’s app, then tap "Reopen") — the mission resumes with it.',
    )
  }
  // This block has two steps: a report for another app comes first, and the resume button appears
  // in the notice only once the mission arrives without the block.
  if (resumeBlock === 'report_required_to_reopen') {
    return t(
      'Tạm dừng vì bạn không nộp báo cáo nào trong thời gian quy định. Nộp 1 báo cáo cho app người khác rồi bấm "Chạy lại nhiệm vụ". Dừng quá 7 ngày thì nhiệm vụ tự kết thúc (hoàn cọc cho tester, không hoàn phí).',
      'Paused because you didn’t submit any report in time. Submit 1 report for someone else’s app, then tap "Resume mission". After 7 paused days the mission ends automatically (testers’ deposits are refunded, fees are not).',
    )
  }
  return t(
    'Bạn đã nộp báo cáo — bấm "Chạy lại nhiệm vụ". Hạn nhiệm vụ được cộng thêm thời gian đã dừng.',
    'You’ve submitted a report — tap "Resume mission". The deadline is extended by the paused time.',
  )
}

/**
 * The card only reports the wish to cancel through `onCancel`; any question or backend call is up
 * to the caller.
 */
interface OwnerMissionCardProps {
  mission: Mission
  busy: boolean
  onCancel: () => void
}

/**
 * Statuses in which the owner may be offered to cancel. The status alone isn't enough: the card
 * also requires that nobody has joined.
 */
const cancellable = ['scheduled', 'open', 'paused']

/** What became of the points that the owner of a mission put into it. */
export function OwnerMissionCard({ mission, busy, onCancel }: OwnerMissionCardProps) {
  const t = useText()
  // The order of the names must match the order of the fields, since they are paired by position.
  // The default parameter turns a missing amount into 0 before formatting, so a mission that has
  // paid nothing yet still shows a number. The arrow function also keeps the index that `map`
  // passes away from the formatter.
  const [locked, fee, paid, refunded] = [mission.escrowPoints, mission.feePoints, mission.paidPoints, mission.refundedPoints]
    .map((points = 0) => formatCompactCount(points))
  // A single member is enough to hide the cancel button, even while the mission is still open. A
  // scheduled mission without members shows both the note about its random opening time and the
  // button.
  return (
    <Card className={styles.stack}>
      <h2 className="title-medium">{t('Nhiệm vụ của bạn', 'Your mission')}</h2>
      <p>
        {t(
          `Đã khóa ${locked} · phí ${fee} · đã trả ${paid} · đã hoàn ${refunded}`,
          `Locked ${locked} · fee ${fee} · paid ${paid} · refunded ${refunded}`,
        )}
      </p>
      {mission.status === 'scheduled' && (
        <p className="muted">
          {t(
            'Nhiệm vụ đang chờ mở công khai vào một giờ ngẫu nhiên — không ai khác nhìn thấy, kể cả bạn cũng không biết trước giờ mở.',
            'The mission is waiting for its random opening time — nobody else can see it, and even you do not know when.',
          )}
        </p>
      )}
      {cancellable.includes(mission.status) && mission.membersCount === 0 && (
        <Button kind="outlined" icon={<MdUndo />} disabled={busy} onClick={onCancel}>{t('Hủy nhiệm vụ', 'Cancel mission')}</Button>
      )}
    </Card>
  )
}

/** What was wrong with the viewer's last submission. */
export function RejectedSubmissionNotice({ mission }: { mission: Mission }) {
  const t = useText()
  const dialogs = useDialogs()
  // Without a rejection the defaults apply: an empty reason and no dispute.
  const { reason: written = '', disputeOpen = false } = mission.myRejected ?? {}
  // The sentence has a full stop of its own.
  const reason = written.trim().replace(/\.$/, '')
  // Used twice, as the heading of the help dialog and as the label of the button that opens it.
  const title = t('Bài bị từ chối', 'Rejected submission')
  // Explains the rules for every kind of mission at once, so it doesn't depend on the mission at
  // hand. Nothing waits for the dialog to close.
  const showRejectedSubmissionHelp = () => void dialogs.alert({
    icon: <MdInfoOutline />, title,
    body: (
      <p className={styles.request}>
        {t(
          'Đánh giá / bình chọn A-B: bị từ chối thì làm lại và nộp lại ngay, không cần chờ hôm sau. Đã nộp lại thì bài cũ không kiện được nữa.\n\n' +
            'Test kỹ / test liên tục: mỗi ngày 1 bài, bài bị từ chối mất phần cọc của ngày đó.\n\n' +
            'Không đồng ý với lý do thì bấm "Kiện ra Hội đồng" ở bài bị từ chối bên dưới — thua kiện bị trừ thêm điểm.',
          'Rating / A-B vote: if rejected, fix it and submit again right away — no need to wait for tomorrow. Once you resubmit, the old submission can no longer be disputed.\n\n' +
            "Deep test / streak: one submission per day; a rejected one loses that day's deposit.\n\n" +
            'Disagree with the reason? Tap "Take it to the council" on the rejected submission below — losing the case costs extra points.',
        )}
      </p>
    ),
  })
  // An open dispute comes first, since resubmitting has to wait for the verdict; that text leaves
  // the reason out. Otherwise the reason is shown, followed by the call to submit again only if
  // that is possible now. A reason written as "Blurry image." has lost its full stop by here, so
  // the sentence doesn't end in two.
  const text = disputeOpen
    ? t(
      'Bài bị từ chối đang chờ Hội đồng xử — có kết quả rồi mới nộp lại được.',
      'Your rejected submission is with the council — you can resubmit after the verdict.',
    )
    : canSubmitNow(mission)
      ? t(`Chủ app từ chối bài của bạn: ${reason}. Làm lại rồi nộp lại nha.`, `The owner rejected your submission: ${reason}. Fix it and submit again.`)
      : t(`Chủ app từ chối bài của bạn: ${reason}.`, `The owner rejected your submission: ${reason}.`)
  return (
    <p className={styles.rejected}>
      <MdReport />
      <span>{text} <InlineInfoButton label={title} onClick={showRejectedSubmissionHelp} /></span>
    </p>
  )
}
