/*
 * Holds the form of a paid mission from its first values to the call that creates it. The form is
 * filled from defaults or an earlier mission, patched when the kind changes, and checked against
 * the highest requirements. On sending, the typed texts become numbers, the pictures of a vote are
 * uploaded, and only then is the mission created.
 */
import type { MissionKind } from '../core/kinds.ts'
import type { Mission } from '../missions/mission.ts'
import { type Picture, uploadAbImages } from '../missions/missionImages.ts'
import { isOwnTitle, missionKindLabel } from '../missions/missionTexts.ts'
import type { Translate } from '../ui/strings.ts'
import { createVndMission } from './vndCalls.ts'
import type { VndMissionSettings } from './vndSources.ts'

/** What the owner has filled in. Amounts are typed, so they are texts. */
export interface PaidMissionForm {
  kind: MissionKind
  title: string
  description: string
  /**
   * Per day for a streak, per person for the other kinds.
   */
  reward: string
  /** These four are for votes. */
  rewardLose: string
  rewardDraw: string
  imageA: Picture | undefined
  imageB: Picture | undefined
  participants: number
  days: number
  /**
   * Sent for a streak only; the other kinds send null.
   */
  streakDays: number
  minScreens: number
  minWords: number
  ratingBlockRepeat: boolean
  /** Gems that a tester stakes. */
  gemDeposit: number
  /** What a tester needs to join; nothing when empty. */
  minPoints: string
  minHearts: string
  minStreak: string
  minGold: number
}

/**
 * A value that is NaN stays NaN.
 */
const between = (value: number, lowest: number, highest: number) => Math.min(highest, Math.max(lowest, value))

/** An odd number makes ties rare. */
export function oddParticipants(people: number): number {
  // The upper limit is odd itself, so adding 1 can't pass it: 2 gives 5, 48 gives 49, 60 gives 49.
  const allowed = between(people, 5, 49)
  return allowed % 2 === 0 ? allowed + 1 : allowed
}

/** What isn't a number counts 0. */
export const parseIntField = (text: string): number => (/^\s*[-+]?\d+\s*$/.test(text) ? Number(text) : 0)

/** A new mission, or one like an earlier one; the pictures of a vote are chosen anew. */
export function prefillFromMission(t: Translate, settings: VndMissionSettings, earlier: Mission | undefined): PaidMissionForm {
  const kind = earlier?.kind ?? 'daily'
  const people = earlier?.maxParticipants ?? 2
  const { req, rewardVnd = 0, rewardVndLose = 0, rewardVndDraw = 0, gemDeposit = 1 } = earlier?.vnd ?? {}
  // A minimum of 0 becomes an empty field, which is read back as 0 when the form is sent.
  const textOf = (minimum = 0) => (minimum > 0 ? String(minimum) : '')
  return {
    kind,
    title: earlier?.title || missionKindLabel(t, kind),
    description: earlier?.description ?? '',
    reward: String(rewardVnd > 0 ? rewardVnd : settings.minReward),
    rewardLose: String(rewardVndLose),
    rewardDraw: String(rewardVndDraw),
    imageA: undefined,
    imageB: undefined,
    participants: kind === 'ab' ? oddParticipants(people) : between(people, 1, 50),
    days: between(earlier?.openDays ?? earlier?.days ?? 3, 1, 90),
    streakDays: between(earlier?.streakDays ?? 3, 2, 14),
    minScreens: between(earlier?.minScreens ?? 1, 1, 10),
    minWords: between(earlier?.minWords ?? 0, 0, 200),
    ratingBlockRepeat: earlier?.ratingBlockRepeat ?? true,
    gemDeposit: between(gemDeposit, 1, 10),
    minPoints: textOf(req?.minPoints),
    minHearts: textOf(req?.minHearts),
    minStreak: textOf(req?.minStreak),
    minGold: between(req?.minGold ?? 0, 0, 2),
  }
}

/** A title that nobody wrote follows the kind. */
export const withPaidKind = (t: Translate, { participants, title }: PaidMissionForm, kind: MissionKind) => ({
  kind,
  participants: kind === 'ab' ? oddParticipants(participants) : participants,
  title: isOwnTitle(title) ? title : missionKindLabel(t, kind),
})

/**
 * Both the check and the sending read the fields here, so what was checked is what is sent.
 */
export const readVndRequirementsForm = ({ minPoints, minHearts, minGold, minStreak }: PaidMissionForm) => ({
  minPoints: parseIntField(minPoints), minHearts: parseIntField(minHearts), minGold, minStreak: parseIntField(minStreak),
})

/**
 * The gold limit isn't compared below: that field is a number, which the prefill keeps from 0 to
 * 2.
 */
export const mostRequired = { minPoints: 10_000_000, minHearts: 100_000, minGold: 2, minStreak: 3_650 }

/**
 * Hearts of 100001 fail, as the limit is 100.000. Text that isn't a number counts 0 and passes,
 * and so does a negative number; both are then left out of the call.
 */
export function hasAllowedRequirements(form: PaidMissionForm): boolean {
  const wanted = readVndRequirementsForm(form)
  return (['minPoints', 'minHearts', 'minStreak'] as const).every((name) => wanted[name] <= mostRequired[name])
}

/** The owner has agreed to the terms: the form can't be sent without. */
export async function createPaidMission(appId: string, form: PaidMissionForm, formId: string): Promise<Mission> {
  const { kind } = form
  const { minPoints, minHearts, minGold, minStreak } = readVndRequirementsForm(form)
  // The pictures go first, because the mission is created with their addresses. If an upload
  // fails, no mission is made.
  const vote = kind === 'ab' ? await voteParameters(form) : {}
  // A condition that is false spreads to nothing, so a requirement of 0 isn't in the call at all,
  // rather than sent as 0.
  return createVndMission({
    p_app: appId,
    p_kind: kind,
    p_title: form.title.trim(),
    p_description: form.description.trim(),
    p_max_participants: form.participants,
    p_days: form.days,
    p_reward_vnd: parseIntField(form.reward),
    p_min_screens: form.minScreens,
    p_min_words: form.minWords,
    p_streak_days: kind === 'streak' ? form.streakDays : null,
    p_terms: true,
    p_gem_deposit: form.gemDeposit,
    ...(minPoints > 0 && { p_min_points: minPoints }),
    ...(minHearts > 0 && { p_min_hearts: minHearts }),
    ...(minGold > 0 && { p_min_gold: minGold }),
    ...(minStreak > 0 && { p_min_streak: minStreak }),
    ...(kind === 'rating' && { p_rating_block_repeat: form.ratingBlockRepeat }),
    ...vote,
    p_form: formId,
  })
}

async function voteParameters({ imageA, imageB, rewardLose, rewardDraw }: PaidMissionForm) {
  // Thrown before anything is uploaded, so half a vote leaves no picture behind.
  if (!imageA || !imageB) throw new Error('ab images')
  const [urlA, urlB] = await uploadAbImages(imageA, imageB)
  return { p_reward_lose: parseIntField(rewardLose), p_reward_draw: parseIntField(rewardDraw), p_image_a: urlA, p_image_b: urlB }
}
