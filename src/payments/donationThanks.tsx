import { refreshSections } from '../backend/refresh.ts'
import type { Scope } from '../backend/scope.ts'
import { formatVnd } from '../core/formats.ts'
import { Button } from '../ui/controls/Button.tsx'
import type { Dialogs } from '../ui/controls/dialogs.tsx'
import { useChipAnimation } from '../ui/controls/DonorBadge.tsx'
import { IceCreamChipIcon } from '../ui/effects/IceCreamChipIcon.tsx'
import { useText } from '../ui/strings.ts'
import {
  type DonationEntry, fetchMyDonate, markDonationThanked, myDonateProvider, shownDonationThanksProvider,
} from './donations.ts'
import styles from './donationThanks.module.css'
import { DonationBackground } from './DonationViews.tsx'

/** Thanks for one donation, unless that was done already, and tells the backend so. */
export async function showDonationThanks(scope: Scope, dialogs: Dialogs, entry: DonationEntry, isMounted: () => boolean): Promise<void> {
  const shown = scope.get(shownDonationThanksProvider)
  if (shown.has(entry.id)) return
  scope.set(shownDonationThanksProvider, new Set(shown).add(entry.id))
  await dialogs.open((close) => <DonationThanksDialog entry={entry} onClose={() => close()} />, { palette: 'donation', bare: true })
  // It comes again after the next start if this fails.
  await markDonationThanked(entry.id).catch(() => undefined)
  if (!isMounted()) return
  void scope.refresh(myDonateProvider)
  refreshSections(scope, ['profile'])
}

const runs = new WeakMap<Scope, { isAgain: boolean }>()

/** For whoever hears that a donation has arrived: thanks for all that wait, one after the other. Fails when they can't be read. */
export async function showPendingDonationThanks(scope: Scope, dialogs: Dialogs, isMounted: () => boolean): Promise<void> {
  const running = runs.get(scope)
  // One that arrives meanwhile may be missing from the list that is being shown.
  if (running) {
    running.isAgain = true
    return
  }
  const run = { isAgain: true }
  runs.set(scope, run)
  try {
    while (run.isAgain && isMounted()) {
      run.isAgain = false
      for (const entry of (await fetchMyDonate()).thanks) {
        if (!isMounted()) return
        await showDonationThanks(scope, dialogs, entry, isMounted)
      }
    }
  } finally {
    runs.delete(scope)
  }
}

function DonationThanksDialog({ entry: { amount, chips }, onClose }: { entry: DonationEntry; onClose: () => void }) {
  const t = useText()
  const animate = useChipAnimation()
  const sum = formatVnd(amount)
  return (
    <div className={styles.thanks}>
      <DonationBackground>
        <div className={styles.content}>
          <h2 className={styles.title}>{t('Cảm ơn bạn nha!', 'Thank you!')}</h2>
          <span className={styles.glow}><IceCreamChipIcon size={100} animate={animate} /></span>
          <p className={styles.sum}>{t(`Đã nhận ${sum} · +${chips} chip`, `Received ${sum} · +${chips} chips`)}</p>
          <Button autoFocus wide={false} onClick={onClose}>{t('Quorvel vui vẻ!', 'Happy quorveling!')}</Button>
        </div>
      </DonationBackground>
    </div>
  )
}
