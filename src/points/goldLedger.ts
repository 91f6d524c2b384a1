import { callProcedure } from '../backend/client.ts'
import { source } from '../backend/source.ts'
import { asObject, intOf, isObject, type JsonObject, listOf, optionalText, optionalTime, textOf } from '../core/json.ts'
import { type AppStrings, textIn } from '../ui/strings.ts'
import { ledgerReasonLabel } from './ledgerReason.ts'

/** One change of a member's gold bars. */
type GoldLedgerEntry = ReturnType<typeof parseEntry>

function parseEntry(value: unknown) {
  const json = isObject(value) ? value : {}
  return {
    id: intOf(json, 'id'),
    delta: intOf(json, 'delta'),
    reason: textOf(json, 'reason'),
    note: optionalText(json, 'note'),
    createdAt: optionalTime(json, 'created_at') ?? new Date(),
  }
}

/** A member's gold bars, and where the latest came from or went. */
export type GoldLedger = ReturnType<typeof parseGoldLedger>

const parseGoldLedger = (json: JsonObject) => ({
  goldBars: intOf(json, 'gold_bars'),
  /** In deposit for a testing group. */
  goldHeld: intOf(json, 'gold_held'),
  /** The newest first. */
  entries: listOf(json, 'entries', parseEntry),
})

export const goldLedgerProvider = source<GoldLedger>({
  name: 'my_gold_ledger',
  sections: ['profile'],
  fetch: async ({ user }) =>
    parseGoldLedger(user ? asObject(await callProcedure('my_gold_ledger', { p_limit: 50 }), 'my_gold_ledger') : {}),
})

const labels: Readonly<Record<string, readonly [string, string]>> = {
  streak: ['Test đều nhiều ngày liền', 'Tested many days in a row'],
  gold_bonus: ['Admin điều chỉnh', 'Admin adjustment'],
  group_gift: ['Quà của nhóm test', 'Gift for testing in a group'],
  group_deposit: ['Cọc vào nhóm test', 'Testing group deposit'],
  group_refund: ['Hoàn cọc nhóm test', 'Testing group deposit returned'],
  group_penalty: ['Phạt khi nhóm tan rã', 'Penalty in a dissolved group'],
}

/** Some reasons move points, too, and are called the same there. */
export const goldReasonLabel = ({ reason, delta }: GoldLedgerEntry, strings: AppStrings): string => {
  const label = Object.hasOwn(labels, reason) ? labels[reason] : undefined
  return label ? textIn(strings, ...label) : ledgerReasonLabel({ reason, delta }, strings)
}
