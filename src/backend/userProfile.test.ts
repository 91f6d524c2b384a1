import { expect, it } from 'vitest'
import { FormatError } from '../core/backendErrors.ts'
import type { JsonObject } from '../core/json.ts'
import { isOnboardingStepDone, onboardingTotalPoints, parseUserProfile, type UserProfile } from './userProfile.ts'

const read = (json: JsonObject) => parseUserProfile({ has_profile: true, id: 'u1', ...json }, undefined)

it.each<[JsonObject, Partial<UserProfile>]>([
  [{}, { displayName: '', points: 0, nameChangeFee: 10, strikeLimit: 5, donateBadge: true, strikes: [], onboarding: {}, rankAll: undefined }],
  [{ name_change_fee: 0, strike_limit: 0, rank_all: 0 }, { nameChangeFee: 0, strikeLimit: 0, rankAll: 0 }],
  [{ donate_badge: null }, { donateBadge: true }],
  [{ donate_badge: 0 }, { donateBadge: true }],
  [{ donate_badge: false }, { donateBadge: false }],
  [{ banned: 'true', is_admin: 1, device_blocked: true }, { banned: false, isAdmin: false, deviceBlocked: true }],
  [{ strike_locked_until: 'soon', banned_until: 5 }, { strikeLockedUntil: undefined, bannedUntil: undefined }],
  [{ strikes: { id: 's' }, gems: [], settings: [], last_penalty: 5 }, { strikes: [], gems: undefined, settings: undefined, lastPenalty: undefined }],
  [{ settings: { min_build: 3 } }, { settings: '{"min_build":3}' }],
  [{ last_penalty: { day: '2026-03-01', points_cut: 4 } },
    { lastPenalty: { day: new Date(2026, 2, 1), missing: 0, percent: 0, pointsCut: 4 } }],
])('%j', (json, expected) => expect(read(json)).toMatchObject(expected))

it.each<JsonObject>([
  { id: null }, { points: '5' }, { display_name: 5 }, { onboarding: { rules: '25' } }, { strikes: [{ id: 5 }] },
])('%j fails the read', (json) => expect(() => read(json)).toThrow(FormatError))

it('keeps strikes that are objects, and steps without points', () => {
  const profile = read({ strikes: [5, { id: 's', kind: 'owner', bail_need: 0 }], onboarding: { rules: 25, faq: null } })
  expect(profile?.strikes).toMatchObject([{ isOwnerStrike: true, bailNeed: 0, struckAt: expect.any(Date) }])
  expect(profile?.onboarding).toEqual({ rules: 25, faq: 0 })
  expect(profile && ['rules', 'faq', 'app', 'constructor'].map((step) => isOnboardingStepDone(profile, step))).toEqual([true, true, false, false])
  expect(onboardingTotalPoints).toBe(100)
})

it('an answer without a profile means none when it is fresh, and nothing when it is old', () => {
  expect(parseUserProfile({ has_profile: 1, id: 'u1' }, undefined)).toBeUndefined()
  expect(() => parseUserProfile({}, { writtenAt: new Date(), offline: true })).toThrow('my_status: chưa có hồ sơ')
})
