/*
 * Turns an error of the backend into one sentence in the user's language. backendErrorText walks
 * an ordered table of rules; each compares one field of the error with its codes and, on a match,
 * lets its writer make the text. A writer comes either from a fixed Vietnamese and English pair or
 * from a function that reads numbers out of the error. A writer that can't find its numbers
 * returns undefined and the walk goes on, down to the error's own message as the last resort. The
 * sentence about full slots can also be had directly, by callers that already hold a quota.
 */
import type { BackendError } from '../core/backendErrors.ts'
import {
  parseGemBalanceCompact, parseMultiAppMinimum, parsePerkSlotQuotaCompact, parseQuotaRequirement, reportsToNextSlot,
} from '../core/balances.ts'
import type { PerkSlotQuota } from '../core/balances.ts'
import type { PerkUse } from '../core/kinds.ts'
import { textIn } from './strings.ts'
import type { AppStrings } from './strings.ts'
import { plural } from './strings/english.ts'

/** Writes the text itself, or nothing when the error lacks what the text needs. */
type Writer = (error: BackendError, strings: AppStrings) => string | undefined
/**
 * A single string must equal the whole field and a list must contain it as an entry; a pattern may
 * match anywhere in it unless it is anchored.
 */
type Codes = string | readonly string[] | RegExp
/**
 * Only the named field is compared, so a code that arrives as a hint is never found by a rule for
 * messages. The writer still gets the whole error and may read its other fields.
 */
type Rule = { field: 'message' | 'hint' | 'code'; codes: Codes; write: Writer }

/**
 * Fixes the field first and returns a maker of rules, which keeps the table below down to codes
 * and texts. After the codes come either both texts or one writer, never a mix.
 */
const comparing = (field: Rule['field']) =>
  (codes: Codes, ...text: readonly [vi: string, en: string] | readonly [Writer]): Rule => {
    const [vi, en] = text
    // A writer made from a pair ignores the error and picks the language when it is called, not
    // when the table is built. The fallback to vi never applies to a pair: en is absent only
    // beside a writer, which the first branch has already taken.
    return { field, codes, write: typeof vi === 'function' ? vi : (_, strings) => textIn(strings, vi, en ?? vi) }
  }

function holds(codes: Codes, value: string): boolean {
  // The patterns of the table carry no g or y flag. With one, test() would remember its position
  // between calls, and the same error could match once and fail the next time.
  if (codes instanceof RegExp) return codes.test(value)
  // The type is checked first because strings have an includes of their own, which accepts any
  // part of a code and even an empty value. A lone code would then match far too much.
  return typeof codes === 'string' ? codes === value : codes.includes(value)
}

/** The sentence for a refusal of the database; the first rule that has one wins. */
export function backendErrorText(strings: AppStrings, error: BackendError): string {
  for (const rule of rules) {
    // The writer runs only after its code has matched. Its undefined is treated like a code that
    // didn't match, so a later and more general rule can still answer.
    const text = holds(rule.codes, error[rule.field]) ? rule.write(error, strings) : undefined
    if (text !== undefined) return text
  }
  // No rule had a text: the message is shown as the backend wrote it, untranslated.
  return error.message
}

const notEnoughPoints: Writer = ({ details }, strings) => {
  // Details are added as they come, in whatever language they have, and only when they are a text
  // with something in it. The full stop belongs to them: without details the sentence ends at "Not
  // enough points".
  const reason = typeof details === 'string' && details !== '' ? `. ${details}` : ''
  return textIn(strings, 'Không đủ điểm', 'Not enough points') + reason
}

/** `use` says what the slot was wanted for. */
export function slotFullMessage(strings: AppStrings, quota: PerkSlotQuota, use?: PerkUse): string {
  const missing = reportsToNextSlot(quota)
  // Without a use both openings are empty and the sentence goes straight on after "No free slot:
  // ". For an app with 2 reports missing it reads "No free slot: you can’t post another app — send
  // 2 more test reports to unlock 1 more slot."
  const [vi, en] = use ? slotUses[use] : ['', '']
  return textIn(
    strings,
    `Hết chỗ: ${vi}cần gởi báo cáo test thêm ${missing} cái nữa để mở thêm 1 chỗ.`,
    `No free slot: ${en}send ${missing} more test ${plural(missing, 'report', 'reports')} to unlock 1 more slot.`,
  )
}

/**
 * Openings that are put in the middle of the sentence above, so each brings its own comma or dash
 * and the space after it. The Record type demands an entry for every PerkUse. As a constant below
 * its reader, it is there only once the module has loaded.
 */
const slotUses: Record<PerkUse, readonly [vi: string, en: string]> = {
  mission: ['bạn hết chỗ tạo nhiệm vụ, ', 'you can’t create another mission — '],
  app: ['bạn hết chỗ đăng app, ', 'you can’t post another app — '],
  bonus: ['bạn hết chỗ bật thưởng thêm, ', 'you can’t turn on another bonus — '],
}

/**
 * The error is not asked what the slot was wanted for, so the sentence comes without an opening.
 */
const slotsFull: Writer = ({ details }, strings) => {
  const quota = parsePerkSlotQuotaCompact(details)
  // Without a readable quota the result is undefined, which sends backendErrorText on to the next
  // rule.
  return quota && slotFullMessage(strings, quota)
}

/**
 * The parser gets the whole error here, not just its details.
 */
const quotaRequired: Writer = (error, strings) => {
  const quota = parseQuotaRequirement(error)
  // Clamped at zero, so that more done than required never shows a negative number: 3 required and
  // 1 done leaves 2, 3 required and 5 done leaves 0. A quota that names no action is worded as
  // 'other'.
  return quota && strings.quotaNotMet(Math.max(0, quota.required - quota.done), quota.action ?? 'other')
}

const noGem: Writer = ({ details }, strings) => {
  const gems = parseGemBalanceCompact(details)
  // What is tested is the parsed object, not the number in it, so a count of 0 would still give a
  // sentence.
  return gems && textIn(
    strings,
    `Hết ngọc: cần gởi báo cáo test thêm ${gems.missing} cái nữa để có 1 ngọc.`,
    `No gem left: send ${gems.missing} more test reports to get 1 gem.`,
  )
}

/**
 * Takes its number from the message, while the rule that leads here compares the hint. It has a
 * sentence even without a number, so the search ends here.
 */
const fewReports: Writer = ({ message }, strings) => {
  // The first run of digits counts and later ones are ignored. A message without digits gives 0,
  // and a minus sign isn't part of the match, so the result is never negative.
  const missing = Number(/[0-9]+/.exec(message)?.[0] ?? 0)
  // The space belongs to the number and goes with it: 5 gives "Do 5 more test", 0 gives "Do more
  // test".
  const count = missing < 1 ? '' : `${missing} `
  return textIn(
    strings,
    `Làm thêm ${count}báo cáo test để mở nhiệm vụ đặc biệt.`,
    `Do ${count}more test ${plural(missing, 'report', 'reports')} to unlock special missions.`,
  )
}

const multiAppMinimum: Writer = ({ details }, strings) => {
  const minimum = parseMultiAppMinimum(details)
  if (!minimum) return undefined
  const { accounts, count, minPoints, balance } = minimum
  // With one account the minimum is worded as the user's own. With more it is worded as a total: 2
  // accounts, 3 apps, a minimum of 100 and a balance of 40 read "This phone has 2 accounts: having
  // 3 apps open for testers requires at least 100 pts across them (they have 40)."
  if (accounts <= 1) {
    return textIn(
      strings,
      `Mở ${count} app nhận tester cần có ít nhất ${minPoints} điểm (bạn đang có ${balance}).`,
      `Having ${count} apps open for testers requires at least ${minPoints} pts (you have ${balance}).`,
    )
  }
  return textIn(
    strings,
    `Máy này có ${accounts} tài khoản: mở ${count} app nhận tester cần các tài khoản có tổng ít nhất ${minPoints} điểm ` +
      `(đang có ${balance}).`,
    `This phone has ${accounts} accounts: having ${count} apps open for testers requires at least ${minPoints} pts ` +
      `across them (they have ${balance}).`,
  )
}

/**
 * These makers and the writers above are used while the table is being built, so they have to be
 * defined before it.
 */
const message = comparing('message')
const hint = comparing('hint')
const code = comparing('code')

/**
 * Order matters, as the first rule with a text wins. The exact 'bonus_insufficient_points' stands
 * before the pattern that would match it too and give the general sentence. The database's own
 * codes, such as 42501, come near the end because they fit many errors: one that also has a known
 * message or hint gets the more precise text. A new code goes under the field in which the backend
 * sends it, ahead of any broader rule that also fits.
 */
const rules: readonly Rule[] = [
  message('bonus_insufficient_points',
    'Chưa đủ điểm: cần tối thiểu gấp 20 lần tổng thưởng mỗi ngày',
    'Not enough points: you need at least 20× the daily bonus total'),
  message(/insufficient_points/, notEnoughPoints),
  message('forbidden', 'Bạn không có quyền làm việc này', 'You are not allowed to do this'),
  message('group_shot_required',
    'Cần tải ảnh xác nhận Google Group trước khi mở nhận tester.',
    'Upload the Google Group screenshot before accepting testers.'),
  message('report_required_to_reopen',
    'Nộp ít nhất 1 báo cáo cho app khác rồi mới mở lại được.',
    'Submit at least 1 report for another app before reopening.'),
  message('app_paused_inactive',
    'App đang tạm dừng vì bạn không hoạt động — mở lại app trước.',
    'This app is paused because you were inactive — reopen it first.'),
  message('production_unmark_not_owner',
    'App được bot (trang Play công khai) hoặc admin đánh dấu production — không tự bỏ được. Nếu sai, hãy báo admin.',
    "This app was marked as production by the bot (public Play page) or an admin — you can't undo it yourself. If it's wrong, contact an admin."),
  message('mission_paused',
    'Nhiệm vụ đang tạm dừng vì chủ app không hoạt động — cọc và tiến độ của bạn được giữ nguyên.',
    'The mission is paused because the owner is inactive — your deposit and progress are kept.'),
  message('bonus_stop_first',
    'Thưởng thêm đang bật — hãy dừng trước khi sửa chỉ số',
    'The bonus is on — stop it before changing the numbers'),
  message('bonus_app_not_active',
    'App phải đang nhận tester mới bật được thưởng thêm',
    'The app must be accepting testers to turn on a bonus'),
  message('bonus_app_in_group',
    'App đang test trong nhóm — không bật được thưởng thêm',
    'The app is testing in a group — bonus is not available'),
  message('bonus_invalid',
    'Điểm thưởng và số người phải từ 1 đến 100',
    'Bonus points and tester count must be between 1 and 100'),

  hint('perk_slots_full', slotsFull),
  hint('strike_locked',
    'Tài khoản đang bị khóa vì đủ cảnh báo — chỉ test được app trong nhóm của bạn',
    'Your account is locked for too many strikes — you can only test apps in your group'),
  hint('quota_required', quotaRequired),
  hint('no_gem', noGem),

  hint('vnd_disabled', 'Nhiệm vụ trả tiền đang tạm tắt', 'Paid missions are temporarily off'),
  hint('vnd_blocked',
    'Bạn đang bị chặn tạo nhiệm vụ trả tiền — liên hệ admin',
    'You are blocked from creating paid missions — contact the admin'),
  hint('vnd_terms_required',
    'Cần đồng ý điều khoản: quyết định của admin là quyết định cuối cùng',
    "Please accept the terms: the admin's decision is final"),
  hint('vnd_kind',
    'Nhiệm vụ trả tiền chỉ có loại Test kỹ hoặc Test liên tục',
    'Paid missions can only be Deep test or Streak'),
  hint('vnd_reward_range',
    'Tiền thưởng phải là bội số 1.000 đ, trong mức cho phép',
    'The reward must be a multiple of 1,000 đ within the allowed range'),
  hint('vnd_risk_confirm',
    'Chủ app chưa chốt — xác nhận chấp nhận rủi ro để tham gia',
    'The owner has no escrow — confirm you accept the risk to join'),
  hint('vnd_no_app',
    'Cần app đang test hoặc app đã production đủ ngày',
    'You need an app in testing or production for long enough'),
  hint('vnd_quota_yesterday',
    'Hôm qua bạn bị trừ điểm vì thiếu quota — hôm nay chưa tham gia được',
    'You were penalised for missing quota yesterday — you cannot join today'),
  hint('vnd_no_gold', 'Cần 1 thỏi vàng để cọc', 'You need 1 gold bar to stake'),

  hint('group_no_gold', 'Chưa đủ thỏi vàng để vào hàng đợi nhóm.', 'Not enough gold bars to enter the group queue.'),
  hint('group_app_not_ok',
    'App phải đang nhận tester, hoặc do bạn tự dừng (không phải bị dừng vì phạt)',
    'The app must be running, or paused by you (not as a penalty)'),
  hint('group_already_in',
    'Bạn đang ở trong một nhóm — rời nhóm đó trước nha',
    'You are already in a group — leave it first'),
  hint('group_started',
    'Nhóm đã bắt đầu — không đổi được nữa',
    'The group has started — this can no longer be changed'),
  hint('group_not_in', 'Bạn không ở trong nhóm nào', 'You are not in a group'),
  hint('group_kind_off', 'Loại nhóm này đang tạm tắt', 'This group type is turned off for now'),
  hint('group_no_gems', 'Chưa đủ ngọc để tạo nhóm', 'Not enough gems to create a group'),
  hint('group_no_points', 'Chưa đủ điểm để tạo nhóm cỡ này', 'Not enough points for a group this size'),
  hint(['group_bad_size', 'group_bad_min', 'group_bad_title'], 'Thông tin nhóm chưa hợp lệ', 'Invalid group details'),
  hint('group_bad_password_len', 'Mật mã dài 4–32 ký tự', 'Password must be 4–32 characters'),
  hint('group_full', 'Đủ người', 'Full'),
  hint('group_below_min', 'Bạn chưa đủ mức tối thiểu của nhóm', 'You do not meet the group minimums'),
  hint('group_kicked', 'Bạn đã bị mời ra khỏi nhóm này', 'You were removed from this group'),
  hint('group_not_leader', 'Chỉ trưởng nhóm làm được', 'Only the leader can do this'),
  hint('group_kick_reason', 'Hãy ghi lý do kick', 'Please give a reason'),
  hint(['group_kick_self', 'group_not_member', 'group_ended', 'group_not_found'],
    'Không làm được — tải lại rồi thử lại nha',
    'Could not do that — reload and try again'),
  hint('group_need_two', 'Cần ít nhất 2 người để bắt đầu', 'At least 2 members are needed to start'),
  hint('group_custom_vote',
    'Nhóm tự lập do trưởng nhóm bấm "Bắt đầu luôn"',
    'Self-run groups are started by the leader'),
  hint('quota_restore_no_gold', 'Bạn hết thỏi vàng rồi', "You're out of gold bars"),
  hint('quota_restore_nothing', 'Không còn điểm phạt nào để lấy lại', 'No penalty points left to win back'),

  hint('vnd_no_gem', 'Chưa đủ ngọc để cọc nhiệm vụ này', 'Not enough gems to stake for this mission'),
  hint('vnd_gem_deposit_range', 'Số ngọc tester cọc phải từ 1 đến 10', 'The tester gem stake must be 1 to 10'),
  hint(['vnd_req_points', 'vnd_req_hearts', 'vnd_req_gold', 'vnd_req_streak'],
    'Chưa đủ điều kiện chủ app đặt cho nhiệm vụ này',
    "You don't meet the owner's requirements for this mission yet"),
  hint('vnd_req_range',
    'Điều kiện tester không hợp lệ (thỏi vàng chỉ 0–2)',
    'Invalid tester requirements (gold bars must be 0–2)'),
  hint('vnd_ab_people',
    'Test A/B: số người phải là số lẻ từ 5 (5, 7, 9…)',
    'A/B test: the number of people must be odd, from 5 (5, 7, 9…)'),
  hint('vnd_ab_reward',
    'Test A/B: tiền bên thua / hòa là bội số 1.000 đ, từ 0 đến tiền thắng',
    'A/B test: lose / draw amounts are multiples of 1,000 VND, from 0 to the win amount'),
  hint('vnd_ab_images', 'Chọn đủ ảnh phương án A và B', 'Pick an image for both option A and option B'),
  hint('vnd_update_app',
    'Cập nhật app bản mới để tham gia nhiệm vụ trả tiền',
    'Update the app to join paid missions'),
  hint('vnd_delete_blocked',
    'Liên hệ admin để nhận lại tiền trước khi xóa tài khoản',
    'Contact the admin to settle your money before deleting the account'),
  hint('vnd_no_balance', 'Bạn chưa có số dư tiền chốt', 'You have no escrow balance'),
  hint('vnd_balance_short',
    'Số dư vừa thay đổi — tải lại rồi thử lại nha',
    'Your balance just changed — reload and try again'),
  hint('vnd_escrow_full', 'Nhiệm vụ đã đủ tiền chốt', 'This mission is already fully escrowed'),
  hint(['vnd_balance_target', 'vnd_balance_amount'],
    'Không dùng số dư cho nhiệm vụ này được',
    "Your balance can't be used for this mission"),
  hint('vnd_no_refund_wait', 'Không có tiền nào đang chờ hoàn', 'Nothing is waiting for a refund'),

  hint('few_reports', fewReports),
  hint('favorites_full',
    'Đã đủ 200 app yêu thích — bỏ bớt rồi thêm lại nha',
    'You already have 200 favorites — remove some first'),
  hint('favorites_own_app',
    'Không thêm app của chính bạn vào yêu thích được',
    "You can't add your own app to favorites"),
  message('multi_app_fee_confirm',
    'Cần xác nhận phí chạy test nhiều app — hãy thử lại.',
    'Please confirm the multi-app testing fee — try again.'),
  hint('multi_app_min_points', multiAppMinimum),
  message('bug_report_empty',
    'Hãy viết mô tả, thêm ảnh hoặc ghi âm trước khi gửi.',
    'Write a description, add an image or a voice note before sending.'),
  message('bug_report_limit',
    'Bạn đã gửi nhiều báo lỗi trong 24 giờ qua — thử lại sau nha.',
    "You've sent many bug reports in the last 24 hours — please try again later."),
  message('bug_reply_empty', 'Hãy nhập nội dung hoặc đính kèm ảnh.', 'Type a message or attach an image.'),
  message('bug_reply_limit',
    'Bạn đã gửi nhiều tin trong 24 giờ qua — thử lại sau nha.',
    "You've sent many messages in the last 24 hours — please try again later."),
  code(['PGRST301', '42501'], 'Không có quyền', 'No permission'),
  // Somebody else was quicker: what the call refers to is gone, or what it adds is there.
  code('23503', 'Mục này vừa bị xóa.', 'This was deleted a moment ago.'),
  code('23505', 'Mục này vừa được thêm rồi.', 'This was added a moment ago.'),
  // An identifier that can't be one, as in a link that was cut off or typed.
  message(/^invalid input syntax for type uuid/, 'Không tìm thấy. Link có thể bị sai.', 'Nothing found. The link may be wrong.'),
]
