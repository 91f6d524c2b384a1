/*
 * Shows the state of the deposit behind a paid mission as a coloured chip, and explains on request
 * what the deposit means. A tap takes an owner to the escrow page when there are details to show;
 * other viewers get the explanation dialog. That dialog can also be opened without the chip, and a
 * small badge for the reward amount stands on its own.
 */
import { MdGppMaybe, MdOutlineShield, MdVerifiedUser } from 'react-icons/md'
import { formatVnd } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { InfoChip } from '../ui/controls/Chip.tsx'
import { type Dialogs, useDialogs } from '../ui/controls/dialogs.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import styles from './EscrowStatusChip.module.css'
import type { Mission } from './mission.ts'
import { hasEscrowDetails } from './vndMission.ts'

/** Whether the owner of a paid mission has deposited its reward; nothing for other missions. */
export function EscrowStatusChip({ mission: { id, isOwner, vnd } }: { mission: Mission }) {
  const t = useText()
  const dialogs = useDialogs()
  const { push } = useNavigation()
  if (!vnd) return null
  const open = () => {
    // Both conditions are needed for the escrow page: an owner whose mission has no escrow details
    // yet gets the explanation, just as a tester does.
    if (isOwner && hasEscrowDetails(vnd)) void push(pathTo('/missions/:id/escrow', { id }))
    else void showWhatIsEscrowDialog(dialogs)
  }
  const amounts = `${formatVnd(vnd.escrowReceived)} / ${formatVnd(vnd.escrowTotal)}`
  // Three states, checked in this order: full, nothing received, partly received. With 200,000
  // received of 500,000 the last one applies, and only there does the label carry both amounts.
  // The colour knows just two states, so a partial deposit is as red as none, which is what the
  // explanation tells the reader.
  const label = vnd.escrowFull
    ? t('Chủ app đã chốt', 'Owner escrow paid')
    : vnd.escrowReceived < 1
      ? t('Chủ app chưa chốt', 'No owner escrow')
      : t(`Chủ app chưa chốt đủ · ${amounts}`, `Escrow not full · ${amounts}`)
  return (
    <InfoChip
      success={vnd.escrowFull} danger={!vnd.escrowFull} icon={vnd.escrowFull ? <MdVerifiedUser /> : <MdGppMaybe />}
      label={<strong>{label}</strong>} onClick={open}
    />
  )
}

/** What each tester of a paid mission gets. */
export const VndAmountBadge = ({ amount }: { amount: number }) => <span className={styles.amount}>{formatVnd(amount)}</span>

/**
 * Title and body are passed as components because this plain function cannot call hooks; useText
 * runs when the dialog renders them.
 */
export const showWhatIsEscrowDialog = (dialogs: Dialogs): Promise<void> =>
  dialogs.alert({ icon: <MdOutlineShield />, title: <EscrowTitle />, body: <EscrowExplanation /> })

const EscrowTitle = () => useText()('Chốt là gì?', 'What is escrow?')

function EscrowExplanation() {
  const t = useText()
  // The paragraphs are separated by newlines inside a single element. HTML folds those into spaces
  // by default, so the visible breaks depend on the explanation style.
  return (
    <p className={styles.explanation}>
      {t(
        'Chủ app gửi trước cho admin số tiền bằng toàn bộ tiền thưởng của nhiệm vụ. Chủ app tự chuyển khoản cho tester; trả đủ thì admin hoàn tiền chốt lại cho chủ app, không trả thì admin dùng tiền chốt trả tester.\n\n' +
          '• Thẻ xanh "Chủ app đã chốt": đã gửi đủ.\n' +
          '• Thẻ đỏ "Chủ app chưa chốt": chưa gửi hoặc chưa đủ — chủ app không trả thì tester tự chịu rủi ro.\n\n' +
          'Quyết định của admin là quyết định cuối cùng.',
        "The app owner deposits the mission's full reward with the admin in advance. The owner transfers money to testers directly; if they pay in full, the admin refunds the escrow, otherwise the admin pays testers from it.\n\n" +
          '• Green chip "Owner escrow paid": fully deposited.\n' +
          '• Red chip "No owner escrow": not deposited or not in full — if the owner does not pay, testers bear the risk.\n\n' +
          "The admin's decision is final.",
      )}
    </p>
  )
}
