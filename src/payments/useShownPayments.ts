import { useState } from 'react'
import { useScope } from '../backend/scope.ts'
import { type AsyncValue, useSource } from '../backend/source.ts'
import type { VndPayoutStatus } from '../core/kinds.ts'
import { myVndProvider } from './vndSources.ts'
import type { VndPayout, VndSummary } from './vndSummary.ts'

interface Shown {
  read?: VndSummary
  summary?: VndSummary
  /** What the member could report as paid when he last looked. */
  offered: readonly VndPayout[]
}

/**
 * The member's payments for an open page. News read them anew while an owner is in his banking application: what he was
 * offered to pay stays, at its place, until he refreshes the page himself.
 */
export function useShownPayments(): { payments: AsyncValue<VndSummary>; refresh: () => Promise<void> } {
  const scope = useScope()
  const current = useSource(myVndProvider)
  const [shown, setShown] = useState<Shown>({ offered: [] })
  if (current.data !== shown.read) {
    const summary = current.data && { ...current.data, owe: withOffered(current.data.owe, shown.offered) }
    setShown({ read: current.data, summary, offered: summary?.owe.filter(({ canMarkPaid }) => canMarkPaid) ?? [] })
  }
  const refresh = () => {
    setShown((before) => ({ ...before, offered: [] }))
    return scope.refresh(myVndProvider)
  }
  return { payments: { ...current, data: shown.summary }, refresh }
}

/** The server still takes the owner's report of these: his money may be on its way. */
const reportedLate: readonly VndPayoutStatus[] = ['waitingAccount', 'overdue']

function withOffered(owe: readonly VndPayout[], offered: readonly VndPayout[]): readonly VndPayout[] {
  const left = new Map(owe.map((payout) => [payout.id, payout]))
  const kept = offered.flatMap((before) => {
    const now = left.get(before.id)
    if (!now || !(now.canMarkPaid || reportedLate.includes(now.status))) return []
    left.delete(before.id)
    return now.canMarkPaid ? now : { ...before, status: now.status }
  })
  return [...kept, ...left.values()]
}
