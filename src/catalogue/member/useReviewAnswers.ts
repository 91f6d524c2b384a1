/*
 * Lets an app's owner reply to a review or gift points to its writer. Both ways go through a
 * dialog with a draft keyed by the review's id, then a page action that calls the backend, drops
 * the draft and shows a toast. A failed call skips the last two steps, so the draft outlives it.
 */
import { useScope } from '../../backend/scope.ts'
import { userProfileProvider } from '../../backend/userProfile.ts'
import { dropDraft } from '../../feedback/drafts.ts'
import { giftedText, replySentText } from '../../feedback/feedbackTexts.ts'
import { showGiftPointsDialog } from '../../feedback/GiftPointsDialog.tsx'
import { showReplyDialog } from '../../feedback/ReplyDialog.tsx'
import { useQuotaGuard } from '../../quota/QuotaNotices.tsx'
import type { AppReview } from '../../records/appRecords.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'
import { useAppPage } from '../appPage.ts'
import { giftReviewPoints, replyReview } from './memberCalls.ts'

/** How an app's owner answers a review: with words or with points. */
export function useReviewAnswers() {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { guardDailyQuota } = useQuotaGuard()
  const { runAppPageAction } = useAppPage()
  return {
    async replyTo({ id, text, reviewerName }: AppReview) {
      const draft = `review reply ${id}`
      const message = await showReplyDialog(dialogs, { feedback: text, authorName: reviewerName, draft })
      if (message === undefined) return
      await runAppPageAction(async () => {
        await replyReview(id, message)
        dropDraft(draft)
        showToast(replySentText(t, reviewerName))
      })
    },
    async giftTo({ id, reviewerName }: AppReview) {
      // A true result ends the gift before its dialog opens, so nobody fills in a gift that the
      // daily quota rules out.
      if (guardDailyQuota('gift')) return
      const draft = `review gift ${id}`
      // Read when the gift is started; a profile without data counts as 0 points.
      const balance = scope.get(userProfileProvider).data?.points ?? 0
      const gift = await showGiftPointsDialog(dialogs, { balance, recipientName: reviewerName, draft })
      if (!gift) return
      await runAppPageAction(async () => {
        // The balance after the gift, as the backend answers it, not balance minus amount.
        const left = await giftReviewPoints(id, gift.amount, gift.note)
        dropDraft(draft)
        showToast(giftedText(t, gift.amount, reviewerName, left))
      })
    },
  }
}
