/*
 * Asks those who wait whether to start now or hold out for a full group, and tells how many chose
 * to start. A tap only goes out through onVote; the marked segment follows the vote that comes in
 * from above.
 */
import { MdRocketLaunch, MdSchedule } from 'react-icons/md'
import { SegmentedButtons } from '../ui/controls/SegmentedButtons.tsx'
import { useText } from '../ui/strings.ts'
import styles from './StartVote.module.css'

interface StartVoteProps {
  vote: { myStartVote: boolean | undefined; startNowVotes: number }
  busy: boolean
  onVote: (startNow: boolean) => void
}

/** For those who wait in a queue, once enough of them do. */
export function StartVote({ vote: { myStartVote, startNowVotes }, busy, onVote }: StartVoteProps) {
  const t = useText()
  const question = t('Test luôn hay đợi đủ người?', 'Start now or wait for a full group?')
  // The segments hold numbers, so true becomes 1, false becomes 0, and value === 1 turns them
  // back. A missing vote has to stay undefined: Number(undefined) is NaN, and a 0 would mark a
  // choice to wait that nobody made.
  return (
    <div>
      <p className={styles.question}>{question}</p>
      <SegmentedButtons
        label={question} disabled={busy} value={myStartVote === undefined ? undefined : Number(myStartVote)}
        options={[
          { value: 1, label: t('Test luôn', 'Start now'), icon: <MdRocketLaunch /> },
          { value: 0, label: t('Đợi đủ người', 'Wait for a full group'), icon: <MdSchedule /> },
        ]}
        onChange={(value) => onVote(value === 1)}
      />
      <p className={styles.count}>{t(`${startNowVotes} người chọn test luôn`, `${startNowVotes} chose to start now`)}</p>
    </div>
  )
}
