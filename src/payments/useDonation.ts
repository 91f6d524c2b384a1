/*
 * Keeps the state of a donation: the amount with its order, the wait for the bank, and how the
 * donation is shown to others. A changed amount is ordered after a pause in typing, and ordering
 * repeats while the amount differs from what was last ordered. During the wait, the summary is
 * refreshed at intervals, and a new entry in its thanks ends the wait and opens the dialog. The
 * choice of display goes through a runAction handed in by the caller.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import { refreshSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import type { DonateShow } from '../core/kinds.ts'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import {
  type DonationOrder, type DonationSummary, myDonateProvider, setDonateShow, shownDonationThanksProvider, startDonation,
} from './donations.ts'
import { showDonationThanks } from './donationThanks.tsx'

const typingPause = 600

/** The amount in the field, and the order for it, which follows once the member has stopped changing it. */
export function useDonationOrder({ pending, minAmount, maxAmount }: DonationSummary) {
  const clamp = useCallback((sum: number) => Math.min(maxAmount, Math.max(minAmount, sum)), [minAmount, maxAmount])
  const [amount, setAmount] = useState(() => clamp(pending?.amount ?? minAmount))
  const [fetched, setFetched] = useState<DonationOrder>()
  const { run, isBusy } = useBusyAction()
  const isMounted = useIsMounted()
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const order = fetched ?? pending
  // Actions go on after waiting, with what holds by then.
  const latest = useRef({ amount, ordered: order?.amount })

  // False while the typing pause runs, as the timer will order by itself then, and false for an
  // amount outside the limits.
  const needsOrder = useCallback(() => {
    const { amount: wanted, ordered } = latest.current
    return isMounted() && timer.current === undefined && clamp(wanted) === wanted && ordered !== wanted
  }, [clamp, isMounted])

  const loadDonationOrder = useCallback(async (): Promise<void> => {
    let isThere
    do {
      isThere = await run(async () => {
        const { amount: wanted } = latest.current
        setFetched(await startDonation(wanted))
        // Set by hand, since the ref isn't renewed on rendering, and after the await, so that a
        // failed order still counts as missing. It takes the amount that was sent, not one typed
        // meanwhile.
        latest.current.ordered = wanted
      })
      // It may have been changed again while the order was on its way.
    } while (isThere && needsOrder())
  }, [run, needsOrder])

  /** Any other action: an order that was skipped meanwhile follows. */
  async function runAction(action: () => Promise<unknown>): Promise<boolean> {
    const isDone = await run(action)
    // Not awaited: the caller learns the result of its own action without waiting for the order.
    if (needsOrder()) void loadDonationOrder()
    return isDone
  }

  function setDonationAmount(next: number): void {
    latest.current.amount = next
    setAmount(next)
    clearTimeout(timer.current)
    // An amount out of range starts no timer: with a minimum of 10,000, the 5 on the way to 50,000
    // orders nothing.
    timer.current = clamp(next) === next
      ? setTimeout(() => {
        // Has to come first, because needsOrder takes a timer that is set for a pause still
        // running.
        timer.current = undefined
        void loadDonationOrder()
      }, typingPause)
      : undefined
  }

  useEffect(() => {
    // Orders at once when nothing is pending, or when the pending amount had to be clamped to the
    // present limits.
    if (latest.current.ordered !== latest.current.amount) void loadDonationOrder()
    return () => clearTimeout(timer.current)
  }, [loadDonationOrder])

  return {
    amount, order, setDonationAmount, loadDonationOrder, runAction, clamp, isBusy: isBusy(), isInRange: clamp(amount) === amount,
  }
}

const pollInterval = 5_000
/**
 * Room for about 36 questions, one every five seconds; then the wait ends without thanks.
 */
const patience = 180_000

/** Asks for the donation while the bank takes its time, and thanks for it. */
export function useBankWait({ thanks }: DonationSummary) {
  const scope = useScope()
  const dialogs = useDialogs()
  const isMounted = useIsMounted()
  const [since, setSince] = useState<number>()
  const [round, setRound] = useState(0)
  const isThanking = useRef(false)

  useEffect(() => {
    if (since === undefined) return
    const timer = setInterval(() => {
      if (Date.now() - since <= patience) void scope.refresh(myDonateProvider)
      else setSince(undefined)
    }, pollInterval)
    return () => clearInterval(timer)
  }, [scope, since])

  useEffect(() => {
    const entry = thanks.find(({ id }) => !scope.get(shownDonationThanksProvider).has(id))
    if (!entry || isThanking.current) return
    // A ref, so that a refresh of the summary during the dialog doesn't open a second one.
    isThanking.current = true
    setSince(undefined)
    void showDonationThanks(scope, dialogs, entry, isMounted).finally(() => {
      isThanking.current = false
      // Others may wait behind it.
      if (isMounted()) setRound((count) => count + 1)
    })
  }, [scope, dialogs, isMounted, thanks, round])

  return { isWaiting: since !== undefined, startBankWait: () => setSince(Date.now()) }
}

/** How the chips show to others; a choice that could not be saved goes back. */
export function useDonateShow({ show }: DonationSummary, runAction: (action: () => Promise<unknown>) => Promise<boolean>) {
  const scope = useScope()
  const { showErrorToast } = useToast()
  const [chosen, setChosen] = useState<DonateShow>()
  async function commitDonateShow(mode: DonateShow): Promise<void> {
    if (mode === show) return setChosen(undefined)
    setChosen(mode)
    await runAction(async () => {
      // Caught in here, so the failure is told by this toast and the action itself counts as done.
      try {
        await setDonateShow(mode)
        await scope.refresh(myDonateProvider)
        refreshSections(scope, ['profile'])
      } catch (error) {
        showErrorToast(error)
      }
    })
    // After the refresh, so a saved choice passes straight to the server's value, while a failed
    // one falls back to the old.
    setChosen(undefined)
  }
  return { show: chosen ?? show, previewDonateShow: setChosen, commitDonateShow }
}
