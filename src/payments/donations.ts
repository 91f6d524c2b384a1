/*
 * Reads and changes a member's donations through backend procedures, and steps the amount in the
 * donation form. Answers go through the parsers, whose return types are the types that the screens
 * use. A summary carries the open order, if there is one, and the entries still to be thanked for;
 * an order started later is parsed by the same function as that open one.
 */
import { atom } from 'jotai'
import { callProcedure } from '../backend/client.ts'
import { callTwiceAtMost } from '../backend/lostAnswer.ts'
import { source } from '../backend/source.ts'
import {
  asObject, flagOf, intOf, type JsonObject, optionalBoolean, optionalObject, optionalText, optionalTime, textOf,
} from '../core/json.ts'
import { type DonateShow, donateShowOf } from '../core/kinds.ts'

/** A transfer to the administrator that is still to arrive. */
export type DonationOrder = ReturnType<typeof parseDonationOrder>

export function parseDonationOrder(json: JsonObject) {
  intOf(json, 'chips_preview')
  return {
    id: textOf(json, 'id'),
    code: textOf(json, 'code'),
    amount: intOf(json, 'amount'),
    /** The backend knows the transfer by this message. */
    transferContent: textOf(json, 'transfer_content'),
    /** A screenshot that was already sent. */
    proofKey: optionalText(json, 'proof_key'),
  }
}

/** One that has arrived. */
export type DonationEntry = ReturnType<typeof parseDonationEntry>

function parseDonationEntry(json: JsonObject) {
  optionalText(json, 'source')
  return { id: textOf(json, 'id'), amount: intOf(json, 'amount'), chips: intOf(json, 'chips'), paidAt: optionalTime(json, 'paid_at') }
}

/** The administrator's account. */
export type DonationBankDetails = ReturnType<typeof parseDonationBank>

const parseDonationBank = (json: JsonObject) => ({
  code: textOf(json, 'code'), account: textOf(json, 'account'), holder: textOf(json, 'holder'),
})

export type DonationSummary = ReturnType<typeof parseDonationSummary>

export function parseDonationSummary(json: JsonObject) {
  intOf(json, 'donate_vnd')
  optionalBoolean(json, 'badge')
  const pending = optionalObject(json, 'pending')
  // A key that is missing or holds no array gives an empty list, so callers can loop without a
  // check.
  const entriesOf = (key: string): readonly DonationEntry[] => {
    const value = json[key]
    return Array.isArray(value) ? value.map((item) => parseDonationEntry(asObject(item, key))) : []
  }
  return {
    enabled: flagOf(json, 'enabled'),
    chips: intOf(json, 'chips'),
    show: donateShowOf(textOf(json, 'donate_show')),
    vndPerChip: intOf(json, 'vnd_per_chip'),
    minAmount: intOf(json, 'min_vnd'),
    maxAmount: intOf(json, 'max_vnd'),
    bank: parseDonationBank(optionalObject(json, 'bank') ?? {}),
    pending: pending && parseDonationOrder(pending),
    recent: entriesOf('recent'),
    /** Those for which the member hasn't been thanked. */
    thanks: entriesOf('thanks'),
  }
}

export const fetchMyDonate = async (): Promise<DonationSummary> =>
  parseDonationSummary(asObject(await callProcedure('my_donate'), 'my_donate'))

/**
 * A screen reads the summary through this source; the queue of thanks calls the fetch itself, so
 * that it gets a fresh list.
 */
export const myDonateProvider = source({ name: 'my_donate', fetch: fetchMyDonate })

/** Nobody is thanked twice for one donation while the application runs. */
export const shownDonationThanksProvider = atom<ReadonlySet<string>>(new Set<string>())

/** Gives the order for this amount: a member has one, whose message stays the same. */
export const startDonation = async (amount: number): Promise<DonationOrder> =>
  parseDonationOrder(asObject(await callTwiceAtMost('donate_start', { p_amount: amount }), 'donate_start'))

/**
 * The key names a screenshot that has been uploaded before this call.
 */
export async function sendDonationProof(orderId: string, key: string): Promise<void> {
  await callTwiceAtMost('donate_proof', { p_id: orderId, p_key: key })
}

export async function markDonationThanked(id: string): Promise<void> {
  await callProcedure('donate_thanked', { p_id: id })
}

/**
 * Returns the mode that the backend answers with, not the one that was asked for.
 */
export async function setDonateShow(mode: DonateShow): Promise<DonateShow> {
  return donateShowOf(textOf(asObject(await callTwiceAtMost('set_donate_show', { p_mode: mode }), 'set_donate_show'), 'donate_show'))
}

/**
 * Must stay in ascending order: the steps take the first larger and the last smaller entry.
 */
const presets = [2_000, 5_000, 10_000, 20_000, 30_000]
/**
 * Must equal the last preset, since above it the steps go by tens of thousands.
 */
const largestPreset = 30_000
const step = 10_000

/**
 * 7.000 gives 10.000 from the presets; 35.000 is past them and gives (3 + 1) × 10.000 = 40.000.
 * The allowed maximum isn't applied here.
 */
export const nextDonationStep = (amount: number): number =>
  presets.find((preset) => preset > amount) ?? (Math.floor(amount / step) + 1) * step

/**
 * The 1 is taken off so that a round amount moves too: 40.000 gives 30.000, and 45.000 gives
 * 40.000. From 2.000 or less it gives 0, so the minimum is up to the caller.
 */
export const previousDonationStep = (amount: number): number => (amount > largestPreset
  ? Math.max(largestPreset, Math.floor((amount - 1) / step) * step)
  : presets.findLast((preset) => preset < amount) ?? 0)
