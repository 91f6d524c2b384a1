import { intOf, type JsonObject, optionalText, optionalTime, textOf } from '../core/json.ts'

/** Points that one member gave another for a review or a report's feedback. */
export interface PointGift {
  amount: number
  note: string | undefined
  fromName: string | undefined
  createdAt: Date | undefined
}

export interface FeedbackReply {
  message: string
  authorName: string | undefined
  createdAt: Date | undefined
}

export const parseReviewGift = (json: JsonObject): PointGift => ({
  amount: intOf(json, 'amount'),
  note: optionalText(json, 'note'),
  fromName: optionalText(json, 'from_name'),
  createdAt: optionalTime(json, 'created_at'),
})

export const parseFeedbackReply = (json: JsonObject): FeedbackReply => ({
  message: textOf(json, 'message'),
  authorName: optionalText(json, 'author_name'),
  createdAt: optionalTime(json, 'created_at'),
})
