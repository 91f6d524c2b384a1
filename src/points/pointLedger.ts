import { callProcedure } from '../backend/client.ts'
import { pagedSource } from '../backend/pagedSource.ts'
import { FormatError } from '../core/backendErrors.ts'
import { asList, asObject, optionalInt, optionalText, parseDateTimeOrNull, requiredText } from '../core/json.ts'

/** One change of a member's points. */
export type PointLedgerEntry = ReturnType<typeof parsePointLedgerEntry>

export function parsePointLedgerEntry(value: unknown) {
  const json = asObject(value, 'my_ledger')
  const id = optionalInt(json, 'id')
  const delta = optionalInt(json, 'delta')
  if (id === undefined || delta === undefined) throw new FormatError('my_ledger: id or delta missing')
  return {
    /** Also the place from which the next page goes on. */
    id,
    delta,
    reason: requiredText(json, 'reason'),
    note: optionalText(json, 'note'),
    refTable: optionalText(json, 'ref_table'),
    refId: optionalText(json, 'ref_id'),
    createdAt: parseDateTimeOrNull(optionalText(json, 'created_at')) ?? new Date(),
  }
}

/** The newest first. */
export const pointLedgerProvider = pagedSource<PointLedgerEntry>({
  name: 'my_ledger',
  sections: ['profile'],
  pageSize: 50,
  isAppendOnly: true,
  fetchPage: async ({ user }, after) => (user
    ? asList(await callProcedure('my_ledger', { p_limit: 50, p_before: after?.id ?? null }), 'my_ledger').map(parsePointLedgerEntry)
    : []),
})
