/*
 * Gathers what a viewer, owner or administrator can do with one mission: join, send a submission,
 * cancel, end and resume. Most actions ask first and stop when the answer is no, then hand the
 * backend call to runMissionAction, whose callback returns the text of success. Steps placed after
 * the call inside that callback are reached once the call has succeeded. The submission's content
 * comes from the form passed in, and payment sources are refreshed through paidParts.
 */
import { refreshSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { areGemsOff } from '../core/balances.ts'
import { formatCompactCount } from '../core/formats.ts'
import { todayBundleProvider } from '../records/todayBundle.ts'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { type Translate, useText } from '../ui/strings.ts'
import type { Mission } from './mission.ts'
import { adminEndMission, cancelMission, joinMission, joinVndMission, resumeMission, submitMissionReport } from './missionCalls.ts'
import { canSubmitNow } from './missionRules.ts'
import { showPaidJoinDialog } from './PaidJoinDialog.tsx'
import type { PaidMissionParts } from './paidMissionParts.ts'
import { canSend, missingSubmissionItems, missingText, type SubmissionForm } from './submissionForm.ts'
import type { RunMissionAction } from './useMissionRunner.ts'
import type { VndMissionInfo } from './vndMission.ts'

/** What the viewer can do with a mission as a whole. */
export function useMissionActions(
  mission: Mission, form: SubmissionForm, runMissionAction: RunMissionAction, paidParts: PaidMissionParts,
) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { id, kind, vnd, appId } = mission

  async function joinPaid(paid: VndMissionInfo): Promise<void> {
    // The terms carry what the user agreed to and go to the backend as they are; without them
    // nothing is sent.
    const terms = await showPaidJoinDialog(dialogs, paid)
    if (!terms) return
    await runMissionAction(async () => {
      await joinVndMission(id, terms)
      // Goes through paidParts because payments build on missions, and importing them here would
      // turn that round.
      paidParts.refresh(scope)
      return stakedText(t, paid)
    })
  }

  return {
    async join(): Promise<void> {
      // A paid mission has its own dialog and call; the question about a deposit of points below
      // is for the others.
      if (vnd) return joinPaid(vnd)
      const isSure = await dialogs.confirm({
        title: t('Xác nhận tham gia?', 'Confirm joining?'),
        body: (
          <>
            {t('Đặt cọc ', 'Deposit ')}<b className="danger">{formatCompactCount(mission.rewardPerPerson)}</b>
            {t(' điểm để tham gia', ' points to join')}
          </>
        ),
        cancelLabel: t('Từ chối', 'Decline'), confirmLabel: t('Tham gia', 'Join'),
      })
      if (!isSure) return
      await runMissionAction(async () => {
        await joinMission(id)
        return t('Đã tham gia nhiệm vụ', 'Joined the mission')
      })
    },

    /** Says what is missing, or sends. */
    async validateAndSubmit(): Promise<void> {
      // Ends silently, unlike an incomplete form, which gets a toast saying what it lacks.
      if (!canSubmitNow(mission)) return
      if (!canSend(mission, form.content)) {
        const items = missingSubmissionItems(t, mission, form.content)
        // A vote can be sent with the choice alone, so nothing else may be named as missing. The
        // choice comes first in the list: with no option picked and five words lacking, the toast
        // mentions just "pick A or B".
        showToast(missingText(t, kind === 'ab' ? items.slice(0, 1) : items), { error: true })
        return
      }
      // Tells whether the call went through. After a failure the form keeps its pictures, note and
      // choice for another try.
      const isSent = await runMissionAction(async () => {
        await submitMissionReport(mission, form.content)
        return sentText(t, mission)
      })
      // A review that comes back rejected is corrected, not written anew.
      if (isSent && kind !== 'rating') form.clear()
    },

    async cancel(): Promise<void> {
      const label = t('Hủy nhiệm vụ', 'Cancel mission')
      // Peeks at the profile that is already loaded instead of fetching it. The text ends in a
      // space because it is set in the middle of a sentence sequence, and the empty string leaves
      // no gap.
      const gem = areGemsOff(scope.peek(userProfileProvider)?.gems)
        ? ''
        : t('Hủy lúc đang chờ admin duyệt thì được hoàn 1 ngọc. ', 'Cancelling while awaiting approval refunds 1 gem. ')
      const isSure = await dialogs.confirm({
        title: t('Hủy nhiệm vụ?', 'Cancel mission?'), confirmLabel: label,
        body: vnd
          ? t(
            `Chỉ hủy được khi chưa ai tham gia. ${gem}Tiền chốt đã nộp admin sẽ hoàn lại.`,
            `You can only cancel before anyone joins. ${gem}Any escrow paid will be refunded by the admin.`,
          )
          : t(
            'Chỉ hủy được khi chưa ai tham gia. Điểm thưởng bị khóa sẽ hoàn lại; phí chỉ hoàn nếu nhiệm vụ chưa mở công khai.',
            'Only possible while nobody has joined. The locked reward is refunded; the fee is refunded only if the mission has not gone public yet.',
          ),
      })
      if (!isSure) return
      await runMissionAction(async () => {
        await cancelMission(id)
        return t('Đã hủy nhiệm vụ và hoàn điểm', 'Mission cancelled, points refunded')
      })
    },

    /** Administrators read Vietnamese. */
    async endAsAdmin(): Promise<void> {
      // Names the mission in the question, since ending it cannot be undone.
      const isSure = await dialogs.confirm({
        danger: true, title: `Kết thúc nhiệm vụ "${mission.title}"?`, confirmLabel: 'Kết thúc',
        body: 'Hoàn TOÀN BỘ cọc còn giữ cho tester, hoàn escrow còn lại cho chủ app (trừ phần giữ cho bài chờ xác nhận / đang kiện), KHÔNG hoàn phí. Không hoàn tác được.',
      })
      if (!isSure) return
      await runMissionAction(async () => {
        await adminEndMission(id)
        // Not awaited, so the success message does not wait for the bundle to load again.
        void scope.refresh(todayBundleProvider)
        return 'Đã kết thúc nhiệm vụ'
      })
    },

    // Asks nothing beforehand, unlike the other actions on a whole mission.
    async resume(): Promise<void> {
      await runMissionAction(async () => {
        await resumeMission(id)
        // Runs after the backend has resumed the mission; refreshing earlier could fetch the
        // paused state again.
        refreshSections(scope, ['today', 'profile', 'myApps'], appId)
        return t(
          'Nhiệm vụ đã chạy lại · hạn được cộng thêm thời gian đã dừng', 'Mission resumed · the deadline was extended by the paused time',
        )
      })
    },
  }
}

/**
 * Gems are looked at first, so with both deposits set just the gems are named. With neither, the
 * text is a plain "Joined".
 */
function stakedText(t: Translate, { gemDeposit, goldDeposit }: VndMissionInfo): string {
  if (gemDeposit >= 1) return t(`Đã tham gia — đã cọc ${gemDeposit} ngọc`, `Joined — ${gemDeposit} gems staked`)
  return goldDeposit > 0 ? t('Đã tham gia — đã cọc 1 thỏi vàng', 'Joined — 1 gold bar staked') : t('Đã tham gia nha', 'Joined')
}

function sentText(t: Translate, { kind, myReportsDone, streakDays = 0 }: Mission): string {
  // The mission is the one from before sending, so the report just sent is added here. With 3
  // streak days, 1 done gives "Day 2/3 logged"; 2 done gives day 3, which is no longer below 3, so
  // the text is that of waiting for the owner instead of asking the tester back tomorrow.
  const day = myReportsDone + 1
  return kind === 'streak' && day < streakDays
    ? t(`Đã ghi nhận ngày ${day}/${streakDays} — nhớ quay lại nộp ngày mai.`, `Day ${day}/${streakDays} logged — come back tomorrow.`)
    : t('Đã gửi — chờ chủ app xác nhận', 'Sent — waiting for the owner')
}
