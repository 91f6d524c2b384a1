/*
 * Shows a mission's participants and would-be participants their side of it, choosing one of two
 * panels by membership. Visitors see why they can't join or what is at stake, above a join button.
 * Members see their progress, deposit and any rejection, followed by either the submission forms
 * or a line on where they stand. Everything shown is derived from the mission on each render, and
 * joining and sending go out through the callbacks.
 */
import type { ReactNode } from 'react'
import { MdOutlineSavings, MdPersonAddAlt1 } from 'react-icons/md'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { formatCompactCount, formatVnd } from '../core/formats.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { NoteLine } from '../ui/controls/NoteLine.tsx'
import { type Translate, useText } from '../ui/strings.ts'
import type { Mission } from './mission.ts'
import styles from './MissionCards.module.css'
import { RejectedSubmissionNotice } from './MissionNotices.tsx'
import { canSubmitNow, isMissionActive } from './missionRules.ts'
import { joinBlockMessage, memberStatusText } from './missionTexts.ts'
import { isPaidJoinBlock, type PaidMissionParts } from './paidMissionParts.ts'
import type { SubmissionForm } from './submissionForm.ts'
import { SubmissionForms } from './SubmissionForms.tsx'

interface ParticipationPanelProps {
  mission: Mission
  form: SubmissionForm
  busy: boolean
  /**
   * Supplies the component that explains blocks specific to paid missions, so this panel only has
   * to tell which kind of block it is.
   */
  paidParts: PaidMissionParts
  onJoin: () => void
  onSend: (() => void) | undefined
}

/** Everybody but the owner takes part here: joins, sends, and sees how far the own work has come. */
export const ParticipationPanel = (props: ParticipationPanelProps) => (
  <Card className={styles.stack}>{props.mission.isMember ? <MemberPanel {...props} /> : <VisitorPanel {...props} />}</Card>
)

/**
 * The first line has three cases in this order: a paid block, another block, or the stake when
 * joining is possible. A block also disables the button and hides the streak warning.
 */
function VisitorPanel({ mission, busy, paidParts, onJoin }: ParticipationPanelProps) {
  const t = useText()
  // Counts as 0 until the profile is there; it is used only in the text for a block.
  const missing = useSource(userProfileProvider).data?.missionReportsMissing ?? 0
  const { joinBlock, kind, streakDays = 0 } = mission
  return (
    <>
      {isPaidJoinBlock(joinBlock)
        ? <paidParts.JoinBlockNotice mission={mission} />
        : joinBlock ? <p className="danger">{joinBlockMessage(t, mission, missing)}</p> : <StakeLine mission={mission} />}
      {!joinBlock && kind === 'streak' && (
        <p className="body-small muted">
          {t(
            `Sau khi tham gia, bạn phải nộp mỗi ngày liên tục ${streakDays} ngày — bỏ 1 ngày là đứt chuỗi, không được thưởng.`,
            `After joining you must submit every day for ${streakDays} days — missing one day breaks the streak and forfeits the reward.`,
          )}
        </p>
      )}
      <Button icon={<MdPersonAddAlt1 />} busy={busy} disabled={Boolean(joinBlock)} onClick={onJoin}>{t('Tham gia', 'Join')}</Button>
    </>
  )
}

/**
 * For points missions the deposit named here is the reward per person, so a reward of 50 asks for
 * 50 points.
 */
function StakeLine({ mission: { vnd, rewardPerPerson } }: { mission: Mission }): ReactNode {
  const t = useText()
  // Both are formatted before the case is known. The 0 only stands in for a missing amount and
  // isn't shown, as the text with it is chosen only for paid missions.
  const [deposit, most] = [formatCompactCount(rewardPerPerson), formatVnd(vnd?.rewardVndPerPerson ?? 0)]
  return (
    <NoteLine icon={<MdOutlineSavings className="accent" />}>
      {vnd
        ? t(`Mỗi người nhận tối đa ${most}, chủ app chuyển khoản thẳng cho bạn.`, `Up to ${most} per person, paid by the app owner straight to you.`)
        : t(
          `Đặt cọc ${deposit} điểm để tham gia, hoàn lại khi hoàn thành nhiệm vụ, mất luôn nếu nhiệm vụ thất bại. Good luck!`,
          `Deposit ${deposit} points to join, refunded when the mission is completed, forfeited if it fails. Good luck!`,
        )}
    </NoteLine>
  )
}

function MemberPanel({ mission, form, busy, onSend }: ParticipationPanelProps) {
  const t = useText()
  const { kind, myDepositPoints, myDepositRefunded, myRejected, myFailed } = mission
  // Kept in a const so that TypeScript still knows myRejected is defined wherever this is true. A
  // rejection matters only while the mission is active. In a daily mission without an open dispute
  // it leaves the status text in place; in a streak it replaces it.
  const isRejected = isMissionActive(mission) && myRejected !== undefined
  // What was rejected says it all, when it can't be sent again.
  const isDecided = isRejected && (myRejected.disputeOpen || kind === 'streak')
  // Shown only for a deposit above 0, and not for rating missions.
  const [deposit, refunded] = [formatCompactCount(myDepositPoints), formatCompactCount(myDepositRefunded)]
  // Emptied when the rejection notice already tells the outcome, so that no second verdict follows
  // it. It is displayed only if nothing can be submitted now.
  const status = isDecided ? '' : memberStatusText(t, mission)
  return (
    <>
      {(kind === 'daily' || kind === 'streak') && <p>{progressText(t, mission)}</p>}
      {myDepositPoints > 0 && kind !== 'rating' && (
        <p className="body-small muted">
          {t(`Đã đặt cọc ${deposit} điểm · đã hoàn ${refunded} điểm.`, `Deposited ${deposit} points · refunded ${refunded} so far.`)}
        </p>
      )}
      {isRejected && <RejectedSubmissionNotice mission={mission} />}
      {canSubmitNow(mission)
        ? <SubmissionForms mission={mission} form={form} busy={busy} onSend={onSend} />
        : status !== '' && <p className={`body-small ${myFailed ? 'danger' : 'muted'}`}>{status}</p>}
    </>
  )
}

/**
 * The default for streakDays reads myMaxReports, which must therefore stay before it in the
 * pattern. With 3 reports done, no streakDays and a maximum of 7, a streak reads 3/7. Paid
 * missions leave out the points.
 */
function progressText(t: Translate, { kind, vnd, myReportsDone, myMaxReports, myPoints, streakDays = myMaxReports }: Mission): string {
  const points = formatCompactCount(myPoints)
  if (kind === 'streak') {
    const progress = `${myReportsDone}/${streakDays}`
    return vnd
      ? t(`Đã nộp ${progress} ngày liên tục`, `Submitted ${progress} days in a row`)
      : t(`Đã nộp ${progress} ngày liên tục · nhận ${points} điểm`, `Submitted ${progress} days in a row · earned ${points} points`)
  }
  // The panel asks for this text only for daily and streak missions, so what gets here is daily: 2
  // reports of at most 5 read 2/5.
  const progress = `${myReportsDone}/${myMaxReports}`
  return vnd
    ? t(`Bạn đã hoàn thành ${progress} lượt`, `You have completed ${progress} rounds`)
    : t(`Bạn đã hoàn thành ${progress} lượt · nhận ${points} điểm`, `You completed ${progress} · earned ${points} points`)
}
