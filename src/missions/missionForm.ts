import type { MissionKind } from '../core/kinds.ts'
import type { Translate } from '../ui/strings.ts'
import type { Mission } from './mission.ts'
import type { NewMission } from './missionCalls.ts'
import { isOwnTitle, missionKindLabel } from './missionTexts.ts'

/** What the owner has filled in. */
export type MissionForm = Omit<NewMission, 'appId'>

/** A new mission, or one like an earlier one; the pictures of a vote are chosen anew. */
export function initMissionForm(t: Translate, earlier: Mission | undefined): MissionForm {
  const kind = earlier?.kind ?? 'rating'
  return {
    kind,
    title: earlier?.title || missionKindLabel(t, kind),
    description: earlier?.description ?? '',
    participants: earlier?.maxParticipants ?? 3,
    days: earlier?.openDays ?? earlier?.days ?? 3,
    streakDays: earlier?.streakDays ?? 3,
    reward: earlier?.rewardPerDay ?? 5,
    minScreens: earlier?.minScreens ?? 1,
    minWords: earlier?.minWords ?? 0,
    instant: earlier?.instant ?? false,
    ratingBlockRepeat: earlier?.ratingBlockRepeat ?? true,
    rewardLose: earlier?.rewardLose ?? 0,
    rewardDraw: earlier?.rewardDraw ?? 0,
    imageA: undefined,
    imageB: undefined,
  }
}

export const checkMissionTitle = (t: Translate) => (title: string): string | undefined =>
  (title.trim().length < 3 ? t('Tên nhiệm vụ phải từ 3 ký tự', 'Title must be at least 3 characters') : undefined)

/** A title that nobody wrote follows the kind. */
export const withKind = (t: Translate, { title }: MissionForm, kind: MissionKind) =>
  ({ kind, title: isOwnTitle(title) ? title : missionKindLabel(t, kind) })
