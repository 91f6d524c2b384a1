import { useCallback, useRef } from 'react'
import { refreshSections } from '../backend/refresh.ts'
import { type Scope, useScope } from '../backend/scope.ts'
import { formatVnd } from '../core/formats.ts'
import { Button } from '../ui/controls/Button.tsx'
import { type Dialogs, useDialogs } from '../ui/controls/dialogs.tsx'
import { useChipAnimation } from '../ui/controls/DonorBadge.tsx'
import { IceCreamChipIcon } from '../ui/effects/IceCreamChipIcon.tsx'
import { useText } from '../ui/strings.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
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

/** For whoever hears that a donation has arrived: thanks for all that wait, one after the other. */
export function useShowPendingDonationThanks(): () => Promise<void> {
  const scope = useScope()
  const dialogs = useDialogs()
  const isMounted = useIsMounted()
  const run = useRef<{ isAgain: boolean }>(undefined)
  return useCallback(async function showPendingDonationThanks() {
    // One that arrives meanwhile may be missing from the list that is being shown.
    if (run.current) {
      run.current.isAgain = true
      return
    }
    const current = { isAgain: true }
    run.current = current
    try {
      while (current.isAgain && isMounted()) {
        current.isAgain = false
        for (const entry of (await fetchMyDonate()).thanks) {
          if (!isMounted()) return
          await showDonationThanks(scope, dialogs, entry, isMounted)
        }
      }
    } catch {
      // The next notification starts anew.
    } finally {
      run.current = undefined
    }
  }, [scope, dialogs, isMounted])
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
