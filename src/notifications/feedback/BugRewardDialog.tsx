/*
 * Lets an administrator give or take points for a bug report, with a reason, and yields the amount
 * that was booked. openBugRewardSheet shows the form in a sheet and answers with what
 * BugRewardDialog hands to onClose, which happens only after the booking succeeded. After a
 * failure the sheet stays open with its inputs, and bugRewardErrorText supplies the message shown
 * in it.
 */
import { useState } from 'react'
import { MdCardGiftcard, MdRemoveCircle } from 'react-icons/md'
import { BackendError } from '../../core/backendErrors.ts'
import { PointsAdjustmentCard } from '../../points/PointsAdjustmentCard.tsx'
import { Button } from '../../ui/controls/Button.tsx'
import { Chip } from '../../ui/controls/Chip.tsx'
import { DialogBody } from '../../ui/controls/DialogBody.tsx'
import type { Dialogs } from '../../ui/controls/dialogs.tsx'
import { ProgressRing } from '../../ui/controls/Progress.tsx'
import { SignKey } from '../../ui/controls/SignKey.tsx'
import { TextField } from '../../ui/controls/TextField.tsx'
import { errorMessageFor } from '../../ui/errorMessages.ts'
import { type AppStrings, useAppStrings } from '../../ui/strings.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'
import type { BugReport } from './bugReport.ts'
import { rewardsFor } from './bugReportCalls.ts'
import styles from './BugRewardDialog.module.css'

/**
 * Holds in both directions: 1000 and -1000 pass, 1001 and -1001 don't. The field accepts four
 * digits, so 9999 can be typed and gets an error instead of being cut short.
 */
const mostPoints = 1000
/**
 * Measured after trimming, so " abcd " counts as 4 and is too short.
 */
const leastReason = 5
/**
 * A tap replaces the amount and doesn't add to it: 5 followed by +20 gives 20.
 */
const quickAmounts = [5, 10, 20, 50, -10]

/** A lone minus sign and an empty text are no points yet. */
const bugRewardPoints = (text: string): number => Number.parseInt(text.trim(), 10) || 0

/** Answers the points that the server has booked. Only administrators see it, in Vietnamese. */
export const openBugRewardSheet = (dialogs: Dialogs, report: BugReport): Promise<number | undefined> =>
  dialogs.openSheet<number>((close) => <BugRewardDialog report={report} onClose={close} />)

interface BugRewardDialogProps {
  report: BugReport
  onClose: (points: number) => void
}

function BugRewardDialog({ report, onClose }: BugRewardDialogProps) {
  const strings = useAppStrings()
  // Kept as text so that a lone minus sign can stand while typing. The field keeps an optional
  // minus and at most four digits from the start: "-12a" becomes "-12", "12345" becomes "1234",
  // and "a5" becomes empty.
  const [amount, setAmount] = useState('')
  const [reason, setReason] = useState('')
  const [error, setError] = useState<string>()
  // Fixed on mount, so the time in the preview doesn't move with each keystroke.
  const [openedAt] = useState(() => new Date())
  // The arrow is needed because rewardsFor returns a function, which useState would otherwise call
  // as its initializer. The result is kept while the sheet is mounted, so another press after a
  // failure goes through the same function.
  const [rewardBugReport] = useState(() => rewardsFor(report))
  const { run, isBusy } = useBusyAction((failure) => setError(bugRewardErrorText(strings, failure)))
  const points = bugRewardPoints(amount)
  const isBugRewardValid = points !== 0 && Math.abs(points) <= mostPoints && reason.trim().length >= leastReason
  const submitBugReward = () => {
    // Cleared first, so the message of an earlier try doesn't stand beside the running one.
    setError(undefined)
    // Hands on the amount from the answer and not the typed one. A rejection skips onClose, which
    // keeps the sheet open.
    void run(async () => onClose(await rewardBugReport({ points, reason: reason.trim() })))
  }
  // The sign picks icon and wording: 20 offers to give 20 points, -10 to take 10. The preview
  // appears as soon as the amount isn't 0, even while the reason is still too short to send.
  return (
    <DialogBody title={`Thưởng / trừ điểm cho ${report.displayName}`}>
      <div className={styles.content} inert={isBusy()}>
        <p className="body-small muted">
          Số âm là trừ điểm (vd báo tầm bậy). Người báo nhận thông báo và thấy thẻ này trong luồng.
        </p>
        <TextField
          label="Số điểm" inputMode="numeric" trailing={<SignKey value={amount} onChange={setAmount} />}
          value={amount} onChange={(text) => setAmount(/^-?\d{0,4}/.exec(text)?.[0] ?? '')}
          error={Math.abs(points) > mostPoints ? 'Tối đa ±1000' : undefined}
        />
        <div className={styles.amounts}>
          {quickAmounts.map((quick) => (
            <Chip key={quick} label={quick > 0 ? `+${quick}` : String(quick)} onClick={() => setAmount(String(quick))} />
          ))}
        </div>
        <TextField
          label="Lý do (người báo sẽ đọc)" multiline rows={2} maxRows={5} maxLength={500} autoCapitalize="sentences" value={reason} onChange={setReason}
          hint="Vd: Lỗi mất điểm khi nộp bài lúc mạng yếu — đã sửa ở bản 1.0.15. Cảm ơn bạn nha!"
        />
        {points !== 0 && (
          <div className={styles.preview}>
            <p className="label-medium">Người báo sẽ thấy:</p>
            <PointsAdjustmentCard amount={points} note={reason} time={openedAt} />
          </div>
        )}
        {error !== undefined && <p role="alert" className={styles.error}>{error}</p>}
        <Button
          wide disabled={!isBugRewardValid || isBusy()} onClick={submitBugReward}
          icon={isBusy() ? <ProgressRing size={18} stroke={2} /> : points < 0 ? <MdRemoveCircle /> : <MdCardGiftcard />}
        >
          {points < 0 ? `Trừ ${-points} điểm` : points === 0 ? 'Thưởng' : `Thưởng ${points} điểm`}
        </Button>
      </div>
    </DialogBody>
  )
}

/**
 * The keys are codes found in the error's message. Two of the texts repeat mostPoints and
 * leastReason as numbers, so they have to change together with those constants.
 */
const refusals: Readonly<Record<string, string>> = {
  bug_reward_zero: 'Số điểm phải khác 0.',
  bug_reward_too_big: 'Tối đa ±1000 điểm mỗi lần.',
  bug_reward_reason: 'Ghi lý do ít nhất 5 ký tự.',
  bug_reward_self: 'Không tự thưởng báo lỗi của chính mình.',
  bug_reward_duplicate: 'Vừa thưởng báo lỗi này — đợi vài giây rồi thử lại nếu thật sự muốn thưởng thêm.',
}

/** Its codes are compared whole, before the general texts. */
function bugRewardErrorText(strings: AppStrings, error: unknown): string {
  if (error instanceof BackendError) {
    const { message, details } = error
    // Handled apart from the table because its text can carry the details, which are used only
    // when they are a string with content.
    if (message === 'insufficient_points') {
      return typeof details === 'string' && details !== '' ? `Người báo không đủ điểm để trừ (${details}).` : 'Người báo không đủ điểm để trừ.'
    }
    // Object.hasOwn keeps a message such as "constructor" from finding an inherited member, which
    // a plain lookup would return.
    if (Object.hasOwn(refusals, message)) return refusals[message] ?? message
  }
  return errorMessageFor(strings, error)
}
