/*
 * Feeds raw JSON to the record parsers and checks the defaults, conversions and refusals that come
 * out, with no backend involved. The same wrong value may be converted, replaced by a default or
 * refused, depending on the member, so the cases pin the rule member by member. The compact bundle
 * cases share one index of stored entries, which is built once and only read by them.
 */
import { describe, expect, it } from 'vitest'
import { TodayLiteMiss } from '../core/appErrors.ts'
import { FormatError } from '../core/backendErrors.ts'
import type { JsonObject } from '../core/json.ts'
import { type AppListing, appListContains, parseAppListing, parseAppListingList } from './appListing.ts'
import { parseAppReview, parseAppTester } from './appRecords.ts'
import { parseAppFeeSettings } from './appSources.ts'
import { cachedEntryHashes, expandCompactTodayBundle, indexFullTodayEntries } from './compactBundle.ts'
import { parseReviewGift } from './feedback.ts'
import { parseTodayBundle } from './todayBundleRecord.ts'

/**
 * The spread comes last, so a case can replace the valid identifier: `{ id: undefined }` and `{
 * id: 5 }` below rely on it to be refused.
 */
const app = (json: JsonObject) => parseAppListing({ id: 'a', ...json })

describe('an app', () => {
  // Null and 0 part ways here: `my_streak: null` falls back to `streak_day` and gives 8, while
  // `my_streak: 0` stays 0 beside the same `streak_day`. A sent `next_points: 0` likewise holds
  // over the computed points.
  it.each<[JsonObject, Partial<AppListing>]>([
    [{}, { status: 'draft', mode: 'pool', maxReportImages: 6, blockThreshold: 5, nextPoints: 7, ratingAvg: undefined }],
    // Whole numbers may come as texts; what isn't one gives the default.
    [{ block_threshold: '7', install_count: 3.9 }, { blockThreshold: 7, installCount: 3 }],
    [{ block_threshold: true, install_count: 'x' }, { blockThreshold: 5, installCount: 0 }],
    // An unset number differs from 0.
    [{ group_seq: null }, { groupSeq: undefined }],
    [{ group_seq: 'x', pause_count: 0 }, { groupSeq: 0, pauseCount: 0 }],
    [{ is_owner: 1, can_review: 'true' }, { isOwner: false, canReview: false }],
    [{ my_streak: 2 }, { nextPoints: 8 }],
    [{ my_streak: 13 }, { nextPoints: 10 }],
    [{ my_streak: 15 }, { nextPoints: 8 }],
    [{ my_streak: null, streak_day: 8 }, { myStreak: 8, nextPoints: 9 }],
    [{ my_streak: 0, streak_day: 8, next_points: 0 }, { myStreak: 0, nextPoints: 0 }],
    [{ bonus_points: 0 }, { bonusActive: true, bonusPoints: 0 }],
    [{ bonus_active: null, bonus_points: 5 }, { bonusActive: false }],
    [{ test_account: { username: '  ', password: ' p ' } }, { testUsername: undefined, testPassword: 'p' }],
    [{ test_account: ['x'], my_report: [], my_review: 'x' }, { testUsername: undefined, myReport: undefined, myReview: undefined }],
    [{ blocks: [{ reason: '' }] }, { blocks: [{ reporter: '', reason: '' }] }],
    [{ created_at: 'soon', description: '' }, { createdAt: undefined, description: '' }],
  ])('%j', (json, expected) => expect(app(json)).toMatchObject(expected))

  // These members have no lenient reading: `rating_avg: '4.5'` throws, although `block_threshold:
  // '7'` above is read as 7.
  it.each<JsonObject>([
    { id: undefined }, { id: 5 }, { name: 5 }, { rating_avg: '4.5' }, { release_cooldown_minutes: '60' }, { blocks: ['x'] },
  ])('%j is refused', (json) => expect(() => app(json)).toThrow(FormatError))

  it('is found in a list by its identifier', () => {
    const apps = parseAppListingList([{ id: 'a' }, { id: 'b' }])
    // A missing identifier or a missing list means "not contained" and doesn't throw, so callers
    // may ask before either is known.
    expect([appListContains(apps, 'b'), appListContains(apps, 'c'), appListContains(apps, undefined), appListContains(undefined, 'a')])
      .toEqual([true, false, false, false])
    expect(() => parseAppListingList({ id: 'a' })).toThrow(FormatError)
    expect(() => parseAppListingList([[]])).toThrow(FormatError)
  })
})

it('reads the numbers of the smaller records by their own rules', () => {
  // The text '9' isn't converted here but gives the default 0, and 2.7 is cut to 2, not rounded to
  // 3.
  expect(parseAppTester({ reports_total: '9', streak_day: 2.7 })).toMatchObject({ reportsTotal: 0, streakDay: 2 })
  expect(parseAppReview({ id: 'r', stars: '4', last_gift_amount: '3' })).toMatchObject({ stars: 4, lastGiftAmount: undefined })
  expect(() => parseReviewGift({ amount: '3' })).toThrow(FormatError)
  // A sent 0 is a real fee and must survive; only the two absent members take their default of 10.
  expect(parseAppFeeSettings({ production_day_fee: 0 })).toEqual({ bonusFeePercent: 10, bonusFeeFixed: 10, productionDayFee: 0 })
  expect(() => parseAppFeeSettings({ production_day_fee: '0' })).toThrow(FormatError)
})

describe('a compact bundle', () => {
  const full = { id: 'a', h: '1', name: 'A', owner_name: 'An', description: 'note', status: 'active' }
  // Only `a` qualifies: `b` has no tag, `c` has no name and 'x' is no object. Since
  // `production_apps` is walked after `today_apps`, the entry with tag '2' and owner 'Bo' replaces
  // the one with tag '1'.
  const known = indexFullTodayEntries({
    today_apps: [full, { id: 'b', name: 'B' }, { id: 'c', h: '3' }, 'x'],
    production_apps: [{ ...full, h: '2', owner_name: 'Bo' }],
  })
  const expand = (...apps: unknown[]) => expandCompactTodayBundle({ today_apps: apps, progress: null }, known)

  it('names only complete entries, the latest of each app', () => {
    expect(cachedEntryHashes(known)).toEqual(['2'])
    expect(cachedEntryHashes(indexFullTodayEntries(undefined))).toEqual([])
  })

  it('is completed from what the device knows; what an item says itself holds, null too', () => {
    // The tag '2' matches, so name and owner come from the stored entry, while the item's own null
    // displaces the stored 'note'. `status` isn't among the static keys: the stored 'active' is
    // left behind and the parser's default 'draft' appears.
    const bundle = expand({ id: 'a', h: '2', description: null, tested_today: true })
    expect(parseTodayBundle(bundle, undefined)).toMatchObject({
      todayApps: [{ name: 'A', ownerName: 'Bo', description: undefined, status: 'draft', testedToday: true }],
      productionApps: [],
      progress: undefined,
      cleanup: undefined,
    })
  })

  it('keeps full items as they are and asks anew for unknown versions', () => {
    // An item with a name is passed on without a lookup, so it needs neither a tag nor a stored
    // entry.
    expect(expand({ id: 'z', name: 'Z' }).today_apps).toEqual([{ id: 'z', name: 'Z' }])
    // In turn: an outdated tag, no tag at all, and an app that was never indexed for lack of a
    // tag.
    for (const item of [{ id: 'a', h: '1' }, { id: 'a' }, { id: 'b', h: '2' }]) expect(() => expand(item)).toThrow(TodayLiteMiss)
    // A malformed item must not count as a miss, because only `TodayLiteMiss` makes the fetch ask
    // a second time.
    expect(() => expand([])).toThrow(FormatError)
  })
})
