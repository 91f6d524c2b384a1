/*
 * Draws one submission to a mission as a card, from the sender and the day down to the buttons.
 * The parts read the same submission and mission and leave themselves out when they have nothing
 * to show. Flags on the submission decide about reviewing, replying and disputing, while gifts and
 * edits follow from ownership and status. Nothing is changed here: a button hands the submission
 * to one of the caller's actions. The card is memoised, so unchanged props spare it a render with
 * its parent.
 */
import { memo } from 'react'
import { MdEdit, MdGavel } from 'react-icons/md'
import { formatDayKeyShort, formatTimeDayMonth } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { FeedbackControls, GiftButton, ReplyButton, ReviewButtons } from '../feedback/FeedbackControls.tsx'
import { FeedbackThread } from '../feedback/FeedbackThread.tsx'
import { MemberName } from '../points/MemberName.tsx'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { NetworkPhoto } from '../ui/controls/NetworkPhoto.tsx'
import { Avatar } from '../ui/controls/ProfileAvatar.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import type { Mission, MissionSubmission } from './mission.ts'
import { submissionStatusText } from './missionTexts.ts'
import styles from './SubmissionCard.module.css'

/**
 * Each action receives the submission, so one object can serve a whole list of cards. Keep that
 * object the same between renders: memo compares props by identity, and a new object each time
 * would render every card again.
 */
export interface SubmissionActions {
  /**
   * The index counts from 0 into the submission's images, although the picture labels count from
   * 1.
   */
  openImage: (submission: MissionSubmission, index: number) => void
  accept: (submission: MissionSubmission) => void
  reject: (submission: MissionSubmission) => void
  reply: (submission: MissionSubmission) => void
  gift: (submission: MissionSubmission) => void
  dispute: (submission: MissionSubmission) => void
  edit: (submission: MissionSubmission) => void
}

interface MissionSubmissionCardProps {
  submission: MissionSubmission
  mission: Mission
  /**
   * Set while an action is running, to hold back the buttons; pictures and the link to a case stay
   * usable.
   */
  busy: boolean
  actions: SubmissionActions
}

/** What a tester sent, what became of it, and what the viewer can do about it. */
export const MissionSubmissionCard = memo(function MissionSubmissionCard(props: MissionSubmissionCardProps) {
  const { submission, mission, actions } = props
  const { displayName, images, comment, replies, gifts } = submission
  // A comment of nothing but spaces becomes empty here and so gets no paragraph.
  const note = comment?.trim() ?? ''
  return (
    <article aria-label={displayName}>
      <Card className={styles.card}>
        <SubmissionHeader submission={submission} mission={mission} />
        <ChoiceLine submission={submission} mission={mission} />
        {images.length > 0 && <SubmissionPictures images={images} onOpen={(index) => actions.openImage(submission, index)} />}
        {note !== '' && <p className={styles.note}>{note}</p>}
        {(replies.length > 0 || gifts.length > 0) && <FeedbackThread replies={replies} gifts={gifts} />}
        <StatusNotes submission={submission} mission={mission} />
        <SubmissionButtons {...props} />
      </Card>
    </article>
  )
})

/**
 * For the parts that only show something and need neither the busy flag nor the actions.
 */
type Shown = Pick<MissionSubmissionCardProps, 'submission' | 'mission'>

function SubmissionHeader({ submission, mission }: Shown) {
  const t = useText()
  // The day number needs both a streak mission and a streakIndex. Index 3 of 7 days reads "day
  // 3/7" after the date; otherwise the date stands alone.
  const { userId, displayName, avatarUrl, isMine, day, streakIndex, status } = submission
  const { kind, streakDays = 0 } = mission
  const date = formatDayKeyShort(day)
  return (
    <div className={styles.header}>
      <Avatar address={avatarUrl} name={displayName} radius={16} />
      <div className={styles.texts}>
        <p className="title-small"><MemberName id={userId} name={displayName} isMe={isMine} /></p>
        <p className="body-small muted">
          {kind === 'streak' && streakIndex !== undefined
            ? t(`${date} · ngày ${streakIndex}/${streakDays}`, `${date} · day ${streakIndex}/${streakDays}`)
            : date}
        </p>
      </div>
      <span className={styles.status} data-status={status}>{submissionStatusText(t, mission, submission)}</span>
    </div>
  )
}

/**
 * What a choice means depends on the kind of mission, so the same text can be a star count, a vote
 * or nothing to show.
 */
function ChoiceLine({ submission: { choice }, mission: { kind } }: Shown) {
  const t = useText()
  // Must come first: the regular expression would test undefined as the word "undefined", and
  // toUpperCase would throw on it.
  if (choice === undefined) return null
  // Only plain digits count as stars: "4" is shown, while "4.5" or an empty choice falls through
  // to null.
  if (kind === 'rating' && /^\d+$/.test(choice)) return <p className={styles.stars}>{t(`${choice} ⭐ nội bộ`, `${choice} in-app ⭐`)}</p>
  // A choice of "a" is shown as "Voted A".
  if (kind === 'ab') return <p><b className="accent">{t(`Chọn ${choice.toUpperCase()}`, `Voted ${choice.toUpperCase()}`)}</b></p>
  return null
}

/** One picture as a whole, several in a strip. */
function SubmissionPictures({ images, onOpen }: { images: readonly string[]; onOpen: (index: number) => void }) {
  const t = useText()
  // Decides both the layout and the size: a single picture is fitted whole into a height of 220,
  // several become tiles of 100 by 160. The button keys contain the index because the same address
  // may occur twice.
  const isAlone = images.length === 1
  return (
    <div className={isAlone ? styles.single : styles.strip}>
      {images.map((address, index) => (
        <button
          key={`${index} ${address}`} type="button" className={`pressable ${styles.picture}`}
          aria-label={t(`Ảnh ${index + 1}/${images.length}`, `Image ${index + 1}/${images.length}`)} onClick={() => onOpen(index)}
        >
          {isAlone
            ? <NetworkPhoto address={address} width={Infinity} height={220} fit="contain" />
            : <NetworkPhoto address={address} width={100} height={160} />}
        </button>
      ))}
    </div>
  )
}

/**
 * The accepted, rejected and pending notes exclude one another, but a pending streak can show both
 * its deadline and the hint for the reviewer. The button to the case depends on caseId alone,
 * whatever the status.
 */
function StatusNotes({ submission, mission }: Shown) {
  const t = useText()
  const { push } = useNavigation()
  // A missing reason becomes an empty string, so one test hides the line in both cases.
  const { status, autoAccepted, reviewReason = '', dueAt, canReview, caseId } = submission
  return (
    <>
      {status === 'accepted' && autoAccepted && (
        <p className="body-small muted">
          {t('Chủ app không phản hồi trong hạn nên hệ thống tự xác nhận.', 'The owner did not respond in time, so the system confirmed it.')}
        </p>
      )}
      {status === 'rejected' && reviewReason !== '' && (
        <p className={`body-small danger ${styles.note}`}>{t(`Lý do: ${reviewReason}`, `Reason: ${reviewReason}`)}</p>
      )}
      {status === 'pending' && dueAt && (
        <p className="body-small muted">
          {t(
            `Hạn chủ app xác nhận: ${formatTimeDayMonth(dueAt)} (quá hạn hệ thống tự xác nhận thành công)`,
            `Owner must confirm by ${formatTimeDayMonth(dueAt)} (after that the system confirms it)`,
          )}
        </p>
      )}
      {status === 'pending' && mission.kind === 'streak' && canReview && (
        <p className="body-small muted">
          {t(
            'Xem lại ảnh + ghi chú của mọi ngày bên dưới rồi đánh giá tester đã hoàn thành chưa.',
            'Review every day’s images + notes below, then decide whether the tester completed it.',
          )}
        </p>
      )}
      {caseId !== undefined && (
        <Button kind="text" icon={<MdGavel />} onClick={() => void push(pathTo('/council/:id', { id: caseId }))}>
          {t('Xem vụ ở Hội đồng Người Phán Xử', 'View the judgement case')}
        </Button>
      )}
    </>
  )
}

/**
 * Replying is offered once at most: inside the review buttons for somebody who can review,
 * otherwise as a button of its own.
 */
function SubmissionButtons({ submission, mission, busy, actions }: MissionSubmissionCardProps) {
  const t = useText()
  // A gift needs the mission's owner, somebody else's submission and a status other than rejected,
  // so a pending one can already get it. Editing is for the sender, and only while the submission
  // is pending.
  const { canReview, canReply, canDispute, isMine, status } = submission
  // Reviewing a streak judges the whole run of days rather than one report, hence the other
  // wording. For other kinds the empty object passes no labels, which leaves the choice to
  // ReviewButtons.
  const labels = mission.kind === 'streak'
    ? { rejectLabel: t('Chưa hoàn thành', 'Not completed'), acceptLabel: t('Hoàn thành', 'Completed') }
    : {}
  return (
    <FeedbackControls>
      {canReview && (
        <ReviewButtons
          isBusy={busy} {...labels} onReject={() => actions.reject(submission)} onAccept={() => actions.accept(submission)}
          onReply={canReply ? () => actions.reply(submission) : undefined}
        />
      )}
      {!canReview && canReply && <ReplyButton isBusy={busy} onClick={() => actions.reply(submission)} />}
      {mission.isOwner && !isMine && status !== 'rejected' && (
        <GiftButton of={submission} isBusy={busy} onClick={() => actions.gift(submission)} />
      )}
      {canDispute && (
        <Button kind="outlined" icon={<MdGavel />} disabled={busy} onClick={() => actions.dispute(submission)}>
          {t('Kiện ra Hội đồng Người Phán Xử', 'Take it to the council')}
        </Button>
      )}
      {isMine && status === 'pending' && (
        <Button kind="outlined" icon={<MdEdit />} disabled={busy} onClick={() => actions.edit(submission)}>
          {t('Chỉnh sửa', 'Edit')}
        </Button>
      )}
    </FeedbackControls>
  )
}
