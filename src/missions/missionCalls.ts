import { callProcedure } from '../backend/client.ts'
import { callTwiceAtMost } from '../backend/lostAnswer.ts'
import { trimToNull } from '../core/formats.ts'
import { asObject, intOf, textOf } from '../core/json.ts'
import type { MissionKind } from '../core/kinds.ts'
import { type Mission, type MissionSubmission, parseMission } from './mission.ts'
import { type Picture, uploadAbImages, uploadEditedImages, uploadSubmissionImages } from './missionImages.ts'

const callForMission = async (procedure: string, parameters: Record<string, unknown>): Promise<Mission> =>
  parseMission(asObject(await callTwiceAtMost(procedure, parameters), procedure))

export interface NewMission {
  appId: string
  kind: MissionKind
  title: string
  description: string
  participants: number
  days: number
  streakDays: number
  reward: number
  minScreens: number
  minWords: number
  instant: boolean
  ratingBlockRepeat: boolean
  /** These four are for votes. */
  rewardLose: number
  rewardDraw: number
  imageA: Picture | undefined
  imageB: Picture | undefined
}

/** The server charges the reward, the fee and a gem, once for each `formId`: of what was sent before, only the answer got lost. */
export async function createMission(mission: NewMission, formId: string): Promise<Mission> {
  const { kind } = mission
  const vote = kind === 'ab' ? await voteParameters(mission) : {}
  return callForMission('create_mission', {
    p_app: mission.appId,
    p_kind: kind,
    p_title: mission.title.trim(),
    p_description: trimToNull(mission.description),
    p_max_participants: mission.participants,
    p_days: mission.days,
    p_reward: mission.reward,
    p_min_screens: mission.minScreens,
    p_min_words: mission.minWords,
    p_instant: mission.instant,
    p_streak_days: kind === 'streak' ? mission.streakDays : null,
    p_rating_block_repeat: kind === 'rating' && mission.ratingBlockRepeat,
    ...vote,
    p_form: formId,
  })
}

async function voteParameters({ imageA, imageB, rewardLose, rewardDraw }: NewMission) {
  if (!imageA || !imageB) throw new Error('ab images')
  const [urlA, urlB] = await uploadAbImages(imageA, imageB)
  return { p_reward_lose: rewardLose, p_reward_draw: rewardDraw, p_image_a: urlA, p_image_b: urlB }
}

/** Whoever is a member has joined, also when the answer that said so got lost. */
export async function joinMission(missionId: string): Promise<Mission> {
  const parameters = { p_mission: missionId }
  try {
    return parseMission(asObject(await callProcedure('join_mission', parameters), 'join_mission'))
  } catch (error) {
    const mission = await callForMission('mission_detail', parameters).catch(() => undefined)
    if (mission?.isMember) return mission
    throw error
  }
}

/** What a tester agrees to before joining a paid mission. */
export interface PaidTerms {
  /** The administrator's decision is final. */
  terms: boolean
  /** The owner hasn't deposited the whole reward. */
  acceptRisk: boolean
}

/** Whoever has just joined joins once more without a further stake: so a lost answer is found. */
export async function joinVndMission(missionId: string, { terms, acceptRisk }: PaidTerms): Promise<void> {
  await callTwiceAtMost('join_vnd_mission', { p_mission: missionId, p_terms: terms, p_accept_risk: acceptRisk })
}

export const resumeMission = (missionId: string): Promise<Mission> => callForMission('resume_mission', { p_mission: missionId })

export async function cancelMission(missionId: string): Promise<void> {
  await callTwiceAtMost('cancel_mission', { p_mission: missionId })
}

export async function adminEndMission(missionId: string): Promise<void> {
  await callTwiceAtMost('admin_end_mission', { p_mission: missionId })
}

/** What a tester fills in. Stars and votes are choices: "1" to "5", "a" or "b". */
export interface SubmissionContent {
  images: readonly Picture[]
  note: string
  choice?: string
}

export async function submitMissionReport(mission: Mission, { images, note, choice }: SubmissionContent): Promise<void> {
  const isVote = mission.kind === 'ab'
  await callTwiceAtMost('submit_mission_report', {
    p_mission: mission.id,
    ...(isVote ? {} : { p_report: null, p_image_url: null, p_public_id: null }),
    p_comment: trimToNull(note),
    p_images: await uploadSubmissionImages(mission, images),
    ...(choice === undefined ? {} : { p_choice: choice }),
  })
}

/** Without pictures or a choice, those that were sent stay. */
export interface SubmissionChange {
  images?: readonly Picture[]
  note: string
  choice?: string
}

export async function editMissionReport({ id }: MissionSubmission, { images, note, choice }: SubmissionChange): Promise<void> {
  await callTwiceAtMost('edit_mission_report', {
    p_id: id,
    p_image_url: null,
    p_public_id: null,
    p_comment: trimToNull(note),
    p_images: images ? await uploadEditedImages(id, images) : null,
    ...(choice === undefined ? {} : { p_choice: choice }),
  })
}

export async function reviewMissionReport({ id }: MissionSubmission, accept: boolean, reason?: string): Promise<void> {
  await callTwiceAtMost('review_mission_report', { p_id: id, p_accept: accept, p_reason: trimToNull(reason) })
}

export async function replyMissionReport({ id }: MissionSubmission, message: string): Promise<void> {
  await callTwiceAtMost('reply_mission_report', { p_id: id, p_message: message.trim() })
}

/** Gives the points that the giver has left. */
export async function giftMissionPoints({ id }: MissionSubmission, amount: number, note?: string): Promise<number> {
  const answer = await callTwiceAtMost('gift_mission_points', { p_id: id, p_amount: amount, p_note: trimToNull(note) })
  return intOf(asObject(answer, 'gift_mission_points'), 'my_points')
}

/** Gives the council's case; empty while there is none. */
export async function disputeMissionReport({ id }: MissionSubmission, reason: string): Promise<string> {
  const answer = await callTwiceAtMost('dispute_mission_report', { p_id: id, p_reason: trimToNull(reason) })
  return textOf(asObject(answer, 'dispute_mission_report'), 'case_id')
}

/** From the user's own list, nobody else's. */
export async function hideMission(missionId: string): Promise<void> {
  await callTwiceAtMost('hide_mission', { p_mission: missionId })
}

/** A kept mission stays in the user's list after its end. */
export async function setMissionKeep(missionId: string, isOn: boolean): Promise<void> {
  await callTwiceAtMost('set_mission_keep', { p_mission: missionId, p_on: isOn })
}
