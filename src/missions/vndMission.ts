import {
  flagOf, intOf, isObject, type JsonObject, objectsAmong, optionalInt, optionalObject, optionalText, textOf,
} from '../core/json.ts'
import { vndPayoutStatusOf } from '../core/kinds.ts'

/** What a paid mission has beside the rest: its amounts are whole Vietnamese dong. */
export type VndMissionInfo = ReturnType<typeof readVndMissionInfo>

/** None for a mission that pays points. */
export const parseVndMissionInfo = (json: JsonObject): VndMissionInfo | undefined =>
  json.currency === 'vnd' ? readVndMissionInfo(json) : undefined

function readVndMissionInfo(json: JsonObject) {
  optionalText(json, 'terms_version')
  const bank = optionalObject(json, 'bank')
  return {
    rewardVnd: intOf(json, 'reward_vnd'),
    rewardVndPerPerson: intOf(json, 'reward_vnd_per_person'),
    /** A vote's losing side, and everybody on a tie. */
    rewardVndLose: intOf(json, 'reward_vnd_lose'),
    rewardVndDraw: intOf(json, 'reward_vnd_draw'),
    /** The whole reward, and with the fee the total that the owner deposits with the administrator. */
    escrowRequired: intOf(json, 'escrow_required'),
    feeVnd: intOf(json, 'fee_vnd'),
    escrowTotal: intOf(json, 'escrow_total'),
    escrowReceived: intOf(json, 'escrow_received'),
    escrowFull: flagOf(json, 'escrow_full'),
    /** What of it is still there. */
    escrowHeld: optionalInt(json, 'escrow_held'),
    /** These three tell where to deposit it, and only the owner. */
    escrowCode: optionalText(json, 'escrow_code'),
    transferContent: optionalText(json, 'transfer_content'),
    bank: bank && parseEscrowBankAccount(bank),
    /** What a tester stakes: gems, or else one gold bar. */
    goldDeposit: intOf(json, 'gold_deposit', 1),
    gemDeposit: intOf(json, 'gem_deposit'),
    myGoldHeld: intOf(json, 'my_gold_held'),
    /** "refunded" or "lost". */
    myGoldResult: optionalText(json, 'my_gold_result'),
    myGemHeld: intOf(json, 'my_gem_held'),
    myGemResult: optionalText(json, 'my_gem_result'),
    myPayouts: objectsAmong(json.my_payouts).map(parseMyMissionPayout),
    rejectReason: optionalText(json, 'reject_reason'),
    /** Payments that the owner still owes. */
    payoutsOpen: intOf(json, 'payouts_open'),
    req: parseVndJoinRequirements(optionalObject(json, 'req') ?? {}),
  }
}

export type MyMissionPayout = ReturnType<typeof parseMyMissionPayout>

function parseMyMissionPayout(json: JsonObject) {
  for (const key of ['id', 'report_id']) optionalText(json, key)
  return { amount: intOf(json, 'amount'), status: vndPayoutStatusOf(textOf(json, 'status')) }
}

export type EscrowBankAccount = ReturnType<typeof parseEscrowBankAccount>

const parseEscrowBankAccount = (json: JsonObject) => ({
  code: textOf(json, 'code'), account: textOf(json, 'account'), holder: textOf(json, 'holder'),
})

/** What a tester needs to join; 0 asks for nothing. */
export type VndJoinRequirements = ReturnType<typeof parseVndJoinRequirements>

function parseVndJoinRequirements(json: JsonObject) {
  return {
    minPoints: intOf(json, 'min_points'),
    minHearts: intOf(json, 'min_hearts'),
    minGold: intOf(json, 'min_gold'),
    minStreak: intOf(json, 'min_streak'),
    /** Where the viewer stands. */
    mine: isObject(json.mine) ? parseRequirementStanding(json.mine) : undefined,
  }
}

const parseRequirementStanding = (json: JsonObject) => ({
  points: intOf(json, 'points'), hearts: optionalInt(json, 'hearts'), gold: intOf(json, 'gold'), streak: intOf(json, 'streak'),
})

/** An owner sees where the deposit goes; everybody else doesn't. */
export const hasEscrowDetails = ({ escrowCode, transferContent, bank }: VndMissionInfo): boolean =>
  escrowCode !== undefined && transferContent !== undefined && bank !== undefined
