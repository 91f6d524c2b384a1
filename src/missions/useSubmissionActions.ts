/*
 * Builds the callbacks behind a submission's buttons. The ones that write something share one
 * path: gather what is needed, often through a dialog, then pass the server call to
 * runMissionAction, which refreshes the mission, shows the returned text as a toast and reports
 * errors. A dialog that gives nothing back ends the action before any call is made. The typed text
 * lives under a draft key, which is dropped only after its call has succeeded. Opening a picture
 * and opening the edit sheet change nothing by themselves.
 */
import { useMemo } from 'react'
import { useScope } from '../backend/scope.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { formatDayKeyShort } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { dropDraft } from '../feedback/drafts.ts'
import { giftedText, replySentText } from '../feedback/feedbackTexts.ts'
import { showGiftPointsDialog } from '../feedback/GiftPointsDialog.tsx'
import { showReasonDialog } from '../feedback/ReasonDialog.tsx'
import { showReplyDialog } from '../feedback/ReplyDialog.tsx'
import { useQuotaGuard } from '../quota/QuotaNotices.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { showImageViewer, type ViewedImage } from '../ui/controls/PhotoGallery.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { type Translate, useText } from '../ui/strings.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import { showEditSubmissionSheet } from './EditSubmissionSheet.tsx'
import type { MissionSubmission } from './mission.ts'
import { disputeMissionReport, editMissionReport, giftMissionPoints, replyMissionReport, reviewMissionReport } from './missionCalls.ts'
import { missionDisputePenalty } from './missionSettings.ts'
import { missionDetailProvider } from './missionSources.ts'
import type { SubmissionActions } from './SubmissionCard.tsx'
import type { RunMissionAction } from './useMissionRunner.ts'

/** What can be done with each submission; the same functions as long as the page is open. */
export function useSubmissionActions(missionId: string, runMissionAction: RunMissionAction): SubmissionActions {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const { push } = useNavigation()
  const { guardDailyQuota } = useQuotaGuard()
  const isMounted = useIsMounted()

  return useMemo((): SubmissionActions => {
    // Looked up when a callback runs, not while rendering. So the memo below needs no mission data
    // among its dependencies, and a refreshed mission doesn't give the cards new functions.
    const currentMission = () => scope.peek(missionDetailProvider(missionId))

    return {
      openImage(submission, index) {
        const reports = currentMission()?.reports ?? []
        const images = reports.flatMap((report) => imagesOf(t, report))
        const before = reports.slice(0, reports.findIndex(({ id }) => id === submission.id))
        // The viewer holds the pictures of all reports in one row, so the tapped index is moved on
        // by the pictures of the reports before it. With reports of 2, 3 and 1 pictures, index 1
        // of the second report becomes 2 + 1 = 3. For the first report nothing comes before, and
        // the index stays as it is.
        showImageViewer(dialogs, images, before.reduce((sum, report) => sum + report.images.length, index))
      },

      async accept(submission) {
        await runMissionAction(async () => {
          await reviewMissionReport(submission, true)
          // Accepting a report of a VND mission moves no money: the owner still has to make the
          // transfer, so the text sends them there. For other missions the reward is paid with the
          // acceptance.
          return currentMission()?.vnd
            ? t('Đã duyệt — khi đến hạn, chuyển khoản cho tester ở mục Tiền VND', 'Accepted — when due, pay the tester from the VND money screen')
            : t('Đã xác nhận thành công và trả thưởng', 'Confirmed and reward paid')
        })
      },

      async reject(submission) {
        // A true answer stops here, before a dialog opens, so nobody writes a reason that the
        // day's quota would then turn away.
        if (guardDailyQuota('review')) return
        // The message of the dialog names the penalty, so it has to be there first. The page may
        // be left during this wait, and then no dialog should open over another screen.
        const penalty = await missionDisputePenalty(scope)
        if (!isMounted()) return
        // The action is part of the key, so a submission with id 7 keeps "reject 7" and "dispute
        // 7" apart.
        const draft = `reject ${submission.id}`
        const reason = await showReasonDialog(dialogs, {
          draft,
          title: t('Không thành công?', 'Not confirmed?'),
          message: t(
            `Ghi rõ lý do để tester biết. Tester có quyền kiện ra Hội đồng Người Phán Xử — hội đồng sẽ đọc lý do này. Nếu hội đồng xử tester đúng, bạn bị trừ ${penalty} điểm.`,
            `Give a clear reason. The tester can take it to the judgement council, which will read your reason. If the council sides with the tester, you lose ${penalty} points.`,
          ),
          hint: t('Ví dụ: ảnh không thấy tên tài khoản', 'e.g. the screenshot does not show the account name'),
          confirmLabel: t('Xác nhận không thành công', 'Mark as not confirmed'),
        })
        // Only undefined means that no reason was given; it is not a test for empty text.
        if (reason === undefined) return
        await runMissionAction(async () => {
          await reviewMissionReport(submission, false, reason)
          // Comes after the awaited call on purpose: when that throws, this line is not reached
          // and the written reason is kept for another try.
          dropDraft(draft)
          return t('Đã đánh dấu không thành công', 'Marked as not confirmed')
        })
      },

      async reply(submission) {
        if (guardDailyQuota('reply')) return
        const { id, comment, displayName } = submission
        const draft = `reply ${id}`
        const message = await showReplyDialog(dialogs, { feedback: comment, authorName: displayName, draft })
        if (message === undefined) return
        await runMissionAction(async () => {
          await replyMissionReport(submission, message)
          dropDraft(draft)
          return replySentText(t, displayName)
        })
      },

      async gift(submission) {
        if (guardDailyQuota('gift')) return
        const { id, displayName } = submission
        const draft = `gift ${id}`
        // Until the profile has loaded, the dialog is given a balance of 0.
        const balance = scope.get(userProfileProvider).data?.points ?? 0
        const gift = await showGiftPointsDialog(dialogs, { balance, recipientName: displayName, draft })
        if (!gift) return
        await runMissionAction(async () => {
          // What is left comes from the answer to the call, not from the balance read before the
          // dialog, which may be out of date by now.
          const left = await giftMissionPoints(submission, gift.amount, gift.note)
          dropDraft(draft)
          return giftedText(t, gift.amount, displayName, left)
        })
      },

      async dispute(submission) {
        const penalty = await missionDisputePenalty(scope)
        if (!isMounted()) return
        const draft = `dispute ${submission.id}`
        const reason = await showReasonDialog(dialogs, {
          draft,
          title: t('Kiện ra Hội đồng Người Phán Xử?', 'Take it to the judgement council?'),
          message: t(
            `Hội đồng gồm tất cả mọi người, trừ chủ app và bạn. Bên thua kiện bị trừ ${penalty} điểm: bạn thắng → được trả thưởng, chủ app −${penalty}; bạn thua → giữ nguyên kết luận của chủ app và bạn −${penalty}. Hòa thì không ai bị trừ.`,
            `The council is everyone except the app owner and you. The losing party loses ${penalty} points: if you win you get the reward and the owner loses ${penalty}; if you lose the owner’s decision stands and you lose ${penalty}. A tie costs nobody.`,
          ),
          hint: t('Vì sao bạn cho rằng mình đã làm đúng?', 'Why do you think you did it right?'),
          confirmLabel: t('Kiện ra Hội đồng Người Phán Xử', 'Take it to the council'),
        })
        if (reason === undefined) return
        // runMissionAction answers only whether it succeeded, so the id of the new case leaves the
        // action through this variable.
        let caseId = ''
        const isSent = await runMissionAction(async () => {
          caseId = await disputeMissionReport(submission, reason)
          dropDraft(draft)
          return t('Đã gửi vụ ra Hội đồng Người Phán Xử', 'Case sent to the judgement council')
        })
        // By now the runner has also waited for the mission to load anew. Someone who left the
        // page meanwhile is not pulled over to the case.
        if (isSent && caseId !== '' && isMounted()) void push(pathTo('/council/:id', { id: caseId }))
      },

      edit(submission) {
        // The sheet needs the whole mission beside the submission; without one loaded, nothing
        // opens.
        const mission = currentMission()
        if (!mission) return
        void showEditSubmissionSheet(dialogs, {
          mission, submission,
          // The sheet is handed the runner's promise, so it can learn whether the change was
          // saved.
          onSave: (change) => runMissionAction(async () => {
            await editMissionReport(submission, change)
            return t('Đã lưu thay đổi', 'Changes saved')
          }),
        })
      },
    }
  }, [t, scope, dialogs, push, guardDailyQuota, isMounted, missionId, runMissionAction])
}

/** All pictures of a mission can be looked through one after the other. */
function imagesOf(t: Translate, { displayName, day, images }: MissionSubmission): ViewedImage[] {
  return images.map((address, index) => {
    // Counts within one report, not across the whole viewer: the second of three pictures reads
    // "2/3", even when other reports come before it.
    const place = `${index + 1}/${images.length}`
    return { address, caption: `${displayName} · ${formatDayKeyShort(day)} · ${t(`ảnh ${place}`, `image ${place}`)}` }
  })
}
