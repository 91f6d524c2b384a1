/*
 * Checks the sums, texts and parsing behind paid missions, payouts and donations by calling the
 * functions directly, with no server and nothing rendered. Each group feeds literal input and
 * compares exact results, mostly as tables of cases. The cost cases build on settings parsed from
 * a nearly empty row, so their totals also depend on the defaults in parseVndMissionSettings. The
 * account cases vary one saved account, which itself goes through the parser first.
 */
import { describe, expect, it } from 'vitest'
import { nextDonationStep, previousDonationStep } from './donations.ts'
import { payoutTransferNote } from './OwnerPayoutGroupCard.tsx'
import { dayFeeSeries, paidMissionCost } from './paidMissionCost.ts'
import { oddParticipants } from './paidMissionForm.ts'
import { isOtherAccount, payoutAccountFieldsOf, payoutAccountOf } from './payoutAccountForm.ts'
import { VndAmountInputFormatter } from './VndAmountField.tsx'
import { parseVndMissionSettings } from './vndSources.ts'
import { daysUntilStable, parseVndAccountStatus, parseVndSummary, payoutCode } from './vndSummary.ts'

describe('the cost of a paid mission', () => {
  // Just the percentage is given; the rest are defaults, of which the totals below need 3 free
  // days and a step of 1,000 for each further day.
  const settings = parseVndMissionSettings({ vnd_fee_percent: 10 })
  const daily = { kind: 'daily', reward: 10_000, participants: 5, days: 7, streakDays: 3 } as const

  // With offset 2 the seven days count as days 3 to 9 and cost 0 + 1,000 + … + 6,000 = 21,000,
  // which with 50,000 escrow and 5,000 fee makes 76,000.
  it.each([[0, 65_000], [2, 76_000], [5, 97_000]])('goes on with the days of other missions (%i)', (offset, total) => {
    expect(paidMissionCost(daily, settings, offset)).toMatchObject({ perTester: 10_000, escrow: 50_000, adminFee: 5_000, total })
  })

  it('counts all days of a run, and the fixed fee', () => {
    const run = { kind: 'streak', reward: 5_000, participants: 3, days: 5, streakDays: 7 } as const
    // The run lasts 5 + 7 = 12 days, nine of them beyond the free ones: 1,000 + … + 9,000 =
    // 45,000. A tester can earn 7 × 5,000, and the fee is 10% of 105,000 plus the fixed 2,000.
    expect(paidMissionCost(run, { ...settings, feeFixed: 2_000 }, 0)).toEqual({
      perTester: 35_000, escrow: 105_000, adminFee: 12_500, feeDays: 12, dayFee: 45_000, total: 162_500,
    })
  })

  it('is only the days when the reward is not allowed', () => {
    // 7,500 lies between the default limits of 5,000 and 200,000, so being within them isn't
    // enough. The 10,000 left is the price of seven days.
    expect(paidMissionCost({ ...daily, reward: 7_500 }, settings, 0)).toMatchObject({ perTester: 0, adminFee: 0, total: 10_000 })
  })

  it.each([[3, 0, 0], [4, 0, 1_000], [1, 3, 1_000], [0, 9, 0]])('of %i days after %i is %i', (days, offset, fee) => {
    expect(dayFeeSeries(settings, days, offset)).toBe(fee)
  })
})

it('has an odd number of voters', () => {
  // An even number goes up by one, but 60 ends at 49, the highest result expected here.
  expect([4, 10, 48, 60].map(oddParticipants)).toEqual([5, 11, 49, 49])
})

describe('a transfer to a tester', () => {
  // The place is the first digit, so the ids differ within the eight characters that a code takes
  // over. That holds for up to ten ids.
  const ids = (count: number) => Array.from({ length: count }, (_, place) => `${place}f2a9c1e-77b0-4000-8000-000000000000`)

  it('names its payouts, as many as a message holds', () => {
    expect(payoutCode('3f2a9c1e-77b0')).toBe('TT3F2A9C1E')
    expect(payoutTransferNote(ids(1))).toBe('TT0F2A9C1E Quorvel')
    expect(payoutTransferNote(ids(2))).toBe('TT0F2A9C1E TT1F2A9C1E')
    // Four codes of 10 characters and three spaces make 43; from the fifth payout on, a count of
    // those left out follows.
    expect(payoutTransferNote(ids(4))).toHaveLength(43)
    expect([payoutTransferNote(ids(5)), payoutTransferNote(ids(7))].map((note) => note.slice(43))).toEqual([' +1', ' +3'])
    expect(payoutTransferNote([])).toBe(' Quorvel')
  })
})

describe('a payout account', () => {
  const saved = parseVndAccountStatus({
    exists: true, bank_code: '970422', bank_name: 'MB Bank', account_no: '0123456789', holder: 'NGUYEN VAN A', phone: '0912345678',
  })
  const fields = payoutAccountFieldsOf(saved)

  // Spacing, punctuation, letter case and +84 in place of the leading 0 make no difference. The
  // last case does: a typed bank name stands in as the code, and 'MB Bank' isn't '970422'.
  it.each([
    [{ phone: '0912 345 678' }, false], [{ phone: '+84 912.345.678' }, false], [{ holder: ' nguyen  van a ' }, false],
    [{ accountNo: '0123-456.789' }, false], [{ accountNo: '0123456780' }, true], [{ bank: '970436' }, true],
    [{ bank: 'other', bankName: 'MB Bank' }, true],
  ])('with %j is another one: %s', (changes, isOther) => {
    expect(isOtherAccount(saved, { ...fields, ...changes })).toBe(isOther)
  })

  it('of an unknown bank keeps the name that was typed, as its code too', () => {
    const other = payoutAccountFieldsOf({ ...saved, bankCode: 'My Bank', bankName: 'My Bank' })
    expect(other).toMatchObject({ bank: 'other', bankName: 'My Bank' })
    // The phone loses its spaces but keeps +84; that prefix is exchanged for 0 just for comparing
    // and checking.
    expect(payoutAccountOf({ ...other, phone: '+84 912 345 678' })).toMatchObject({ bankCode: 'My Bank', bankName: 'My Bank', phone: '+84912345678' })
  })

  // A day that has begun counts as a whole one, so 25 hours take 2 days, yet half an hour already
  // counts as none.
  it.each([[0.5, 0], [23, 1], [25, 2], [49, 3], [-5, 0]])('that becomes stable in %d hours takes %i days', (hours, days) => {
    const now = new Date()
    const stableAt = new Date(now.getTime() + hours * 3_600_000)
    expect(daysUntilStable({ ...saved, stableAt }, now)).toBe(days)
  })
})

describe('what the server tells about money', () => {
  const account = { exists: false }

  it('may be nothing but an account', () => {
    expect(parseVndSummary({ account })).toMatchObject({ owe: [], escrows: [], wallet: undefined, proofHost: '', blockedAt: undefined })
    expect(() => parseVndSummary({})).toThrow()
  })

  it('is read strictly', () => {
    const { receive, escrows, blockedAt, blockedReason } = parseVndSummary({
      account, blocked: { reason: 'late' }, receive: [{ id: 'a', mission_id: 'm', status: 'OWNER_PAID', can_confirm: 'true' }],
      escrows: [{ mission_id: 'm', out: [
        { kind: 'pay_tester', amount: 50_000 }, { kind: 'refund_owner', amount: 20_000 }, { kind: 'carry_over', amount: 5_000 }, { kind: 'fee', amount: 1_000 },
      ] }],
    })
    // An unfamiliar status falls back to waitingAccount, and the text 'true' doesn't pass for a
    // flag.
    expect(receive).toMatchObject([{ status: 'waitingAccount', canConfirm: false }])
    // Money carried over counts as refunded, 20,000 + 5,000, while the fee enters neither total.
    expect(escrows).toMatchObject([{ paidTestersTotal: 50_000, refundedTotal: 25_000 }])
    expect([blockedAt, blockedReason]).toEqual([undefined, 'late'])
    expect(() => parseVndSummary({ account, owe: [{ id: 'a' }] })).toThrow()
  })
})

describe('an amount that is typed', () => {
  // The caret lands behind the last digit, before the đ. A digit typed after the sign still joins
  // the number, and of thirteen digits the first twelve stay.
  it.each([
    ['0', '', 0], ['abc', '', 0], ['0012', '12 đ', 2], ['1,500,000đ', '1.500.000 đ', 9], ['1234567890123', '123.456.789.012 đ', 15],
    ['12.000 đ5', '120.005 đ', 7], ['1.00 đ', '100 đ', 3],
  ])('%j becomes %j', (typed, text, caret) => {
    expect(VndAmountInputFormatter(typed)).toMatchObject({ text, caret })
  })

  // An amount between two steps goes to its neighbours: 7,000 leads to 10,000 or 5,000.
  it.each([
    [0, 2_000, 0], [2_000, 5_000, 0], [7_000, 10_000, 5_000], [30_000, 40_000, 20_000], [35_000, 40_000, 30_000], [45_000, 50_000, 40_000],
  ])('of %i goes on to %i and back to %i', (amount, next, previous) => {
    expect([nextDonationStep(amount), previousDonationStep(amount)]).toEqual([next, previous])
  })
})
