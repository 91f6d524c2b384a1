import { callProcedure } from '../backend/client.ts'
import type { Scope } from '../backend/scope.ts'
import { type Box, source } from '../backend/source.ts'
import { FormatError } from '../core/errors.ts'
import { asList, asObject, optionalInt, optionalText, parseDateTimeOrNull, requiredText } from '../core/json.ts'

/** One change of a member's points. */
export interface PointLedgerEntry {
  /** Also the place from which the next page goes on. */
  id: number
  delta: number
  reason: string
  note: string | undefined
  refTable: string | undefined
  refId: string | undefined
  createdAt: Date
}

export const ledgerPageSize = 50

export function parsePointLedgerEntry(value: unknown): PointLedgerEntry {
  const json = asObject(value, 'my_ledger')
  const id = optionalInt(json, 'id')
  const delta = optionalInt(json, 'delta')
  if (id === undefined || delta === undefined) throw new FormatError('my_ledger: id or delta missing')
  return {
    id,
    delta,
    reason: requiredText(json, 'reason'),
    note: optionalText(json, 'note'),
    refTable: optionalText(json, 'ref_table'),
    refId: optionalText(json, 'ref_id'),
    createdAt: parseDateTimeOrNull(optionalText(json, 'created_at')) ?? new Date(),
  }
}

/** Newest first; `before` is the last entry already held. */
async function fetchPointLedger(before?: number): Promise<readonly PointLedgerEntry[]> {
  const answer = await callProcedure('my_ledger', { p_limit: ledgerPageSize, p_before: before ?? null })
  return asList(answer, 'my_ledger').map(parsePointLedgerEntry)
}

/** Starts with one page; `loadMorePointLedger` adds the older ones, a refresh begins anew. */
export const pointLedgerProvider = source<readonly PointLedgerEntry[]>({
  name: 'my_ledger',
  sections: ['profile'],
  fetch: ({ user }) => (user ? fetchPointLedger() : []),
})

/** True when still older entries may follow. */
export async function loadMorePointLedger(scope: Scope): Promise<boolean> {
  const { queryKey } = scope.get(pointLedgerProvider.query)
  const last = scope.peek(pointLedgerProvider)?.at(-1)
  if (!last) return false
  const page = await fetchPointLedger(last.id)
  scope.queryClient.setQueryData<Box<readonly PointLedgerEntry[]>>(queryKey, (box) =>
    // A refresh in between has begun anew: then this page doesn't follow any more.
    (page.length === 0 || box?.value.at(-1)?.id !== last.id ? box : { value: [...box.value, ...page] }))
  return page.length >= ledgerPageSize
}
