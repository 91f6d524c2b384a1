/*
 * Pins down the rules behind the Today tab: which status a row gets, how apps are sorted and
 * hidden, which app comes next, and when the daily quota locks something. Listings are built
 * through the real parser from the server's field names, so a change in parsing can show up here
 * too. Many tables set several facts at once, so that the expected value tells which rule wins.
 */
import { describe, expect, it } from 'vitest'
import type { JsonObject } from '../../core/json.ts'
import { favoritesGateOf, pendingQuotaRequirement } from '../../quota/quota.ts'
import { parseAppListing } from '../../records/appListing.ts'
import { splitFavoriteApps } from './favoriteApps.ts'
import { appRowStatus, buildTodaySections, hasEnoughTesters, isMissingOnThisDevice, isNextTestableApp, isStreakEnding } from './todayApps.ts'

/**
 * `json` is spread last, so a case can replace the active status, as the drafts do.
 */
const app = (id: string, json: JsonObject = {}) => parseAppListing({ id, status: 'active', ...json })
/**
 * Joins the ids into one string, so a single comparison covers both which apps are listed and
 * their order.
 */
const idsOf = (apps: readonly { id: string }[]) => apps.map(({ id }) => id).join(' ')

describe('the status of a row', () => {
  // A signed-in user with nothing missing and no `queued` at all, which stands for no report
  // waiting on the phone.
  const plain = { isGuest: false, isMissing: false }
  // Reads as an order of precedence. A draft is closed even with a report under way, sending beats
  // own and missing, and a tested app ignores a failed report unless the server rejected the one
  // it has. Missing beats own, and blocked beats full, which in turn beats a streak.
  it.each([
    ['closed', { status: 'draft', tested_today: true }, { ...plain, queued: 'sending' as const }],
    ['sending', { is_owner: true }, { ...plain, isMissing: true, queued: 'sending' as const }],
    ['notSent', { blocked_by_me: true }, { ...plain, queued: 'failed' as const }],
    ['tested', { tested_today: true, my_streak: 3 }, { ...plain, isMissing: true, queued: 'failed' as const }],
    ['notSent', { tested_today: true, my_report: { id: 'r', status: 'rejected' } }, { ...plain, queued: 'failed' as const }],
    ['tested', { tested_today: true, my_report: { id: 'r', status: 'rejected' } }, plain],
    ['tried', { tested_today: true, my_streak: 1 }, { ...plain, isGuest: true }],
    ['selfTested', { tested_today: true, is_owner: true }, plain],
    ['missing', { installed_by_me: true, is_owner: true }, { ...plain, isMissing: true }],
    ['ownInstalled', { installed_by_me: true, is_owner: true, full_today: true }, plain],
    ['blocked', { blocked_by_me: true, full_today: true, my_streak: 2 }, plain],
    ['full', { full_today: true, my_streak: 2 }, plain],
    ['streak', { installed_by_me: true, my_streak: 2 }, plain],
    ['installed', { installed_by_me: true }, plain],
    ['notInstalled', {}, plain],
  ])('is "%s" for %j', (status, json, circumstances) => {
    expect(appRowStatus(app('a', json), circumstances)).toBe(status)
  })

  it('counts an app as missing only when it is marked installed and the phone says no', () => {
    const marked = app('a', { installed_by_me: true })
    // An `installed` of undefined stands for a phone that hasn't answered; it must not be taken
    // for a no.
    const missing = (installed: boolean | undefined, elsewhere: string[] = []) => isMissingOnThisDevice(marked, installed, new Set(elsewhere))
    // In order: the phone says no, gives no answer, says yes, and says no while the app is known
    // to be on another device. The first alone counts as missing.
    expect([missing(false), missing(undefined), missing(true), missing(false, ['a'])]).toEqual([true, false, false, false])
    expect(isMissingOnThisDevice(app('b'), false, new Set())).toBe(false)
  })

  it.each([
    [true, { full_today: true }], [true, { tested_today: true, my_report: { id: 'r', status: 'rejected' } }],
    [false, { tested_today: true }], [false, { blocked_by_me: true }], [false, { status: 'draft' }], [false, { my_streak: 0 }],
  ])('says %s to whether a streak ends tonight for %j', (isEnding, json) => {
    // The streak of 2 comes before the spread, so the last case can set it to 0 and show that
    // without a streak nothing ends.
    expect(isStreakEnding(app('a', { my_streak: 2, ...json }))).toBe(isEnding)
  })

  it('asks before an app that has enough testers, but not before one that is already tested', () => {
    // Both apps are full. Being tested already makes the question pointless, as the user takes no
    // further place today.
    expect(hasEnoughTesters(app('a', { full_today: true }))).toBe(true)
    expect(hasEnoughTesters(app('a', { full_today: true, tested_today: true }))).toBe(false)
  })
})

describe('the sections', () => {
  // Makes an app that pays 5 points in 3 slots. The owner 'rich' has 90 points and anyone else 10,
  // which lets a case decide by the owner's name who goes first among equal bonuses.
  const bonus = (owner: string, json: JsonObject = {}) =>
    ({ owner_id: owner, bonus_active: true, bonus_points: 5, bonus_max_users: 3, owner_points: owner === 'rich' ? 90 : 10, ...json })

  it('alternates between the owners of apps that pay the same, and puts tested apps last', () => {
    const apps = [
      app('p1', bonus('poor', { created_at: '2025-01-03T00:00:00Z' })),
      app('p2', bonus('poor', { created_at: '2025-01-01T00:00:00Z' })),
      app('r1', bonus('rich')), app('r2', bonus('rich')), app('r3', bonus('rich', { tested_today: true, bonus_given_today: 3 })),
      app('more', bonus('poor', { bonus_points: 6 })),
      app('spent', bonus('rich', { bonus_given_today: 3 })), app('nothing', bonus('rich', { bonus_points: 0 })),
      app('group', bonus('rich', { mode: 'group', group_id: 'g' })),
    ]
    // 'more' pays 6 and leads. Among those that pay 5, the owner with more points starts and the
    // two take turns: r1, then p2 as the older app of 'poor', r2, then p1. r3 is tested, so it
    // goes last and stays listed although its slots are used up. Used-up slots on an untested app,
    // a bonus of 0 and group mode keep the other three out.
    expect(idsOf(buildTodaySections(apps, [], true).bonus.all)).toBe('more r1 p2 r2 p1 r3')
  })

  it('hides what is done, never the own apps', () => {
    const apps = [
      app('own', { is_owner: true, tested_today: true }), app('tested', { tested_today: true }), app('blocked', { blocked_by_me: true }),
      app('left'), app('mine', { mode: 'group', group_id: 'g', is_owner: true }), app('theirs', { mode: 'group', group_id: 'g' }),
    ]
    const { normal, group, own } = buildTodaySections(apps, [], false)
    // `all` still counts the hidden apps: own, tested, blocked and left make 4, of which two are
    // shown. The user's own group app is missing from the group but stands in `own`, next to the
    // one from the normal section.
    expect([idsOf(normal.shown), normal.all.length, idsOf(group.all), idsOf(own)]).toEqual(['own left', 4, 'theirs', 'own mine'])

    const rejected = app('rejected', { tested_today: true, my_report: { id: 'r', status: 'rejected' } })
    // Both ids have an unsent report, yet just 'rejected' comes back into view. For 'tested' the
    // server already has a report of today, so the one left here no longer matters.
    const unsent = buildTodaySections([...apps, rejected], [], false, ['rejected', 'tested'])
    expect(idsOf(unsent.normal.shown)).toBe('own left rejected')
  })

  it('lists a favourite once, and leaves out what is not offered today', () => {
    const apps = [app('a', { owner_id: 'x' }), app('b', { owner_id: 'x' }), app('c', { owner_id: 'y' })]
    const favor = { ownerId: 'x', ownerName: 'X', day: '', myAppName: '' }
    const { favorites, returned } = splitFavoriteApps(
      { favorites: [{ appId: 'gone', at: undefined }, { appId: 'b', at: undefined }], returned: [favor, favor] }, apps)
    // 'gone' isn't among the apps and drops out. 'b' is already a favourite, so the favour of
    // owner 'x' adds 'a' alone, and the second, equal favour adds nothing. 'c' belongs to an owner
    // who returned no favour.
    expect([idsOf(favorites), idsOf(returned.map((entry) => entry.app))]).toEqual(['b', 'a'])
  })
})

it.each([
  [true, {}], [false, { is_owner: true }], [false, { status: 'draft' }], [false, { same_device_as_owner: true }],
  [false, { blocked_by_me: true }], [false, { tested_today: true }],
  [true, { tested_today: true, full_today: true, my_report: { id: 'r', status: 'rejected' } }],
  [false, { full_today: true }], [true, { full_today: true, my_streak: 1 }],
])('leads to the next app: %s for %j', (isNext, json) => {
  // The app under test is neither the current one nor skipped, so the outcome depends on the JSON
  // alone. A full app is passed over unless the user has a streak in it or has to replace a
  // rejected report.
  expect(isNextTestableApp(app('a', json), 'current', new Set(['skipped']))).toBe(isNext)
})

describe('the daily quota', () => {
  // Exactly meets the quota, 12 of 12, so the base case is open and each change below shows what
  // it does by itself.
  const status = { day: '2025-07-03', quota: 12, done: 12, gate: true, mode: 'pool', groupId: undefined }
  const open = { isGuest: false, isAdmin: false, status, isFromDisk: false, today: '2025-07-03' }
  it.each([
    ['open', {}],
    ['guest', { isGuest: true, isAdmin: true }],
    ['open', { isAdmin: true, status: undefined }],
    ['locked', { status: undefined }],
    ['locked', { status: { ...status, done: 11 } }],
    ['open', { status: { ...status, quota: 0, done: 0 } }],
    ['locked', { status: { ...status, quota: 0, done: 0, mode: 'group' } }],
    ['open', { isFromDisk: true }],
    ['locked', { isFromDisk: true, today: '2025-07-04' }],
    ['open', { today: '2025-07-04' }],
  ])('leaves the favourites %s with %j', (gate, changes) => {
    // Being a guest outweighs being an admin, and an admin needs no status. One short, 11 of 12,
    // locks. A quota of 0 is met in the pool but not in a group. The day is compared just for a
    // status read from disk: yesterday's copy locks, while a status from the server with another
    // day stays open.
    expect(favoritesGateOf({ ...open, ...changes })).toBe(gate)
  })

  it('holds back actions only while the server does', () => {
    // The local name 'newApp' comes back as 'new_app', next to the numbers of the status.
    expect(pendingQuotaRequirement({ ...status, done: 5 }, 'newApp')).toEqual({ required: 12, done: 5, action: 'new_app' })
    expect(pendingQuotaRequirement({ ...status, done: 5, gate: false }, 'newApp')).toBeUndefined()
    // Here the gate is still on, but 12 of 12 are done, so nothing is pending.
    expect(pendingQuotaRequirement(status, 'newApp')).toBeUndefined()
  })
})
