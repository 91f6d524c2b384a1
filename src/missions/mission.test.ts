/*
 * Checks how the server's JSON becomes a mission, and the rules that are then worked out from it:
 * who may send, when a mission leaves the list, which tab it stands under and how missions are
 * ordered. The rule tests also go through the real parser, so a changed default or field name
 * there can break them too. Each case names just the fields that matter to it.
 */
import { describe, expect, it } from 'vitest'
import { parseMission } from './mission.ts'
import {
  canSubmitNow, isHiddenByJoinBlock, missionRemovalTime, missionTabOf, sortMissions, topPriorityMission,
} from './missionRules.ts'

/**
 * The id stands before the spread, so a case can replace it, as { id: 5 } does below.
 */
const missionOf = (json: Record<string, unknown>) => parseMission({ id: 'm', ...json })

describe('a mission', () => {
  // canSubmit must stay undefined here rather than false, because false would be the server's
  // refusal.
  it('needs only an id', () => expect(missionOf({})).toMatchObject({
    kind: 'daily', status: 'scheduled', maxParticipants: 1, days: 1, minScreens: 1, minWords: 0, myMaxReports: 1,
    vnd: undefined, members: [], reports: [], canSubmit: undefined,
  }))

  // Counts accept numbers in text and drop fractions, and fall back when unreadable. Nullable
  // numbers are stricter: streak_days "3" gives undefined. Flags need a real boolean, and an
  // unknown kind such as "Rating" becomes "daily".
  it.each([
    [{ max_participants: '25', reward_per_day: 7.9 }, { maxParticipants: 25, rewardPerDay: 7 }],
    [{ max_participants: 'x', streak_days: '3' }, { maxParticipants: 1, streakDays: undefined }],
    [{ kind: 'Rating', is_owner: 'true', can_submit: 'yes' }, { kind: 'daily', isOwner: false, canSubmit: undefined }],
    [{ kind: 'ab', is_owner: true, can_submit: false }, { kind: 'ab', isOwner: true, canSubmit: false }],
    [{ members: {}, my_rejected: 'no' }, { members: [], myRejected: undefined }],
    [{ my_rejected: { reason: 'blurred' } }, { myRejected: { reason: 'blurred', disputeOpen: false } }],
  ])('reads %j', (json, fields) => expect(missionOf(json)).toMatchObject(fields))

  // A list that isn't one was read as empty above, but a wrong entry inside members or reports
  // refuses the whole mission. Amounts in dong must be numbers, so "5000" throws although
  // max_participants took "25".
  it.each([
    { id: 5 }, { title: 5 }, { owner_id: 5 }, { members: [1] }, { reports: ['r'] }, { reports: [{ user_id: 1 }] },
    { currency: 'vnd', reward_vnd: '5000' }, { currency: 'vnd', escrow_held: '5000' },
  ])('is refused with %j', (json) => expect(() => missionOf(json)).toThrow())

  it('skips pictures, replies and gifts that are none', () => {
    // Inside a report the nested lists are lenient: entries that aren't objects are dropped, and
    // so is a url that isn't text.
    const [report] = missionOf({ reports: [{
      images: [{ url: 'a' }, 'b', { url: 5 }, { url: 'c' }], replies: [1, { message: 'thanks' }], gifts: [{ amount: '3' }],
    }] }).reports
    expect(report?.images).toEqual(['a', 'c'])
    expect(report?.replies.map(({ message }) => message)).toEqual(['thanks'])
    expect(report?.gifts[0]?.amount).toBe(3)
    // The single image_url counts when images yields no usable url.
    expect(missionOf({ reports: [{ images: [], image_url: 'old' }] }).reports[0]?.images).toEqual(['old'])
  })

  it('has amounts in dong only when it is paid', () => {
    expect(missionOf({ currency: 'vnd' }).vnd).toMatchObject({
      rewardVnd: 0, goldDeposit: 1, gemDeposit: 0, escrowHeld: undefined, req: { minPoints: 0, mine: undefined },
    })
    // A given 0 must survive: it differs from a missing escrow_held, which is undefined, and from
    // a missing gold_deposit, which becomes 1.
    expect(missionOf({ currency: 'vnd', escrow_held: 0, gold_deposit: 0 }).vnd).toMatchObject({ escrowHeld: 0, goldDeposit: 0 })
  })
})

const joined = { is_member: true, status: 'open', my_max_reports: 3 }

describe('who may send now', () => {
  // Two of three reports done leaves one place, which a pending one takes: 2 + 1 = 3. The last two
  // rows show can_submit overruling the other signs in both directions.
  it.each([
    [{ ...joined, my_reports_done: 2 }, true],
    [{ ...joined, my_reports_done: 2, my_pending: 1 }, false],
    [{ ...joined, my_today: true }, false],
    [{ ...joined, my_failed: true }, false],
    [{ ...joined, status: 'paused' }, false],
    [{ ...joined, can_submit: false }, false],
    [{ status: 'finished', can_submit: true }, true],
  ])('%j: %s', (json, answer) => expect(canSubmitNow(missionOf(json))).toBe(answer))
})

it('leaves the list two days after its end, unless it is kept', () => {
  const ended = { status: 'finished', finished_at: '2025-07-03T10:00', created_at: '2025-07-01T10:00' }
  expect(missionRemovalTime(missionOf(ended))).toEqual(new Date('2025-07-05T10:00'))
  // Without finished_at the two days count from created_at: made on the 1st, gone on the 3rd.
  expect(missionRemovalTime(missionOf({ ...ended, status: 'cancelled', finished_at: null }))).toEqual(new Date('2025-07-03T10:00'))
  expect(missionRemovalTime(missionOf({ ...ended, my_kept: true }))).toBeUndefined()
  expect(missionRemovalTime(missionOf({ ...ended, status: 'paused' }))).toBeUndefined()
})

it('hides missions that the viewer can never join', () => {
  expect(isHiddenByJoinBlock(missionOf({ join_block: 'full' }))).toBe(true)
  // Being a member outweighs the block, so a full mission stays visible to those in it.
  expect(isHiddenByJoinBlock(missionOf({ join_block: 'full', is_member: true }))).toBe(false)
  expect(isHiddenByJoinBlock(missionOf({ join_block: 'no_points' }))).toBe(false)
})

// The rows fix which sign wins: an end beats ownership, ownership beats a failed streak, and a
// pending report keeps a mission under "doing" even with 3 of 3 done.
it.each([
  [{ status: 'finished', is_owner: true }, 'done'],
  [{ status: 'open', is_owner: true, my_failed: true }, 'created'],
  [{ ...joined, my_failed: true }, 'done'],
  [{ ...joined, my_reports_done: 3, my_pending: 1 }, 'doing'],
  [{ ...joined, my_reports_done: 3 }, 'done'],
])('%j stands under %s', (json, tab) => expect(missionTabOf(missionOf(json))).toBe(tab))

describe('the order', () => {
  const missions = [
    { id: 'plain', reward_per_person: 20 },
    { id: 'rich', reward_per_person: 50 },
    { ...joined, id: 'again', my_rejected: {} },
    { id: 'paid', currency: 'vnd', reward_vnd_per_person: 50_000 },
    { id: 'best paid', currency: 'vnd', reward_vnd_per_person: 80_000 },
  ].map(missionOf)
  const idsOf = (of: typeof missions) => of.map(({ id }) => id)

  it('has paid missions first, then what must be sent again, and keeps the rest', () => {
    // Paid missions go by their reward, 80,000 before 50,000. "plain" stays ahead of "rich"
    // despite fewer points, since the rest keeps its incoming order.
    expect(idsOf(sortMissions(missions))).toEqual(['best paid', 'paid', 'again', 'plain', 'rich'])
    // Sorting must leave the given array untouched; the next test also slices it.
    expect(idsOf(missions)[0]).toBe('plain')
  })

  it('puts one in front of all: one that waits for the viewer, with the most points', () => {
    expect(topPriorityMission(missions.slice(0, 2))?.id).toBe('rich')
    // The 99 points don't help, because a join block means that the mission isn't waiting for the
    // viewer.
    expect(topPriorityMission([missionOf({ id: 'blocked', join_block: 'no_points', reward_per_person: 99 }), ...missions.slice(0, 2)])?.id).toBe('rich')
    expect(topPriorityMission([])).toBeUndefined()
  })
})
