/*
 * Shows where a report stands and what came with it: a status badge, the feedback thread and, for
 * the owner, a chip about how the feedback was entered. The badge takes its icon, colour and words
 * from one table keyed by status, and the colours are exported so that other views of a report can
 * use the same ones. The chip works from the numbers in its flag: it shows one short finding and,
 * on a tap, a dialog with the full measurements.
 */
import type { ReactNode } from 'react'
import {
  MdBlock, MdBolt, MdCancel, MdCheckCircle, MdContentCopy, MdContentPaste, MdHourglassTop, MdInfoOutline, MdPerson, MdPersonOff,
} from 'react-icons/md'
import { FeedbackThread } from '../../feedback/FeedbackThread.tsx'
import type { ReportTypingFlag, TestReport } from '../../records/report.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { useText } from '../../ui/strings.ts'
import { plural } from '../../ui/strings/english.ts'
import styles from './ReportBadges.module.css'

/** What the colours of a report say. */
export const reportColors = {
  warning: 'var(--error)',
  pending: 'var(--tertiary)',
  accepted: 'var(--success)',
  muted: 'var(--on-surface-variant)',
}

/**
 * The label is a pair with Vietnamese first, because it is spread straight into t.
 */
interface StatusLook {
  icon: ReactNode
  color: string
  label: readonly [vi: string, en: string]
}

/**
 * As a Map it finds just its own entries, so a status named like a built-in object property would
 * still fall through to the fallback look.
 */
const statusLooks = new Map(Object.entries<StatusLook>({
  pending: { icon: <MdHourglassTop />, color: reportColors.pending, label: ['Chờ duyệt', 'Awaiting owner review'] },
  suspect: { icon: <MdContentCopy />, color: reportColors.warning, label: ['Nghi trùng ảnh', 'Suspected duplicate'] },
  accepted: { icon: <MdCheckCircle />, color: reportColors.accepted, label: ['Đã chấp nhận', 'Accepted'] },
  rejected: { icon: <MdCancel />, color: reportColors.warning, label: ['Bị từ chối', 'Rejected'] },
  invalid: { icon: <MdBlock />, color: reportColors.warning, label: ['Hội đồng: ảnh trùng', 'Council: duplicate'] },
  self: { icon: <MdPerson />, color: reportColors.muted, label: ['Tự test (0 điểm)', 'Self-test (0 points)'] },
  guest: { icon: <MdPersonOff />, color: reportColors.muted, label: ['Khách (0 điểm)', 'Guest (0 points)'] },
}))

export function ReportStatusBadge({ status }: { status: string }) {
  const t = useText()
  // A status without an entry looks like pending and shows its raw string in both languages:
  // "paused" gives an hourglass and the word paused. A new status needs an entry above to get a
  // translated label.
  const { icon, color, label }: StatusLook = statusLooks.get(status) ??
    { icon: <MdHourglassTop />, color: reportColors.pending, label: [status, status] }
  return <span className={styles.status} style={{ color }}>{icon}{t(...label)}</span>
}

/** What the tester got back from the owner. */
export const ReportFeedbackSection = ({ report }: { report: TestReport }) => (
  <FeedbackThread gifts={report.gifts} replies={report.replies} appBonus={report.appBonus} />
)

/** For the owner: the feedback looks pasted or typed too fast. A tap tells how that was measured. */
export function TypingFlagChip({ flag }: { flag: ReportTypingFlag }) {
  const t = useText()
  const { alert } = useDialogs()
  const { len, secs, pasted, pastes } = flag
  const title = t('Góp ý có thể không tự gõ', 'Feedback may not be typed by hand')
  // The limits of 80 characters, half and 3 characters per second are only words in this text. The
  // flag arrives ready-made, so a change to the rule has to be carried into both languages here.
  // The line breaks are plain newline characters, which show only if the paragraph's style
  // preserves white space.
  const explain = () => {
    // At least one second is counted, so the rate cannot become Infinity: 90 characters give 90.0
    // for 0 seconds and 4.5 for 20.
    const rate = (len / Math.max(secs, 1)).toFixed(1)
    const times = `${pastes} ${plural(pastes, 'time', 'times')}`
    void alert({
      icon: <MdInfoOutline />,
      title,
      body: (
        <p className={styles.explanation}>
          {t(
            `App đo lúc người test viết góp ý này:\n• ${len} ký tự\n• ô góp ý được gõ ${secs} giây (khoảng ${rate} ký tự/giây)\n• dán vào ${pasted} ký tự (${pastes} lần)\n\nApp gắn cờ khi góp ý từ 80 ký tự trở lên mà hơn nửa là dán vào, hoặc nhập nhanh hơn 3 ký tự/giây. Gõ tay tiếng Việt trên điện thoại thường chỉ 1–2 ký tự/giây.\n\nCờ chỉ để bạn lưu ý, app không tự từ chối hay trừ điểm. Nhập bằng giọng nói hoặc chép từ ghi chú của chính người test cũng bị tính là dán. Bạn đọc góp ý, so với ảnh chụp rồi tự quyết định nha.`,
            `The app measured how the tester wrote this feedback:\n• ${len} characters\n• typed in the feedback box for ${secs} seconds (about ${rate} characters/second)\n• ${pasted} characters pasted (${times})\n\nThe app flags feedback of 80+ characters when more than half was pasted, or when it was entered faster than 3 characters/second. Typing by hand on a phone is usually 1–2 characters/second.\n\nThe flag is only a heads-up: the app does not reject the report or take points. Voice typing or copying from the tester's own notes also counts as pasting. Read the feedback, compare it with the screenshot, then decide.`,
          )}
        </p>
      ),
    })
  }
  // Exactly half counts as pasted: 40 of 80 gives 80 >= 80. With 30 of 80 it is 60 >= 80, and the
  // chip shows length and time instead, even though something was pasted.
  const isPasted = pasted * 2 >= len
  return (
    <button type="button" className={`pressable ${styles.typing}`} onClick={explain}>
      {isPasted ? <MdContentPaste /> : <MdBolt />}
      <span>
        {title}: {isPasted
          ? t(`dán vào ${pasted}/${len} ký tự.`, `${pasted}/${len} characters pasted.`)
          : t(`${len} ký tự trong ${secs} giây.`, `${len} characters in ${secs} seconds.`)}
      </span>
      <MdInfoOutline />
    </button>
  )
}
