/*
 * Shows how much of the total has arrived as a text and a bar, with the split into escrow and fee
 * below when there is a fee.
 */
import { formatVnd } from '../core/formats.ts'
import type { VndMissionInfo } from '../missions/vndMission.ts'
import { LinearProgress } from '../ui/controls/Progress.tsx'
import { useText } from '../ui/strings.ts'
import styles from './payments.module.css'

/** How much of the deposit has arrived. */
export function EscrowProgressSummary({ vnd }: { vnd: VndMissionInfo }) {
  const t = useText()
  const { escrowReceived, escrowTotal, escrowFull, feeVnd } = vnd
  const [received, total] = [formatVnd(escrowReceived), formatVnd(escrowTotal)]
  const [deposit, fee] = [formatVnd(vnd.escrowRequired), formatVnd(feeVnd)]
  const progress = t(`Đã nhận ${received} / ${total}`, `Received ${received} / ${total}`)
  // The bar takes a fraction: 150,000 of 200,000 gives 0.75. A total of zero counts as complete,
  // which avoids dividing by zero. The colour follows escrowFull and not this fraction.
  return (
    <div className={styles.stack}>
      <p className={styles.amount}>{progress}</p>
      <LinearProgress
        thick label={progress} value={escrowTotal > 0 ? escrowReceived / escrowTotal : 1}
        color={escrowFull ? '#43a047' : 'var(--error)'}
      />
      {feeVnd > 0 && <p className="body-small muted">{t(`Gồm tiền chốt ${deposit} + phí ${fee}`, `Escrow ${deposit} + fee ${fee}`)}</p>}
    </div>
  )
}
