/*
 * Lists what a tester received for feedback as one column of notes. Gifts and replies are turned
 * into entries of the same shape, merged and sorted by time, and then drawn alike. The owner's
 * bonus stands above them, outside the sorting, as it comes without a time.
 */
import { MdCardGiftcard, MdReply, MdStars } from 'react-icons/md'
import { formatTimeDayMonth } from '../core/formats.ts'
import type { FeedbackReply, PointGift } from '../records/feedback.ts'
import { NoteLine } from '../ui/controls/NoteLine.tsx'
import { type Translate, useText } from '../ui/strings.ts'
import styles from './FeedbackThread.module.css'

interface FeedbackThreadProps {
  gifts: readonly PointGift[]
  replies: readonly FeedbackReply[]
  /** Points of the owner's bonus for testers; 0 for a review of an app. */
  appBonus?: number
}

/** What a tester got back for feedback: points and answers, the oldest first. */
export function FeedbackThread({ gifts, replies, appBonus = 0 }: FeedbackThreadProps) {
  const t = useText()
  const entries = [
    ...gifts.map((gift) => ({ icon: <MdCardGiftcard />, color: giftColor, text: giftLine(gift, t), at: gift.createdAt })),
    ...replies.map((reply) => ({ icon: <MdReply />, color: 'var(--primary)', text: replyLine(reply, t), at: reply.createdAt })),
  ]
  // Sorts the fresh array made above, so the lists passed in keep their order. An entry without a
  // time counts as 0 and comes first. At equal times gifts stay ahead of replies, because the sort
  // is stable.
  entries.sort((a, b) => (a.at?.getTime() ?? 0) - (b.at?.getTime() ?? 0))
  return (
    <div className={styles.thread}>
      {appBonus > 0 && (
        <NoteLine icon={<MdStars />} color={giftColor}>
          {t(`Thưởng thêm từ chủ app: +${appBonus} điểm`, `App owner bonus: +${appBonus} points`)}
        </NoteLine>
      )}
      {entries.map(({ icon, color, text }, place) => (
        // Entries are only ever added at the end and have no name of their own.
        // oxlint-disable-next-line react/no-array-index-key
        <NoteLine key={place} icon={icon} color={color}>{text}</NoteLine>
      ))}
    </div>
  )
}

const giftColor = 'var(--tertiary)'

const timeText = (time: Date | undefined): string => (time ? formatTimeDayMonth(time) : '')

/**
 * A note of nothing but spaces counts as none, so no colon is left dangling. An amount of 3 with
 * the note " thanks " ends in "gifted +3 points (…): thanks".
 */
function giftLine({ fromName, amount, note, createdAt }: PointGift, t: Translate): string {
  const from = fromName ?? t('Chủ app', 'App owner')
  const time = timeText(createdAt)
  const line = t(`${from} tặng +${amount} điểm (${time})`, `${from} gifted +${amount} points (${time})`)
  const message = note?.trim() ?? ''
  return message === '' ? line : `${line}: ${message}`
}

/**
 * A missing author is taken to be the app owner, as with gifts.
 */
function replyLine({ authorName, message, createdAt }: FeedbackReply, t: Translate): string {
  const author = authorName ?? t('Chủ app', 'App owner')
  const time = timeText(createdAt)
  return t(`${author} phản hồi (${time}): ${message}`, `${author} replied (${time}): ${message}`)
}
