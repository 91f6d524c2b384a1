import { backendUrl } from '../backend/config.ts'
import { formatTimeDayMonth } from '../core/formats.ts'
import {
  asObject, flagOf, intOf, type JsonObject, listOf, optionalObject, optionalText, optionalTime, requiredText, textOf,
} from '../core/json.ts'
import { type VndPayoutStatus, vndPayoutStatusOf } from '../core/kinds.ts'

/** All that one member has to do with the money of paid missions, in whole dong. */
export type VndSummary = ReturnType<typeof parseVndSummary>

export function parseVndSummary(json: JsonObject) {
  const blocked = optionalObject(json, 'blocked') ?? {}
  const wallet = optionalObject(json, 'wallet')
  const recordsOf = <T>(key: string, read: (item: JsonObject) => T): readonly T[] =>
    listOf(json, key, (item) => read(asObject(item, key)))
  return {
    account: parseVndAccountStatus(asObject(json.account, 'account')),
    /** What the member owes as an owner, and is to receive as a tester. */
    owe: recordsOf('owe', parseVndPayout),
    receive: recordsOf('receive', parseVndPayout),
    escrows: recordsOf('escrows', parseVndEscrowEntry),
    wallet: wallet && parseVndWallet(wallet),
    ledger: recordsOf('ledger', parseVndLedgerEntry),
    /** Who serves the screenshots of transfers. */
    proofHost: textOf(json, 'proof_host'),
    payDays: intOf(json, 'pay_days'),
    /** A tester's silence counts as "received" after so many days. */
    confirmDays: intOf(json, 'confirm_days'),
    stableDays: intOf(json, 'stable_days'),
    blockedReason: optionalText(blocked, 'reason'),
    /** Set while the member can't create paid missions. */
    blockedAt: optionalTime(blocked, 'at'),
  }
}

/** The account into which owners pay the member. */
export type VndAccountStatus = ReturnType<typeof parseVndAccountStatus>

export const parseVndAccountStatus = (json: JsonObject) => ({
  exists: flagOf(json, 'exists'),
  stableDays: intOf(json, 'stable_days'),
  /** The number of a bank that the application knows, else the name that the member typed. */
  bankCode: optionalText(json, 'bank_code'),
  bankName: optionalText(json, 'bank_name'),
  accountNo: optionalText(json, 'account_no'),
  holder: optionalText(json, 'holder'),
  phone: optionalText(json, 'phone'),
  /** Nobody pays into it before. */
  stableAt: optionalTime(json, 'stable_at'),
  stable: flagOf(json, 'stable'),
})

/** What an owner owes a tester for accepted work. The server decides what each side may say about it. */
export type VndPayout = ReturnType<typeof parseVndPayout>

function parseVndPayout(json: JsonObject) {
  const account = optionalObject(json, 'account')
  return {
    id: requiredText(json, 'id'),
    missionId: requiredText(json, 'mission_id'),
    missionTitle: textOf(json, 'mission_title'),
    appName: textOf(json, 'app_name'),
    amount: intOf(json, 'amount'),
    status: vndPayoutStatusOf(textOf(json, 'status')),
    testerId: textOf(json, 'tester_id'),
    testerName: textOf(json, 'tester_name'),
    ownerName: textOf(json, 'owner_name'),
    dueAt: optionalTime(json, 'due_at'),
    /** Only for the owner who has to pay now. */
    account: account && parsePayoutBankDetails(account),
    ownerProofKey: optionalText(json, 'owner_proof_key'),
    ownerPaidAt: optionalTime(json, 'owner_paid_at'),
    testerNote: optionalText(json, 'tester_note'),
    adminProofKey: optionalText(json, 'admin_proof_key'),
    adminNote: optionalText(json, 'admin_note'),
    canConfirm: flagOf(json, 'can_confirm'),
    canDispute: flagOf(json, 'can_dispute'),
    canMarkPaid: flagOf(json, 'can_mark_paid'),
  }
}

export type PayoutBankDetails = ReturnType<typeof parsePayoutBankDetails>

const parsePayoutBankDetails = (json: JsonObject) => ({
  bankCode: optionalText(json, 'bank_code'),
  bankName: optionalText(json, 'bank_name'),
  accountNo: optionalText(json, 'account_no'),
  holder: optionalText(json, 'holder'),
  phone: optionalText(json, 'phone'),
})

/** The deposit of one paid mission. */
export type VndEscrowEntry = ReturnType<typeof parseVndEscrowEntry>

function parseVndEscrowEntry(json: JsonObject) {
  const spent = listOf(json, 'out', (item) => {
    const entry = asObject(item, 'out')
    return { kind: textOf(entry, 'kind'), amount: intOf(entry, 'amount') }
  })
  const sumOf = (...kinds: readonly string[]) =>
    spent.reduce((sum, { kind, amount }) => sum + (kinds.includes(kind) ? amount : 0), 0)
  return {
    missionId: requiredText(json, 'mission_id'),
    title: textOf(json, 'title'),
    status: textOf(json, 'status'),
    appName: textOf(json, 'app_name'),
    escrowTotal: intOf(json, 'escrow_total'),
    received: intOf(json, 'received'),
    held: intOf(json, 'held'),
    full: flagOf(json, 'full'),
    /** What is left stays as balance; else it is refunded. */
    keep: flagOf(json, 'keep'),
    payoutsOpen: intOf(json, 'payouts_open'),
    rejectReason: optionalText(json, 'reject_reason'),
    settledAt: optionalTime(json, 'settled_at'),
    refundedTotal: sumOf('refund_owner', 'carry_over'),
    paidTestersTotal: sumOf('pay_tester'),
  }
}

/** Where the owner's deposits stand, all together. */
export type VndWallet = ReturnType<typeof parseVndWallet>

const parseVndWallet = (json: JsonObject) => ({
  /** Left over and kept for the next mission. */
  balance: intOf(json, 'balance'),
  /** Guards the testers of unfinished missions. */
  locked: intOf(json, 'locked'),
  lockedMissions: intOf(json, 'locked_missions'),
  refundWait: intOf(json, 'refund_wait'),
  /** Still missing for unfinished missions. */
  need: intOf(json, 'need'),
  needMissions: intOf(json, 'need_missions'),
  paidIn: intOf(json, 'paid_in'),
})

export type VndLedgerEntry = ReturnType<typeof parseVndLedgerEntry>

const parseVndLedgerEntry = (json: JsonObject) => ({
  at: optionalTime(json, 'at') ?? new Date(),
  incoming: json.dir === 'in',
  kind: textOf(json, 'kind'),
  amount: intOf(json, 'amount'),
  missionTitle: textOf(json, 'mission_title'),
  /** The other mission, when money moved from one to another. */
  otherTitle: optionalText(json, 'other_title'),
  proofKey: optionalText(json, 'proof_key'),
})

const closedStatuses: readonly VndPayoutStatus[] = ['confirmed', 'adminPaid', 'failed', 'cancelled']
export const isPayoutClosed = ({ status }: { status: VndPayoutStatus }): boolean => closedStatuses.includes(status)

export const sumOfAmounts = (payouts: readonly { amount: number }[]): number =>
  payouts.reduce((sum, { amount }) => sum + amount, 0)

/** Stands in the transfer's message, so that the tester knows which payment arrived. */
export const payoutCode = (id: string): string => `TT${id.replaceAll('-', '').slice(0, 8).toUpperCase()}`

export const proofImageUrl = ({ proofHost }: VndSummary, key: string): string =>
  (proofHost === '' ? `${backendUrl}/objects/${key}` : `https://${proofHost}/${key}`)

/** "14:05 03/07" */
export const formatPayoutTime = (time: Date | undefined): string => (time ? formatTimeDayMonth(time) : '—')

/** Any hour that has begun counts as a whole day. */
export function daysUntilStable({ exists, stable, stableAt }: VndAccountStatus, now = new Date()): number {
  if (!exists || stable || !stableAt) return 0
  const hours = Math.trunc((stableAt.getTime() - now.getTime()) / 3_600_000)
  return hours > 0 ? Math.trunc((hours + 23) / 24) : 0
}
