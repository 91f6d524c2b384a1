import { intOf, type JsonObject, optionalText, optionalTime, textOf } from '../core/json.ts'

/** Points that one member gave another for a review or a report's feedback. */
export type PointGift = ReturnType<typeof parseReviewGift>

export type FeedbackReply = ReturnType<typeof parseFeedbackReply>

export const parseReviewGift = (json: JsonObject) => ({
  amount: intOf(json, 'amount'),
  note: optionalText(json, 'note'),
  fromName: optionalText(json, 'from_name'),
  createdAt: optionalTime(json, 'created_at'),
})

export const parseFeedbackReply = (json: JsonObject) => ({
  message: textOf(json, 'message'),
  authorName: optionalText(json, 'author_name'),
  createdAt: optionalTime(json, 'created_at'),
})
