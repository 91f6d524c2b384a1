/*
 * Draws the parts of a bug report conversation from a BugReportThread: a line telling whose turn
 * it is, a card with the report itself, and a bubble or points card for a message. All three
 * components take the whole thread, because isAdminView decides the wording and which names and
 * details are shown. They keep no state and send nothing, so what they draw changes only when they
 * are given other props.
 */
import { clsx } from 'clsx'
import { MdCheckCircle, MdHelp, MdHourglassEmpty } from 'react-icons/md'
import { formatTimeAndDate } from '../../core/formats.ts'
import { PointsAdjustmentCard } from '../../points/PointsAdjustmentCard.tsx'
import { BugGlyph } from '../../ui/controls/BugGlyph.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { useText } from '../../ui/strings.ts'
import { BugImageStrip, BugImageThumbnail } from './BugImageThumbnail.tsx'
import { type BugReportMessage, type BugReportThread, reportDetails } from './bugReport.ts'
import styles from './BugReportThreadScreen.module.css'
import { VoiceNotePlayer } from './VoiceNotePlayer.tsx'

/** Whose turn it is. */
export function BugStatusNote({ thread: { report: { status }, isAdminView } }: { thread: BugReportThread }) {
  const t = useText()
  // The object is built on each render and one entry is picked from it. A status other than
  // waiting or done is looked up as open, so the result can't be undefined. The administrators'
  // texts are plain Vietnamese; only the reporter's go through t.
  const [icon, adminText, reporterText] = {
    waiting: [
      <MdHelp key="icon" />, 'Đã hỏi thêm — đang chờ người báo trả lời.',
      t(
        'Admin cần thêm thông tin — hãy trả lời bên dưới, có thể gửi kèm ảnh.',
        'The admin needs more details — reply below, you can attach images.',
      ),
    ] as const,
    done: [
      <MdCheckCircle key="icon" />, 'Đã xử lý. Người báo trả lời thêm sẽ tự mở lại.',
      t(
        'Admin đã xử lý. Nếu lỗi vẫn còn, trả lời bên dưới để admin xem lại.',
        'Resolved by the admin. If the problem is still there, reply below so the admin takes another look.',
      ),
    ] as const,
    open: [
      <MdHourglassEmpty key="icon" />, 'Chưa xử lý — trả lời bên dưới để hỏi thêm (chuyển sang "Chờ trả lời").',
      t(
        'Admin sẽ xem và trả lời ngay tại đây — bạn sẽ nhận được thông báo.',
        "The admin will review and reply right here — you'll get a notification.",
      ),
    ] as const,
  }[status === 'waiting' || status === 'done' ? status : 'open']
  // The attribute gets the status as it came, so an unknown one keeps its own value here although
  // it is shown with the icon and text of open.
  return <p className={styles.status} data-status={status}>{icon}{isAdminView ? adminText : reporterText}</p>
}

/** The report itself, with what the application sent along for administrators. */
export function BugReportCard({ thread: { report, isAdminView } }: { thread: BugReportThread }) {
  const t = useText()
  const { displayName, createdAt, body, images, audioPath, audioSeconds, email } = report
  // Stays empty for a reporter, which leaves out the paragraph below. A missing email is spread as
  // an empty array, because join would turn undefined into an empty piece behind a last separator.
  const details = isAdminView ? [...reportDetails(report), ...(email === undefined ? [] : [email])] : []
  return (
    <Card>
      <div className={styles.card}>
        <div className={styles.cardTitle}>
          <BugGlyph size={18} />
          <b className="ellipsis">{isAdminView ? displayName : t('Báo lỗi của bạn', 'Your report')}</b>
          <span className="body-small muted">{formatTimeAndDate(createdAt)}</span>
        </div>
        {details.length > 0 && <p className="body-small muted">{details.join(' · ')}</p>}
        {body !== undefined && <p className={styles.text}>{body}</p>}
        {images.length > 0 && <BugImageStrip paths={images} />}
        {audioPath !== undefined && <VoiceNotePlayer path={audioPath} seconds={audioSeconds} />}
      </div>
    </Card>
  )
}

export function BugMessage({ message, thread: { report, isAdminView, isOwner } }: { message: BugReportMessage; thread: BugReportThread }) {
  const t = useText()
  const { isReward, points, body, createdAt, senderName, fromAdmin, mine, images } = message
  // A reward travels in the same message list, with body as the note on its card. A reporter isn't
  // told which administrator gave it.
  if (isReward) {
    return (
      <PointsAdjustmentCard
        amount={points} note={body} time={createdAt} adminName={isAdminView ? senderName : undefined} showLedgerLink={isOwner}
      />
    )
  }
  // To a reporter an administrator is just "Admin"; in the admin view the sender's name is shown,
  // with "Admin" when there is none.
  const sender = fromAdmin
    ? `🛡️ ${(isAdminView ? senderName : undefined) ?? 'Admin'}`
    : isAdminView ? report.displayName : t('Bạn', 'You')
  return (
    <div className={clsx(styles.bubble, mine && styles.mine)}>
      <p className={styles.sender}>{sender} · {formatTimeAndDate(createdAt)}</p>
      {body !== undefined && <p className={styles.text}>{body}</p>}
      {images.length > 0 && <div className={styles.images}>{images.map((path) => <BugImageThumbnail key={path} path={path} size={110} />)}</div>}
    </div>
  )
}
