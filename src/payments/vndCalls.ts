/*
 * Wraps the server procedures that move or confirm money and turns their answers into typed
 * values. Two ways of dealing with a lost answer run through it. Calls that state a fixed fact go
 * through callTwiceAtMost. Those that shift a balance go through orFindDone with a lookup that
 * reads the present state and tells whether the move took place.
 */
import { callProcedure } from '../backend/client.ts'
import { callTwiceAtMost, orFindDone } from '../backend/lostAnswer.ts'
import { uploadTransferProof } from '../backend/uploads.ts'
import { prepareProofImage } from '../backend/compression.ts'
import { asObject, flagOf, intOf } from '../core/json.ts'
import type { VndProofKind } from '../core/kinds.ts'
import { type Mission, parseMission } from '../missions/mission.ts'
import { parseVndAccountStatus, parseVndSummary } from './vndSummary.ts'

type Parameters = Record<string, unknown>

const callForRecord = async (procedure: string, parameters?: Parameters) =>
  asObject(await callProcedure(procedure, parameters), procedure)

/** The same form sent again gives the mission that was made. */
export const createVndMission = async (parameters: Parameters): Promise<Mission> =>
  parseMission(asObject(await callTwiceAtMost('create_vnd_mission', parameters), 'create_vnd_mission'))

// ---------------------------------------------------------------------------------------------- the tester

export interface PayoutAccount {
  bankCode: string
  bankName: string
  accountNo: string
  holder: string
  phone: string
}

/**
 * Holder and phone may come back in another form than they were sent, so callers should go on with
 * the returned account.
 */
export async function savePayoutAccount({ bankCode, bankName, accountNo, holder, phone }: PayoutAccount) {
  const answer = asObject(await callTwiceAtMost('set_payout_account', {
    p_bank_code: bankCode, p_bank_name: bankName, p_account_no: accountNo, p_holder: holder, p_phone: phone,
  }), 'set_payout_account')
  /** Payouts that were due and wait again. */
  return { account: parseVndAccountStatus(answer), payoutsReset: intOf(answer, 'payouts_reset') }
}

/** Without a note the money has arrived; with one it hasn't, and the administrator reads why. */
export async function testerConfirmPayout(payoutId: string, note?: string): Promise<void> {
  // The mere presence of a note decides: no note sends p_received true with p_note null, while
  // even an empty one sends false.
  await callTwiceAtMost('vnd_tester_confirm', { p_payout_id: payoutId, p_received: note === undefined, p_note: note ?? null })
}

// ---------------------------------------------------------------------------------------------- the owner

/** Gives the key under which the server knows the screenshot. */
export const storeTransferProof = async (kind: VndProofKind, reference: string, picture: Uint8Array): Promise<string> =>
  uploadTransferProof(kind, reference, await prepareProofImage(picture))

/**
 * One screenshot covers all the payouts listed; its key is the one storeTransferProof gave.
 */
export async function ownerMarkPaid(payoutIds: readonly string[], proofKey: string): Promise<void> {
  await callTwiceAtMost('vnd_owner_mark_paid', { p_payout_ids: payoutIds, p_proof_key: proofKey })
}

export async function sendEscrowProof(missionId: string, key: string): Promise<void> {
  await callTwiceAtMost('vnd_escrow_proof', { p_mission: missionId, p_key: key })
}

/**
 * Sends the wanted state rather than a switch, so a repeated call ends in the same place.
 */
export async function setEscrowKeep(missionId: string, keep: boolean): Promise<void> {
  await callTwiceAtMost('vnd_escrow_keep', { p_mission: missionId, p_keep: keep })
}

/** What was moved stands in the wallet, also when the answer got lost. */
async function findMoved(place: 'balance' | 'refundWait') {
  const { wallet, account } = parseVndSummary(await callForRecord('my_vnd'))
  // The place is where the money should be by now; the other side is where it came from.
  const [moved, left] = place === 'balance' ? [wallet?.balance, wallet?.refundWait] : [wallet?.refundWait, wallet?.balance]
  // Counts as moved when the source is exactly 0 and the target isn't empty; without a wallet
  // nothing is found. After a withdrawal, a balance of 0 and 30,000 in refundWait give moved
  // 30,000. The keys are spelled as in the server's answer, so the callers read both alike.
  return left === 0 && moved ? { moved, has_account: account.exists } : undefined
}

export async function withdrawVndBalance() {
  // A withdrawal goes from the balance to refundWait, so that is where the lookup searches.
  const answer = asObject(await orFindDone(callProcedure('vnd_balance_withdraw'), () => findMoved('refundWait')))
  return { moved: intOf(answer, 'moved'), hasAccount: flagOf(answer, 'has_account') }
}

export async function keepVndBalance(): Promise<number> {
  // The opposite direction: what waited for a refund returns to the balance.
  return intOf(asObject(await orFindDone(callProcedure('vnd_balance_keep'), () => findMoved('balance'))), 'moved')
}

/** The server takes as much of the balance as the mission's deposit still needs. */
export async function spendVndBalance({ id, vnd }: Mission): Promise<void> {
  await orFindDone<unknown>(callProcedure('vnd_balance_use', { p_mission: id, p_amount: null }), async () => {
    const now = parseMission(await callForRecord('mission_detail', { p_mission: id })).vnd
    // The mission passed in must date from before the call, as its deposit is the measure: 20,000
    // then and 50,000 now shows that the balance was used. An unchanged deposit gives undefined,
    // which means not done.
    return now && vnd && now.escrowReceived > vnd.escrowReceived ? now : undefined
  })
}
