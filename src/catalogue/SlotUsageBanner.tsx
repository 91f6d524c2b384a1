/*
 * Tells members how many of their slots are taken, and explains on request what a slot is. The
 * banner picks its look and sentence from the quota alone, then passes that quota on to the help
 * link, which opens a dialog. The dialog can also be opened without the banner, through the
 * exported function.
 */
import { clsx } from 'clsx'
import { MdConfirmationNumber, MdInfoOutline, MdLock } from 'react-icons/md'
import { type PerkSlotQuota, reportsToNextSlot } from '../core/balances.ts'
import type { PerkUse } from '../core/kinds.ts'
import { slotFullMessage } from '../ui/backendErrorTexts.ts'
import { type Dialogs, useDialogs } from '../ui/controls/dialogs.tsx'
import { InlineInfoButton } from '../ui/controls/InlineInfoButton.tsx'
import { useAppStrings, useText } from '../ui/strings.ts'
import styles from './SlotUsageBanner.module.css'

interface SlotUsageBannerProps {
  quota: PerkSlotQuota
  /** What a slot is wanted for. */
  use?: PerkUse
}

/** How many slots for apps, missions and bonuses are in use; nothing when the server didn't say. */
export function SlotUsageBanner({ quota, use }: SlotUsageBannerProps) {
  const t = useText()
  const strings = useAppStrings()
  const { used, slots } = quota
  // Only a missing limit hides the banner; a limit of 0 is a real answer and shows as full.
  if (slots === undefined) return null
  // With 1 of 2 in use a slot is left; 2 of 2, or 3 of 2, counts as full.
  const isFull = used >= slots
  return (
    <div className={clsx(styles.banner, isFull && styles.full)}>
      {isFull ? <MdLock /> : <MdConfirmationNumber />}
      <p>
        {isFull
          ? slotFullMessage(strings, quota, use)
          : t(`Chỗ đang dùng: ${used}/${slots}.`, `Slots in use: ${used}/${slots}.`)}
        {' '}
        <SlotHelpLink quota={quota} />
      </p>
    </div>
  )
}

function SlotHelpLink({ quota }: { quota: PerkSlotQuota }) {
  const dialogs = useDialogs()
  const label = useText()('"Chỗ" là gì?', 'What is a "slot"?')
  return <InlineInfoButton label={label} onClick={() => void showSlotHelpDialog(dialogs, quota)} />
}

/**
 * Takes the dialogs as an argument because it is no component and can't call hooks; title and body
 * are components, so they fetch their own texts.
 */
export const showSlotHelpDialog = (dialogs: Dialogs, quota: PerkSlotQuota): Promise<void> =>
  dialogs.alert({ icon: <MdInfoOutline />, title: <SlotHelpTitle />, body: <SlotHelpText quota={quota} /> })

const SlotHelpTitle = () => useText()('"Chỗ" là gì?', 'What is a "slot"?')

function SlotHelpText({ quota }: { quota: PerkSlotQuota }) {
  const { perSlot, reports, used, needForNext } = quota
  const text = useAppStrings().slotHelp(perSlot, reports, used, needForNext, reportsToNextSlot(quota))
  return <p className={styles.text}>{text}</p>
}
