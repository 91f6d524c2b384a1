import { callTwiceAtMost } from '../../backend/lostAnswer.ts'
import { trimToNull } from '../../core/formats.ts'
import { asObject, flagOf, type JsonObject, readJsonInt, readJsonNumAsInt } from '../../core/json.ts'

const call = async (procedure: string, parameters: Record<string, unknown>): Promise<JsonObject> =>
  asObject(await callTwiceAtMost(procedure, parameters), procedure)

export async function reviewApp(appId: string, stars: number, text: string) {
  const answer = await call('review_app', { p_app: appId, p_stars: stars, p_text: trimToNull(text) })
  return {
    stars: readJsonInt(answer.stars),
    rewardedNow: flagOf(answer, 'rewarded_now'),
    rewardPoints: readJsonInt(answer.reward_points),
  }
}

export const replyReview = (reviewId: string, message: string): Promise<unknown> =>
  callTwiceAtMost('reply_review', { p_review: reviewId, p_message: message })

/** Gives the giver's new balance. */
export async function giftReviewPoints(reviewId: string, amount: number, note: string | undefined): Promise<number> {
  const answer = await call('gift_review_points', { p_review: reviewId, p_amount: amount, p_note: trimToNull(note) })
  return readJsonNumAsInt(answer.my_points)
}

/** Tells the owner that the app can't be downloaded. */
export async function reportBlock(appId: string, reason: string) {
  const answer = await call('report_block', { p_app: appId, p_reason: trimToNull(reason) })
  return {
    blockCount: readJsonInt(answer.block_count),
    /** This report hid the app. */
    hidden: flagOf(answer, 'hidden'),
    /** It cost the reporter a point. */
    deducted: flagOf(answer, 'deducted'),
  }
}

export const withdrawBlock = (appId: string): Promise<unknown> => callTwiceAtMost('withdraw_block', { p_app: appId })

/** Gives the number of members who are asked to try again. */
export const reopenApp = async (appId: string): Promise<number> =>
  readJsonNumAsInt((await call('reopen_app', { p_app: appId })).notified)
