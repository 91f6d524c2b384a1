/*
 * Checks the owner's rules as plain functions, without rendering: what an app asks of its owner,
 * what a bonus costs, how a cooldown reads, when the group's name counts as found and which fee
 * details are accepted. Most are tables whose rows hold the input first and the expected result
 * last.
 */
import { expect, it } from 'vitest'
import { parseAppListing } from '../../records/appListing.ts'
import { parseGroupProofCheck } from '../../records/appRecords.ts'
import { textIn } from '../../ui/strings.ts'
import { EnglishStrings } from '../../ui/strings/english.ts'
import { parseMultiAppFee } from './appStatus.ts'
import { bonusDailyFee, isBonusValid, minimumBonusBalance } from './bonus.ts'
import { ownerView } from './ownerView.ts'
import { containsGroupName, normaliseOcrText } from './proofs.ts'
import { releaseCooldownText } from './useAnnounceRelease.tsx'

// Without a check the listing decides; with one, the check does. That is why the app whose
// `proof_status` is approved can't resume: its check needs a proof and has no good picture.
it.each([
  ['before the check came, a new app', {}, undefined, { asksForGroupProof: true, canResume: false }],
  ['before the check came, an app with testers and a proof', { install_count: 2, proof_status: 'pending' }, undefined,
    { asksForGroupProof: false, canResume: true }],
  ['an app that needs no proof', {}, { needed: false }, { asksForGroupProof: false, canResume: true }],
  ['a proof that an administrator looks at', { proof_status: 'pending' }, { needed: true, shot_ok: true, manual_pending: true },
    { asksForGroupProof: true, canResume: true, isManualPending: true }],
  ['a rejected proof', { install_count: 3, proof_status: 'approved' }, { needed: true }, { asksForGroupProof: true, canResume: false }],
  ['an inactive owner without a report', { paused_reason: 'inactive' }, { needed: true, shot_ok: true },
    { isInactivePause: true, asksForGroupProof: false, canResume: false }],
  ['an inactive owner with a report', { paused_reason: 'inactive', can_reopen: true }, { needed: true },
    { isInactivePause: true, asksForGroupProof: false, canResume: true }],
])('asks the owner only for what is missing: %s', (_, app, check, expected) => {
  const view = ownerView(parseAppListing({ id: 'a', ...app }), check && parseGroupProofCheck(check))
  // The two flags are false unless a row says otherwise, and `toEqual` then compares the whole
  // view.
  expect(view).toEqual({ isInactivePause: false, isManualPending: false, ...expected })
})

// First row: 10 + ceil(10 * 14 * 10 / 100) = 24 a day, and 20 * 10 * 14 = 2800 to have. In the
// last row the fee of 51 exceeds 20 * 1 * 1, so it is the minimum itself.
it.each([
  [10, 14, 10, 10, 24, 2800], [1, 1, 10, 10, 11, 20], [2, 3, 10, 10, 11, 120],
  // 100 * 0.07 is a little more than 7.
  [1, 100, 0, 7, 7, 2000], [1, 1, 50, 10, 51, 51],
])('a bonus of %d points for %d testers, with a fee of %d and %d %%, costs %d and needs %d', (points, testers, bonusFeeFixed, bonusFeePercent, fee, minimum) => {
  const fees = { bonusFeeFixed, bonusFeePercent }
  expect([bonusDailyFee(points, testers, fees), minimumBonusBalance(points, testers, fees)]).toEqual([fee, minimum])
})

it('takes bonuses from 1 to 100', () => {
  expect([[1, 100], [100, 1], [0, 5], [5, 101]].map(([points = 0, testers = 0]) => isBonusValid(points, testers)))
    .toEqual([true, true, false, false])
})

// 90 isn't a whole number of hours and therefore stays in minutes.
it.each([
  [1440, 'You can announce once every 1 days.'], [120, 'You can announce once every 2 hours.'],
  [90, 'You can announce once every 90 minutes.'], [0, undefined], [undefined, undefined],
])('a cooldown of %s minutes', (minutes, text) =>
  expect(releaseCooldownText((vi, en) => textIn(EnglishStrings, vi, en), minutes)).toBe(text))

// The key is passed in, so the rows don't depend on the configured name. `quorveI` has a capital
// i, which ends up as l like the letter it was read for.
it.each([
  ['Groups\nquorvel–testers@googlegroups.com ✓', true],
  ['QUORVEL-\nTESTERS®googlegroups.com', true],
  ['quorveI_testers', true],
  ['quorvel beta testers', false],
  ['', false],
])('finds the group in %j: %s', (text, found) =>
  expect(containsGroupName(text, normaliseOcrText('quorvel-testers'))).toBe(found))

it('never finds a group without a name', () => expect(containsGroupName('anything', '')).toBe(false))

it('reads a fee for several apps, and refuses one that it can’t show', () => {
  // Fractions are cut off, absent numbers become 0, and the text "yes" doesn't count as true.
  expect(parseMultiAppFee('{"due":2.9,"enrolled":"yes"}')).toMatchObject({ due: 2, fees: [], enrolled: false, balance: 0 })
  // In turn: no string, no object, a number given as text, the same within the list, and no JSON.
  for (const details of [undefined, '[]', '{"due":"3"}', '{"fees":[0,"3"]}', 'no']) expect(() => parseMultiAppFee(details)).toThrow()
})
