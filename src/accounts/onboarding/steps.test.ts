/*
 * Pins down how a profile maps to a step's state, to the app's stage and to the text on the home
 * page. The cases are written as raw server fields and go through `parseUserProfile`, so the field
 * names are tested along with the rules. Many combine conflicting fields on purpose, to fix which
 * one wins.
 */
import { expect, it } from 'vitest'
import { type OnboardingStep, parseUserProfile, type UserProfile } from '../../backend/userProfile.ts'
import type { JsonObject } from '../../core/json.ts'
import type { Translate } from '../../ui/strings.ts'
import { appStepStageOf, nextStepText, stepStateOf, type StepState } from './steps.ts'

/**
 * Picks the English text, so the expectations need only one language.
 */
const english: Translate = (_vi, en) => en
const time = '2026-05-01T08:00:00Z'
/**
 * The three stages build on each other as in real use: claiming the group includes accepted rules,
 * and verification includes the claim.
 */
const accepted = { rules_accepted_at: time }
const claimed = { ...accepted, group_join_claimed_at: time }
const verified = { ...claimed, group_joined_verified_at: time }

/**
 * Adds the fields shared by all cases, so each names only what matters to it. The cast drops the
 * empty result that the parser's type allows.
 */
const profileWith = (status: JsonObject) => parseUserProfile({ has_profile: true, id: 'u1', ...status }, undefined) as UserProfile

// An award of 0 still counts as `done`, because the entry exists; accepted rules without an entry
// are `noReward`.
it.each<[OnboardingStep, JsonObject, StepState]>([
  ['rules', {}, 'todo'],
  ['rules', accepted, 'noReward'],
  ['rules', { ...accepted, onboarding: { rules: 0 } }, 'done'],
  ['group', accepted, 'todo'],
  ['group', claimed, 'pending'],
  ['group', verified, 'noReward'],
  ['group', { onboarding: { group: 25 } }, 'done'],
  ['app', { my_apps_count: 1, proof_rejected: true }, 'todo'],
  ['app', { proof_pending: true }, 'pending'],
  ['report', {}, 'todo'],
  ['report', { reports_total: 1 }, 'pending'],
  ['report', { reports_total: 9, onboarding: { report: 5 } }, 'done'],
  ['faq', {}, 'todo'],
])('step %s of %j is %s', (step, status, state) => {
  expect(stepStateOf(profileWith(status), step)).toBe(state)
})

// Fixes the precedence: an award beats a rejected proof, having no app beats a pending proof, and
// pending beats rejected.
it.each<[JsonObject, string]>([
  [{ onboarding: { app: 15 }, proof_rejected: true }, 'confirmed'],
  [{ proof_pending: true }, 'noApp'],
  [{ my_apps_count: 1, proof_pending: true, proof_rejected: true }, 'proofPending'],
  [{ my_apps_count: 1, proof_rejected: true }, 'proofRejected'],
  [{ my_apps_count: 1 }, 'proofMissing'],
])('the app of %j is %s', (status, stage) => {
  expect(appStepStageOf(profileWith(status))).toBe(stage)
})

// The first case has later steps awarded but is still asked for the rules. The last has all five
// awards and no acceptance time, yet asks for nothing.
it.each<[JsonObject, string | undefined]>([
  [{ onboarding: { app: 15, report: 5 } }, 'Read & accept the rules in Profile (+25)'],
  [accepted, 'Step 2: join the community Google Group (+25)'],
  [claimed, 'Checking the Google Group automatically, within 30 minutes (+25)'],
  [{ ...verified, onboarding: { app: 15, report: 5 } }, 'Step 5: read "How do I get my app tested" (+30)'],
  [{ ...verified, onboarding: { app: 15 } }, 'Step 4: submit your first test report (+5)'],
  [{ ...verified, onboarding: { report: 5 } }, 'Step 3: add your app + Play Console screenshot with the group (+15)'],
  [{ ...verified, my_apps_count: 1, proof_pending: true }, 'Step 3: Play Console screenshot awaiting review (+15)'],
  [{ ...verified, my_apps_count: 1, proof_rejected: true }, 'Step 3: upload the Play Console screenshot with the group (+15)'],
  [{ onboarding: { rules: 25, group: 25, app: 15, report: 5, faq: 30 } }, undefined],
])('%j asks for: %s', (status, text) => {
  expect(nextStepText(english, profileWith(status))).toBe(text)
})
