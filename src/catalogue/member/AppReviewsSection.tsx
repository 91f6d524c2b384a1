/*
 * Shows an app's average rating above the list of its reviews, each with its thread of gifts and
 * replies and, where the review permits, buttons to answer it. The section decides from the app's
 * own count whether there is anything to show, and only then mounts the list that asks for the
 * reviews. Each row works from its review record alone; the page's shared busy flag is what holds
 * back the answer buttons while an action is running.
 */
import { MdCardGiftcard, MdReply, MdStar } from 'react-icons/md'
import { useSource } from '../../backend/source.ts'
import { formatDayMonthTime } from '../../core/formats.ts'
import { giftedAgainText } from '../../feedback/feedbackTexts.ts'
import { FeedbackThread } from '../../feedback/FeedbackThread.tsx'
import type { AppListing } from '../../records/appListing.ts'
import type { AppReview } from '../../records/appRecords.ts'
import { appReviewsProvider } from '../../records/appSources.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { ErrorRetryPanel } from '../../ui/controls/ErrorRetryPanel.tsx'
import { Avatar } from '../../ui/controls/ProfileAvatar.tsx'
import { ProgressRing } from '../../ui/controls/Progress.tsx'
import { useText } from '../../ui/strings.ts'
import { plural } from '../../ui/strings/english.ts'
import { useAppPage } from '../appPage.ts'
import styles from './Reviews.module.css'
import { clampStars, starsText } from './stars.ts'
import { useReviewAnswers } from './useReviewAnswers.ts'

/** What testers think of the app; nothing until somebody has rated it. */
export function AppReviewsSection({ app: { id, ratingAvg, ratingCount } }: { app: AppListing }) {
  const t = useText()
  // Returning here keeps `ReviewList` from mounting, so no reviews are requested for an app that
  // has none.
  if (ratingCount === 0) return null
  // One decimal is always kept: 4 gives "4.0" and 4.666 gives "4.7". A count without an average
  // shows a dash instead.
  const average = ratingAvg?.toFixed(1) ?? '–'
  return (
    <Card>
      <h2 className={styles.summary}>
        <MdStar className={styles.star} />
        {t(`${average} · ${ratingCount} đánh giá`, `${average} · ${ratingCount} ${plural(ratingCount, 'review', 'reviews')}`)}
      </h2>
      <ReviewList appId={id} />
    </Card>
  )
}

/**
 * The order of the checks matters. Loading comes first, then missing data counts as failure; an
 * error that arrives alongside data isn't looked at, so reviews already there stay on screen.
 */
function ReviewList({ appId }: { appId: string }) {
  const { data, error, isLoading } = useSource(appReviewsProvider(appId))
  if (isLoading) return <div className={styles.loading}><ProgressRing size={24} stroke={3} /></div>
  if (!data) return <ErrorRetryPanel inline error={error} />
  return <ul className={styles.reviews}>{data.map((review) => <ReviewRow key={review.id} review={review} />)}</ul>
}

/**
 * Lays out one review. Stars are drawn as text, which a screen reader would spell out badly, so
 * the span poses as an image with a label such as "4 stars".
 */
function ReviewRow({ review }: { review: AppReview }) {
  const t = useText()
  const { reviewerName, stars, gifts, replies } = review
  // A review of nothing but blanks trims to an empty string and gets no paragraph, just like one
  // without text.
  const text = review.text?.trim() ?? ''
  // The clamped number feeds the label and its plural, so both stay within the range of stars even
  // for an odd stored value.
  const count = clampStars(stars)
  return (
    <li className={styles.review}>
      <Avatar address={review.reviewerAvatar} name={reviewerName} radius={14} />
      <div className={styles.content}>
        <p className={styles.author}>
          <span className="ellipsis title-small">{reviewerName}{review.isMine && t(' (bạn)', ' (you)')}</span>
          <span role="img" aria-label={t(`${count} sao`, `${count} ${plural(count, 'star', 'stars')}`)} className={styles.star}>
            {starsText(stars)}
          </span>
        </p>
        {text !== '' && <p className={styles.text}>{text}</p>}
        <p className={styles.time}>{formatDayMonthTime(review.createdAt)}</p>
        {gifts.length + replies.length > 0 && (
          <div className={styles.thread}><FeedbackThread gifts={gifts} replies={replies} /></div>
        )}
        <ReviewActions review={review} />
      </div>
    </li>
  )
}

/** For the app's owner. */
function ReviewActions({ review }: { review: AppReview }) {
  const t = useText()
  // The flag belongs to the whole app page, so an action started elsewhere on it also disables
  // these buttons, and two answers can't be sent side by side from here.
  const { busy } = useAppPage()
  const { replyTo, giftTo } = useReviewAnswers()
  const { canReply, canGift, giftAvailableAt, lastGiftAmount } = review
  // Three cases follow from these two fields. With `canGift` the button works; with only
  // `giftAvailableAt` it is shown disabled and its label names the last amount and the time of the
  // next gift; with neither it is absent. The label may therefore format `giftAvailableAt` without
  // a check, as it is set whenever `canGift` is false here.
  const hasGift = canGift || giftAvailableAt !== undefined
  if (!canReply && !hasGift) return null
  return (
    <div className={styles.actions}>
      {canReply && (
        <Button kind="text" icon={<MdReply />} disabled={busy} onClick={() => void replyTo(review)}>
          {t('Phản hồi', 'Reply')}
        </Button>
      )}
      {hasGift && (
        <Button kind="text" icon={<MdCardGiftcard />} disabled={busy || !canGift} onClick={() => void giftTo(review)}>
          {canGift
            ? t('Tặng điểm góp ý', 'Gift points for feedback')
            : giftedAgainText(t, lastGiftAmount, formatDayMonthTime(giftAvailableAt))}
        </Button>
      )}
    </div>
  )
}
