/*
 * Words a council case in Vietnamese and English: what the person being judged reads, what a judge
 * is asked, and the title and body that go with casting a vote. `ownCaseText`, `questionText` and
 * `voteText` sort the case into a group with `groupOf` and take that group's pair of texts, while
 * `voteTitle` tests the case directly. Points and vote counts are read from the case and put into
 * the sentences; the functions only return strings and change nothing.
 */
import type { Translate } from '../ui/strings.ts'
import { type CouncilCase, isOwnerRejection, isTwoPartyCase, missionRewardText } from './councilCase.ts'

/**
 * The order matters: a pair is spread into `t`, which takes the Vietnamese text first and the
 * English second.
 */
type Pair = readonly [vi: string, en: string]

/**
 * The kind is tested first, so a production or mission case never becomes a "rejection", whatever
 * `isOwnerRejection` would say of it. A kind without a branch here falls into "other" and gets the
 * wording about repeated screenshots. The tables below are typed by this return value, so a new
 * group doesn't compile until its texts are written.
 */
const groupOf = (each: CouncilCase) =>
  (each.kind === 'production' || each.kind === 'mission' ? each.kind : isOwnerRejection(each) ? 'rejection' : 'other')

/** For the one whose work is judged. */
export function ownCaseText(t: Translate, each: CouncilCase): string {
  const { votesTotal: n, votesToClose: m, proofPoints, reportPoints } = each
  // The whole table is built on each call, before one entry is picked. `missionRewardText`
  // therefore runs for cases of every group, not just for missions, and has to cope with them.
  const texts: Record<ReturnType<typeof groupOf>, Pair> = {
    production: [
      `Hội đồng đang xét ảnh của bạn (${n}/${m} người). ${m}/${m} đồng ý → được duyệt ngay (+${proofPoints} điểm); đủ ${m} người bỏ phiếu mà có người không đồng ý → admin xem lại.`,
      `The council is reviewing your screenshot (${n}/${m} voters). ${m}/${m} agree → approved right away (+${proofPoints} points); ${m} people voting with any disagree → the admin reviews it.`,
    ],
    mission: [
      `Hội đồng đang xem xét (${n}/${m} người). Nếu hội đồng xử bạn thắng, bạn được trả ${missionRewardText(each, 'điểm')} thưởng.`,
      `The council is reviewing (${n}/${m} voters). If you win, you get the ${missionRewardText(each, 'point')} reward.`,
    ],
    rejection: [
      `Chủ app đã từ chối báo cáo này, hội đồng đang xét (${n}/${m} người). Hội đồng đồng ý với chủ app thì tính 1 lần vào luật khóa tài khoản. Bạn vẫn nộp lại báo cáo mới trong hôm nay được.`,
      `The owner rejected this report and the council is reviewing it (${n}/${m} voters). If the council agrees with the owner, it counts once toward the account-lock rule. You can still submit a new report today.`,
    ],
    other: [
      `Hội đồng đang xem xét (${n}/${m} người). Nếu kết luận "Trùng" ngay trong ngày báo cáo: báo cáo bị trả lại (trừ lại ${reportPoints} điểm) — bạn test lại và nộp báo cáo mới trong hôm nay. Kết luận từ hôm sau không đổi báo cáo (chỉ theo quyết định của chủ app). Hãy chụp màn hình khác nhau mỗi ngày.`,
      `The council is reviewing (${n}/${m} voters). If the verdict is "Duplicate" on the same day as the report: the report is sent back (${reportPoints} points reverted) — test again and submit a new report today. A verdict from the next day on does not change the report (only the app owner’s decision counts). Take different screenshots each day.`,
    ],
  }
  return t(...texts[groupOf(each)])
}

/** What a judge is asked. */
export function questionText(t: Translate, each: CouncilCase): string {
  // The texts put the sign in front themselves, so both penalties are expected as positive
  // amounts: a bonus of 2 and a penalty of 1 with 3 of 7 votes read "3/7 voters · win +2, lose −1
  // points". A negative penalty would show two signs.
  const { votesTotal: n, votesToClose: m, winBonus: win, wrongPenalty: wrong, tiePenalty: tie } = each
  // The production question names no tie penalty, unlike the other three. Each question is put so
  // that it can be answered with one of the two votes that `voteTitle` names.
  const texts: Record<ReturnType<typeof groupOf>, Pair> = {
    production: [
      `Ảnh này có đúng là màn Play Console xác nhận app đủ điều kiện production không? (${n}/${m} người · thắng +${win}, thua −${wrong} điểm)`,
      `Is this really the Play Console screen confirming the app is eligible for production? (${n}/${m} voters · win +${win}, lose −${wrong} points)`,
    ],
    mission: [
      `Chủ app nói tester chưa làm đúng, tester nói đã làm đúng — bạn tin ai? (${n}/${m} người · thắng +${win}, thua −${wrong}, hòa tất cả −${tie} điểm)`,
      `The owner says the tester did not do it, the tester says they did — who is right? (${n}/${m} voters · win +${win}, lose −${wrong}, tie −${tie} points for everyone)`,
    ],
    rejection: [
      `Chủ app từ chối có đúng không? Xem lý do và ảnh bên dưới. ${n}/${m} người. Thắng +${win}, thua −${wrong}, hòa tất cả −${tie} điểm.`,
      `Was the owner right to reject? See the reason and screenshots below. ${n}/${m} voters. Win +${win}, lose −${wrong}, tie −${tie} points for everyone.`,
    ],
    other: [
      `Ảnh bên trái có phải chụp lại cùng màn hình như ảnh trước, không có thao tác mới? ${n}/${m} người. Thắng +${win}, thua −${wrong}, hòa tất cả −${tie} điểm.`,
      `Does the left image show the same screen as before, with no new action? ${n}/${m} voters. Win +${win}, lose −${wrong}, tie −${tie} points for everyone.`,
    ],
  }
  return t(...texts[groupOf(each)])
}

/**
 * `duplicate` is the side taken, and its meaning depends on the case: true is "Disagree" for
 * production, "the owner is right" between two parties, and "Duplicate" otherwise. `voteText`
 * reads the flag the same way, so both must be given the same value for one vote.
 */
export function voteTitle(t: Translate, each: CouncilCase, duplicate: boolean): string {
  // Tested first, so a production case has its own titles before `isTwoPartyCase` is asked.
  if (each.kind === 'production') {
    return duplicate ? t('Bỏ phiếu: Không đồng ý', 'Vote: Disagree') : t('Bỏ phiếu: Đồng ý', 'Vote: Agree')
  }
  if (isTwoPartyCase(each)) {
    return duplicate
      ? t('Bỏ phiếu: chủ app đúng', 'Vote: the owner is right') : t('Bỏ phiếu: tester đúng', 'Vote: the tester is right')
  }
  return duplicate ? t('Bỏ phiếu "Trùng"?', 'Vote "Duplicate"?') : t('Bỏ phiếu "Không trùng"?', 'Vote "Not duplicate"?')
}

/** What a vote says, and what it may win or cost. */
export function voteText(t: Translate, each: CouncilCase, duplicate: boolean): string {
  const { winBonus: win, wrongPenalty: wrong, tiePenalty: tie } = each
  const group = groupOf(each)
  // Production returns early because its result may come from the admin and it has no tie. The
  // return also narrows `group` to the three keys that `openings` has; without it the lookup at
  // the end wouldn't compile.
  if (group === 'production') {
    return duplicate
      ? t(
        `Người khác vẫn bỏ phiếu tiếp; đủ 7 phiếu mà có phiếu không đồng ý → ảnh chuyển admin xem xét. Admin kết luận ảnh không hợp lệ → +${win} điểm; ảnh hợp lệ → −${wrong} điểm.`,
        `Others keep voting; once there are 7 votes and any of them disagrees, the screenshot goes to the admin. If the admin rules it invalid → +${win} points; valid → −${wrong} points.`,
      )
      : t(
        `Bạn xác nhận ảnh đúng là màn Google Play Console báo app đủ điều kiện phát hành production. Kết luận cuối (7/7 đồng ý hoặc admin) giống bạn → +${win} điểm; ngược lại → −${wrong} điểm.`,
        `You confirm this is the Google Play Console screen saying the app is eligible for production. If the final ruling (7/7 agree or the admin) matches your vote → +${win} points; otherwise → −${wrong} points.`,
      )
  }
  // The same for all remaining groups. With a bonus of 3 and penalties of 2 and 1 it reads: win
  // +3, lose 2, and everyone loses 1 on a tie or with too few votes.
  const stakes = t(
    `Nếu hội đồng kết luận đúng như bạn (thắng), bạn được +${win} điểm; nếu kết luận ngược lại (thua), bạn bị trừ ${wrong} điểm; nếu hòa / không đủ phiếu, tất cả bị trừ ${tie} điểm.`,
    `If the council rules the same way you voted (win), you get +${win} points; if it rules otherwise (lose), you lose ${wrong} points; on a tie / not enough votes, everyone loses ${tie} points.`,
  )
  // For the "other" group, "owner" stands for the vote "Duplicate" and "tester" for "Not
  // duplicate", although nobody there has to have rejected anything.
  return `${t(...openings[group][duplicate ? 'owner' : 'tester'])} ${stakes}`
}

/**
 * Holds no numbers, so it is built once and not per call. Being a constant below its user, it is
 * only there once the module has loaded, which is early enough for `voteText` as long as nobody
 * calls it during loading.
 */
const openings: Record<Exclude<ReturnType<typeof groupOf>, 'production'>, Record<'owner' | 'tester', Pair>> = {
  mission: {
    owner: [
      'Bạn cho rằng tester chưa làm đúng yêu cầu của nhiệm vụ.',
      'You think the tester did not meet the mission requirement.',
    ],
    tester: [
      'Bạn cho rằng tester đã làm đúng và xứng đáng nhận thưởng.',
      'You think the tester did the work and deserves the reward.',
    ],
  },
  rejection: {
    owner: [
      'Bạn cho rằng chủ app từ chối đúng: ảnh trùng ảnh cũ, không phải của app này, hoặc không phải thao tác thật trong app.',
      'You believe the owner was right: the screenshots are duplicates, not from this app, or not real usage of the app.',
    ],
    tester: [
      'Bạn cho rằng ảnh là thao tác thật trong app này và chủ app từ chối sai.',
      'You believe the screenshots show real usage of this app and the owner was wrong to reject.',
    ],
  },
  other: {
    owner: [
      'Bạn cho rằng ảnh này chụp lại cùng một màn hình như ảnh trước, không thấy thao tác mới trong app.',
      'You believe this screenshot shows the same screen as the previous one, with no new action in the app.',
    ],
    tester: [
      'Bạn cho rằng ảnh này là màn hình khác hoặc có thao tác mới trong app so với ảnh trước.',
      'You believe this screenshot shows a different screen or a new action in the app compared with the previous one.',
    ],
  },
}
