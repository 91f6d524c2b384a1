/*
 * Words what users read about missions: kinds, rewards, reasons they can't join, and the state of
 * their submissions. Fixed wordings sit in tables of Vietnamese and English pairs that are spread
 * into `t`; wordings that carry numbers are built in the functions. A mission with `vnd` is worded
 * in dong, one without it in points. The functions only read the mission and the submission they
 * are given. Several of them are chains of early returns in which the first match wins, so the
 * order of their checks is part of the result.
 */
import { formatCompactCount, formatVnd } from '../core/formats.ts'
import type { MissionKind } from '../core/kinds.ts'
import type { Translate } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import type { Mission, MissionSubmission } from './mission.ts'
import { isMissionActive, isMissionEnded } from './missionRules.ts'

/**
 * The order is fixed: the pairs are spread straight into `t`, which takes the Vietnamese first.
 */
type Texts = readonly [vi: string, en: string]

/** A kind in the form's choice. */
export const missionKindTexts: Record<MissionKind, Texts> = {
  rating: ['Nhận xét', 'Review'],
  daily: ['Test kỹ', 'Deep test'],
  streak: ['Liên tục', 'Streak'],
  ab: ['A/B', 'A/B'],
}

/**
 * `isOwnTitle` compares with these words exactly, in both languages, to tell a default from a
 * title somebody wrote. After a rewording, a mission saved with the old default counts as titled
 * by its owner, and choosing another kind in the form no longer replaces that title.
 */
const titles: Record<MissionKind, Texts> = {
  daily: ['Test kỹ chức năng chính', 'Deep-test the main features'],
  rating: ['Đánh giá app của tôi', 'Review my app'],
  streak: ['Test liên tục nhiều ngày', 'Continuous multi-day test'],
  ab: ['Chọn giúp phương án A hay B', 'Help me choose: A or B'],
}

/** The title of a new mission until its owner writes another one. */
export const missionKindLabel = (t: Translate, kind: MissionKind): string => t(...titles[kind])

/** Whether somebody wrote it. */
export const isOwnTitle = (title: string): boolean =>
  title.trim() !== '' && !Object.values(titles).flat().includes(title)

/** On the cards of lists. */
export function missionKindLine(t: Translate, { kind, streakDays = 0 }: Mission): string {
  // There is no default case, so under strict null checks a new kind doesn't compile until it has
  // its line here.
  switch (kind) {
    case 'daily': return t('Test kỹ chức năng', 'Deep functional test')
    case 'rating': return t('Đánh giá app của tôi', 'Review my app')
    case 'streak': return t(`Test liên tục ${streakDays} ngày`, `${streakDays}-day continuous test`)
    case 'ab': return t('Test A/B', 'A/B test')
  }
}

/**
 * `running` reads as full because `hasFreeSlots` lets people in only while a mission is `open`;
 * work is still taken in both states.
 */
const statuses: Record<string, Texts> = {
  scheduled: ['Chờ mở', 'Scheduled'],
  open: ['Đang mở', 'Open'],
  running: ['Đủ người', 'Full'],
  finished: ['Đã kết thúc', 'Finished'],
  cancelled: ['Đã hủy', 'Cancelled'],
  paused: ['Tạm dừng', 'Paused'],
  pending_approval: ['Chờ admin duyệt', 'Awaiting approval'],
}

/** An unknown status shows as it is. */
export const missionStatusLabel = (t: Translate, status: string): string => t(...(statuses[status] ?? [status, status]))

/** "+20", "0", "−5" */
export const signedPointsText = (points: number): string => `${points >= 1 ? '+' : ''}${formatCompactCount(points)}`

/** What the work brings, in points or dong. */
export function missionRewardLine(t: Translate, mission: Mission): string {
  const { kind, vnd, streakDays = 0, days, openDays } = mission
  // `reward` is the amount for one day, one submission or the winning vote; `most` is what one
  // person can get in all.
  const reward = vnd ? formatVnd(vnd.rewardVnd) : formatCompactCount(mission.rewardPerDay)
  const most = vnd ? formatVnd(vnd.rewardVndPerPerson) : formatCompactCount(mission.rewardPerPerson)
  // Missions of old pay each day by itself.
  const isPerDay = kind === 'daily' && openDays === undefined && days > 1
  const say = (vi: string, en: string) => t(`Phần thưởng: ${vi}`, `Reward: ${en}`)
  if (vnd) {
    if (kind === 'ab') {
      const [lose, draw] = [formatVnd(vnd.rewardVndLose), formatVnd(vnd.rewardVndDraw)]
      return say(`chọn trúng bên thắng ${reward} · bên thua ${lose} · hòa ${draw}`, `picking the winner ${reward} · losing side ${lose} · draw ${draw}`)
    }
    // In dong the stored reward is for one day of the streak, so the line shows the total per
    // person.
    if (kind === 'streak') return say(`${most} khi test đủ ${streakDays} ngày liên tục`, `${most} for testing ${streakDays} days in a row`)
    if (kind === 'rating') return say(`${reward}/nhận xét`, `${reward}/review`)
    // A daily mission of 3 days without `openDays` reads as a reward per day × 3 days; with
    // `openDays`, or with a single day, it reads as one submission.
    return isPerDay
      ? say(`${reward}/ngày × ${days} ngày (tối đa ${most})`, `${reward}/day × ${days} days (up to ${most})`)
      : say(`${reward} · nộp 1 bài`, `${reward} · one submission`)
  }
  if (kind === 'ab') {
    // Losing or drawing may cost points, as the form allows anything from minus the reward up to
    // the reward, hence the signs. `map` also passes the index, so `signedPointsText` must not
    // gain a second parameter while it is handed over like this.
    const [win, lose, draw] = [mission.rewardPerDay, mission.rewardLose, mission.rewardDraw].map(signedPointsText)
    return say(`chọn trúng bên thắng ${win} điểm · bên thua ${lose} · hòa ${draw}`, `pick the winner ${win} pts · losing side ${lose} · tie ${draw}`)
  }
  // In points `rewardPerDay` already covers the whole streak: the form's least reward is
  // multiplied by the days, 20 × 5 = 100, and is charged once per person.
  if (kind === 'streak') return say(`${reward} điểm khi test đủ ${streakDays} ngày liên tục`, `${reward} points for ${streakDays} days in a row`)
  if (kind === 'rating') return say(`${reward} điểm`, `${reward} points`)
  return isPerDay
    ? say(`${reward} điểm/ngày × ${days} ngày (tối đa ${most} điểm)`, `${reward} pts/day × ${days} days (up to ${most} pts)`)
    : say(`${reward} điểm · nộp 1 bài`, `${reward} pts · one submission`)
}

/** Who isn't there yet needs so many reports more. */
export const unlockText = (t: Translate, missing: number): string => t(
  `Làm thêm ${missing} báo cáo test để mở nhiệm vụ đặc biệt.`,
  `Do ${missing} more test ${plural(missing, 'report', 'reports')} to unlock special missions.`,
)

export const unlockExplanation = (t: Translate, missing: number): string => t(
  'Tài khoản mới phải làm đủ số báo cáo test hợp lệ tối thiểu (cộng dồn từ lúc tạo tài khoản) thì mới thấy và tham gia được nhiệm vụ đặc biệt. Báo cáo bị từ chối không tính.\n\n' +
    `Bạn còn thiếu ${missing} báo cáo — làm ở mục "App cần test" của tab Hôm nay nha.`,
  "New accounts need a minimum number of valid test reports (counted since sign-up) before they can see and join special missions. Rejected reports don't count.\n\n" +
    `You need ${missing} more ${plural(missing, 'report', 'reports')} — do them in "Apps to test" on the Today tab.`,
)

/**
 * Keyed by the mission's `joinBlock`. `no_points` and `few_reports` are absent because their texts
 * need a number, which `joinBlockMessage` fills in. Some of these codes also stand in
 * `hidingJoinBlocks`, which takes the mission off the open list, so a renamed code must change in
 * both places.
 */
const joinBlocks: Record<string, Texts> = {
  guest: ['Đăng nhập để tham gia nhiệm vụ.', 'Sign in to join missions.'],
  owner: ['Đây là nhiệm vụ app của bạn.', 'This is your own app mission.'],
  joined: ['Bạn đã tham gia nhiệm vụ này.', 'You already joined.'],
  full: ['Nhiệm vụ đã đủ người.', 'The mission is full.'],
  banned: ['Tài khoản đang bị khóa.', 'Your account is suspended.'],
  device: [
    'Thiết bị này không tham gia được (tài khoản phụ / máy ảo).', 'This device cannot join (secondary account / emulator).',
  ],
  same_device: ['Máy này đã có người tham gia nhiệm vụ.', 'Someone on this device already joined.'],
  no_report: [
    'Cần ít nhất 1 báo cáo test hợp lệ trong 7 ngày gần đây.', 'You need at least one valid test report in the last 7 days.',
  ],
  already_rated: [
    'Bạn đã nhận xét app này ở nhiệm vụ trước, không tham gia lại được.',
    "You already reviewed this app in an earlier mission, so you can't join again.",
  ],
}

/** Why the viewer can't join. `missing` is the number of reports that newcomers still need. */
export function joinBlockMessage(t: Translate, { joinBlock = '', rewardPerPerson }: Mission, missing: number): string {
  if (joinBlock === 'no_points') {
    const deposit = formatCompactCount(rewardPerPerson)
    return t(`Không đủ điểm để đặt cọc tham gia (cần ${deposit} điểm).`, `Not enough points to deposit and join (needs ${deposit} points).`)
  }
  if (joinBlock === 'few_reports') {
    // The count comes from the caller and not from the mission, so it can be 0 while the block
    // still stands; the text then leaves the number out.
    return missing < 1
      ? t('Làm thêm báo cáo test để mở nhiệm vụ đặc biệt.', 'Do more test reports to unlock special missions.')
      : unlockText(t, missing)
  }
  // Codes without an entry, such as `not_open`, and an empty one get this general answer.
  return t(...(joinBlocks[joinBlock] ?? ['Nhiệm vụ không còn nhận người.', 'The mission is not accepting people.']))
}

/** What an accepted submission to a paid mission brings. */
export function submissionVndAmount({ kind, vnd, abWinner, streakDays = 1 }: Mission, { choice }: MissionSubmission): number {
  if (!vnd) return 0
  // One accepted submission pays for the whole streak: 10,000 a day over 5 days brings 50,000.
  // Without `streakDays` it counts as one day.
  if (kind === 'streak') return vnd.rewardVnd * streakDays
  // While a vote has no winner yet, this gives the winning amount; `submissionStatusText` shows
  // none until the vote is settled.
  if (kind !== 'ab' || abWinner === undefined || choice === abWinner) return vnd.rewardVnd
  return abWinner === 'draw' ? vnd.rewardVndDraw : vnd.rewardVndLose
}

export function submissionStatusText(t: Translate, mission: Mission, submission: MissionSubmission): string {
  const { kind, vnd } = mission
  const { status, settled, pointsAwarded } = submission
  if (status === 'accepted') {
    // For a mission in points this is 0 dong and goes unused, as both places below check `vnd`
    // first.
    const dong = formatVnd(submissionVndAmount(mission, submission))
    // The plus sign is part of the wording here, whereas the result of a vote in points may be
    // negative and takes its sign from `signedPointsText`.
    if (kind !== 'ab') return t('Thành công +', 'Confirmed +') + (vnd ? dong : formatCompactCount(pointsAwarded))
    if (!settled) return t('Đã xác nhận · chờ kết quả', 'Confirmed · awaiting result')
    return t('Kết quả ', 'Result ') + (vnd ? `+${dong}` : signedPointsText(pointsAwarded))
  }
  if (status === 'rejected') return t('Không thành công', 'Not confirmed')
  if (status === 'logged') return t('Đã ghi nhận', 'Logged')
  // Any other status, an unknown one included, reads as still waiting.
  return kind === 'streak' ? t('Chờ đánh giá hoàn thành', 'Awaiting completion review') : t('Chờ xác nhận', 'Pending')
}

/** Says why nothing can be sent now. */
export function memberStatusText(t: Translate, mission: Mission): string {
  // Meant for a member for whom `canSubmitNow` is false. It doesn't check this itself: somebody
  // with work left to send today would be told that it was already submitted.
  const { kind, status, myFailed, myChoice, abWinner, myPending, myReportsDone, myMaxReports, openDays, days } = mission
  const isDone = myReportsDone >= myMaxReports
  // Comes first because a broken streak stays the reason, whatever is pending or however the
  // mission ends.
  if (myFailed) {
    return t(
      'Chuỗi test liên tục đã đứt (bỏ lỡ 1 ngày) — bạn không hoàn thành được nhiệm vụ này.',
      'Your streak is broken (a day was missed) — you cannot complete this mission.',
    )
  }
  // One that ended before its time never has a result.
  if (kind === 'ab' && myChoice !== undefined && abWinner === undefined && !isMissionEnded(mission)) {
    return t('Đã bình chọn — kết quả và điểm có khi nhiệm vụ kết thúc.', 'Vote sent — the result and points come when the mission ends.')
  }
  // Asked before `isDone`, so that a submission still to be judged isn't reported as accepted.
  if (myPending >= 1) {
    return kind === 'streak'
      ? t('Đã nộp đủ ngày — đang chờ chủ app đánh giá hoàn thành.', 'All days submitted — waiting for the owner to confirm completion.')
      : t('Đang chờ chủ app xác nhận.', 'Waiting for the owner to confirm.')
  }
  // Whoever was accepted has finished, whatever the kind: others may still be at work.
  if (isDone && (!isMissionEnded(mission) || (kind === 'daily' && (openDays !== undefined || days <= 1)))) {
    // Also reached in a paused mission, since that hasn't ended. Once ended, only a daily mission
    // with a single submission keeps this text; the other kinds go on to the last line.
    return t('Bài của bạn đã được chấp nhận — bạn đã xong nhiệm vụ này.', 'Your submission was accepted — you have finished this mission.')
  }
  // A paused one says above why nobody can go on.
  if (status === 'paused') return ''
  // With 1 of 3 reports done and none pending, an active mission sends the member back tomorrow.
  return isMissionActive(mission)
    ? t('Hôm nay bạn đã nộp rồi — quay lại ngày mai.', 'Already submitted today — come back tomorrow.')
    : t('Nhiệm vụ đã kết thúc.', 'The mission is over.')
}
