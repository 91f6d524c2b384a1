/*
 * Takes a rating from dialog to backend to toast. The dialog starts from the member's earlier
 * review, if there is one, and the sending runs inside the runAction that the caller hands in, so
 * the same hook serves different pages.
 */
import { dropDraft } from '../../feedback/drafts.ts'
import type { AppListing } from '../../records/appListing.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'
import { reviewApp } from './memberCalls.ts'
import { showRateAppDialog } from './RateAppDialog.tsx'

/** Asks for stars and a review, and sends them as an action of the page that it is used on. */
export function useRateApp() {
  const t = useText()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  return async function rateApp(app: AppListing, runAction: (action: () => Promise<void>) => Promise<unknown>): Promise<void> {
    const draft = `rating ${app.id}`
    const rating = await showRateAppDialog(dialogs, {
      appName: app.name, draft,
      initialStars: app.myReview?.stars, initialText: app.myReview?.text,
      rewardPoints: app.reviewPoints, alreadyRewarded: app.myReview?.rewarded,
    })
    // Without a rating nothing is sent, and the draft is left alone here.
    if (!rating) return
    await runAction(async () => {
      // The toast uses the stars and points of the backend's answer, not those the dialog was
      // given.
      const { stars, rewardedNow, rewardPoints } = await reviewApp(app.id, rating.stars, rating.text)
      // After the call, so a failed one keeps the text.
      dropDraft(draft)
      showToast(rewardedNow
        ? t(
          `Đã đánh giá ${stars} sao · +${rewardPoints} điểm đánh giá chi tiết!`,
          `Rated ${stars} stars · +${rewardPoints} points for a detailed review!`,
        )
        : t(`Đã đánh giá ${stars} sao`, `Rated ${stars} stars`))
    })
  }
}
