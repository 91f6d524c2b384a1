/*
 * Checks how stored and received texts become members of the closed sets, and what stands in when
 * a text matches none. Further cases cover switches without a stored value and the messages that
 * error classes build from their arguments.
 */
import { describe, expect, it } from 'vitest'
import { AuthFailure, CloudinaryException, IconCropException, ReportImageTooOld } from './appErrors.ts'
import {
  donateShowOf, giftChestStatusOf, isUiToggleOn, missionKindOf, missionOpenFilterOf, notificationCategoriesOf,
  vndPayoutStatusOf, wireTextOf,
} from './kinds.ts'

describe('wire texts', () => {
  // A reader compares with the snake case form, exactly and with case, so even the member's own
  // name "ownerPaid" misses and gives the fallback. "Badge" misses too; it reads as "badge"
  // because that is the fallback.
  it.each([
    [vndPayoutStatusOf, 'owner_paid', 'ownerPaid'],
    [vndPayoutStatusOf, 'Owner_paid', 'waitingAccount'],
    [vndPayoutStatusOf, 'ownerPaid', 'waitingAccount'],
    [donateShowOf, 'count', 'count'],
    [donateShowOf, 'Badge', 'badge'],
    [giftChestStatusOf, undefined, 'locked'],
    [missionKindOf, 'ab', 'ab'],
    [missionKindOf, 'deep', 'daily'],
    [missionOpenFilterOf, 'none', 'none'],
    [missionOpenFilterOf, 'old', 'all'],
  ])('%s reads %j as %s', (read, text, member) => expect(read(text)).toBe(member))

  it('are in snake case', () => expect(wireTextOf('viewTesters')).toBe('view_testers'))

  // The fixed category list is filtered by the names, so the result follows that list's order and
  // not the input's.
  it('of unknown notification categories are skipped', () =>
    expect(notificationCategoriesOf(['group', 'news', 'app', 3])).toEqual(['app', 'group']))
})

// Only an absent value takes the default; a stored false stays false.
it('takes a switch that the user never touched from its default', () => {
  expect(isUiToggleOn({ uiToggles: {} }, 'testerDevice')).toBe(false)
  expect(isUiToggleOn({ uiToggles: {} }, 'bugButton')).toBe(true)
  expect(isUiToggleOn({ uiToggles: { testerDevice: true, bugButton: false } }, 'testerDevice')).toBe(true)
  expect(isUiToggleOn({ uiToggles: { testerDevice: true, bugButton: false } }, 'bugButton')).toBe(false)
})

describe('failures describe themselves for the log', () => {
  // An empty detail still prints its colon, as in "raw: ", whereas an absent one leaves just the
  // kind and any status.
  it.each([
    [new CloudinaryException('limit', { status: 429 }), 'CloudinaryException(limit 429)'],
    [
      new CloudinaryException('rejected', { status: 400, detail: 'unsupported image type' }),
      'CloudinaryException(rejected 400: unsupported image type)',
    ],
    [new CloudinaryException('badResponse'), 'CloudinaryException(badResponse)'],
    [new AuthFailure('rateLimited'), 'AuthFailure(rateLimited)'],
    [new AuthFailure('raw', { detail: '' }), 'AuthFailure(raw: )'],
    [new IconCropException('notFound'), 'IconCropException(notFound)'],
    [new ReportImageTooOld(2, new Date(2025, 6, 3, 9, 5), 24), 'ReportImageTooOld(#2, 09:05 03/07, > 24h)'],
  ])('%s', (error, text) => expect(error.message).toBe(text))
})
