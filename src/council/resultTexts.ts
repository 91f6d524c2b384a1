/*
 * Words the outcome of a case in Vietnamese and English: the votes, what follows for the parties,
 * and the points won or lost. Every row of the table is built first, then the first one whose
 * condition holds is used, so the order of the rows is part of the logic. A later row leaves out
 * what earlier rows have settled: the third production row takes every production case that is
 * neither void nor "duplicate", so no such case reaches the trap or tie rows. The last row holds
 * for all that is left.
 */
import type { Translate } from '../ui/strings.ts'
import { type CouncilCase, isOwnerRejection, isTieCase, missionRewardText } from './councilCase.ts'

/** What a verdict meant, for the parties and for those who voted. */
export function resultText(t: Translate, each: CouncilCase): string {
  // A missing count is shown as 0. `dup` and `ok` change their meaning with the kind of case:
  // "disagree" and "agree" for a production screenshot, owner and tester for a mission or a
  // rejection, duplicate or not for the rest. In the mission rows the winner's count comes first,
  // so 5 `dup` against 2 `ok` reads "(5 / 2)" when the owner wins, and 2 against 5 also reads "(5
  // / 2)" when the tester does.
  const { verdict, votesDup: dup = 0, votesOk: ok = 0, winBonus: win, wrongPenalty: wrong, tiePenalty: tie } = each
  // `isTie` is asked only after `isTrap`, so a trap case is scored by its true answer even if its
  // votes are even. Among ties the mission row comes first, then the one for rejections, then the
  // general one; a general row moved up would hide the special ones below it.
  const [isProduction, isMission, isRejection, isTie] = [each.kind === 'production', each.kind === 'mission', isOwnerRejection(each), isTieCase(each)]
  // The first that holds.
  const texts: readonly (readonly [holds: boolean, vi: string, en: string])[] = [
    [
      isProduction && verdict === 'void',
      `Chủ app đã thay ảnh khác → case này hủy, không ai bị tính điểm.`,
      `The owner replaced the screenshot → this case was voided, no points either way.`,
    ],
    [
      isProduction && verdict === 'duplicate',
      `Ảnh không hợp lệ (${ok} đồng ý / ${dup} không). Ai không đồng ý (thắng) +${win}; ai đồng ý (thua) −${wrong} điểm.`,
      `The screenshot was ruled invalid (${ok} agree / ${dup} disagree). Disagree voters (winning) get +${win}; agree voters (losing) lose ${wrong} points.`,
    ],
    [
      isProduction,
      `Ảnh được xác nhận đủ điều kiện production (${ok} đồng ý / ${dup} không). Ai đồng ý (thắng) +${win}; ai không đồng ý (thua) −${wrong} điểm.`,
      `The screenshot was confirmed as production-ready (${ok} agree / ${dup} disagree). Agree voters (winning) get +${win}; disagree voters (losing) lose ${wrong} points.`,
    ],
    [
      each.isTrap,
      `${dup} trùng / ${ok} không trùng. Case AI gài bẫy chấm theo đáp án thật, không theo đa số: bỏ phiếu đúng (thắng) +${win} điểm; bỏ phiếu sai (thua) −${wrong} điểm.`,
      `${dup} duplicate / ${ok} not duplicate. AI trap cases are scored by the true answer, not by majority: correct voters (win) get +${win} points; wrong voters (lose) get −${wrong} points.`,
    ],
    [
      isTie && isMission,
      `Không đủ phiếu / hòa (${dup} chủ app / ${ok} tester) → giữ nguyên quyết định của chủ app. Người phán xử tất cả bị trừ ${tie} điểm.`,
      `Tie or not enough votes (${dup} owner / ${ok} tester) → the owner decision stands. Every judge loses ${tie} points.`,
    ],
    [
      isTie && isRejection,
      `${dup} chủ app đúng / ${ok} tester đúng — hòa hoặc không đủ phiếu → không tính lần nào. Người phán xử tất cả bị trừ ${tie} điểm.`,
      `${dup} owner right / ${ok} tester right — tie or not enough votes → nothing counts against the tester. Every judge loses ${tie} points.`,
    ],
    [
      isTie,
      `${dup} trùng / ${ok} không trùng — hòa hoặc không đủ phiếu → giữ nguyên báo cáo. Người phán xử tất cả bị trừ ${tie} điểm.`,
      `${dup} duplicate / ${ok} not duplicate — tie or not enough votes → report upheld. Every judge loses ${tie} points.`,
    ],
    [
      verdict === 'void',
      `Chủ app đã từ chối báo cáo trước khi hội đồng kết luận → không ai bị trừ điểm.`,
      `The owner rejected the report before the council decided → nobody loses points.`,
    ],
    [
      isMission && verdict === 'duplicate',
      `Hội đồng nghiêng về chủ app (${dup} / ${ok}). Bài nộp vẫn là không thành công. Ai bỏ phiếu bênh chủ app (thắng) được +${win}; ai bỏ phiếu bênh tester (thua) bị trừ ${wrong} điểm.`,
      `The council sided with the owner (${dup} / ${ok}). The submission stays rejected. Voters for the owner (winning) get +${win}; voters for the tester (losing) lose ${wrong} points.`,
    ],
    [
      isMission,
      `Hội đồng xử tester thắng (${ok} / ${dup}). Tester được trả ${missionRewardText(each, 'điểm')}. Ai bỏ phiếu bênh tester (thắng) được +${win}; ai bỏ phiếu bênh chủ app (thua) bị trừ ${wrong} điểm.`,
      `The council sided with the tester (${ok} / ${dup}). The tester ${each.missionRewardVnd === undefined ? 'got' : 'is paid'} ${missionRewardText(each, 'points')}. Voters for the tester (winning) get +${win}; voters for the owner (losing) lose ${wrong} points.`,
    ],
    [
      isRejection && verdict === 'duplicate',
      `${dup} chủ app đúng / ${ok} tester đúng → tính 1 lần cho tester theo luật khóa tài khoản. Bỏ phiếu "Chủ app đúng" (thắng) được +${win}; bỏ phiếu "Tester đúng" (thua) bị trừ ${wrong} điểm.`,
      `${dup} owner right / ${ok} tester right → counts once against the tester under the account-lock rule. "Owner right" (winning) voters get +${win}; "Tester right" (losing) voters lose ${wrong} points.`,
    ],
    [
      isRejection,
      `${dup} chủ app đúng / ${ok} tester đúng → không tính lần nào; báo cáo vẫn theo quyết định của chủ app. Bỏ phiếu "Tester đúng" (thắng) được +${win}; bỏ phiếu "Chủ app đúng" (thua) bị trừ ${wrong} điểm.`,
      `${dup} owner right / ${ok} tester right → nothing counts against the tester; the report still follows the owner’s decision. "Tester right" (winning) voters get +${win}; "Owner right" (losing) voters lose ${wrong} points.`,
    ],
    [
      verdict === 'duplicate',
      `${dup} trùng / ${ok} không trùng → nếu còn trong ngày báo cáo thì báo cáo bị trả lại, tester phải test lại; kết luận từ hôm sau thì báo cáo chỉ theo quyết định của chủ app. Bỏ phiếu "Trùng" (thắng) được +${win}; bỏ phiếu "Không trùng" (thua) bị trừ ${wrong} điểm.`,
      `${dup} duplicate / ${ok} not duplicate → if still on the report’s day, the report is sent back and the tester must test again; from the next day on, the report follows only the app owner’s decision. "Duplicate" (winning) voters get +${win}; "Not duplicate" (losing) voters lose ${wrong} points.`,
    ],
    [
      true,
      `${dup} trùng / ${ok} không trùng → giữ nguyên báo cáo. Bỏ phiếu "Không trùng" (thắng) được +${win}; bỏ phiếu "Trùng" (thua) bị trừ ${wrong} điểm.`,
      `${dup} duplicate / ${ok} not duplicate → report upheld. "Not duplicate" (winning) voters get +${win}; "Duplicate" (losing) voters lose ${wrong} points.`,
    ],
  ]
  // For a mission with verdict "ok" that is no trap and no tie, the production, trap, tie, void
  // and "owner won" rows all fail, and the row for the tester's win is taken without looking at
  // the verdict again. The empty defaults are there for the type checker: the last row holds for
  // every case, so `find` has a result.
  const [, vi = '', en = ''] = texts.find(([holds]) => holds) ?? []
  // Only production cases name the admin as the one who decided. A void one is left out, because
  // its text already gives the owner's new screenshot as the reason for the end.
  const isAdmins = isProduction && verdict !== 'void' && each.closedBy === 'admin'
  // The addition starts with a blank because it follows the full stop of the text before it. Both
  // parts go through `t`, so they come out in the same language.
  return t(vi, en) + (isAdmins ? t(' Admin quyết định.', ' Decided by the admin.') : '')
}
