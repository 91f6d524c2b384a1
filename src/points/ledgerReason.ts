import { type AppStrings, textIn } from '../ui/strings.ts'
import type { PointLedgerEntry } from './pointLedger.ts'

/** Why points came or went, in Vietnamese and English. */
const labels: Readonly<Record<string, readonly [string, string]>> = {
  onboarding_rules: ['Onboarding: đồng ý luật chơi', 'Onboarding: accepted the rules'],
  onboarding_group: ['Onboarding: join Google Group', 'Onboarding: joined the Google Group'],
  onboarding_app: ['Onboarding: đăng app + thêm group', 'Onboarding: added app + group'],
  onboarding_report: ['Onboarding: báo cáo đầu tiên', 'Onboarding: first report'],
  onboarding_faq: ['Onboarding: hiểu cách để app được test', 'Onboarding: learned how to get your app tested'],
  test_report: ['Báo cáo test', 'Test report'],
  quota_penalty: ['Phạt thiếu quota', 'Missed-quota penalty'],
  name_change: ['Đổi tên hiển thị', 'Display name change'],
  gift_sent: ['Tặng điểm góp ý', 'Feedback points given'],
  gift_received: ['Nhận điểm góp ý', 'Feedback points received'],
  council_wrong_vote: ['Hội đồng: bỏ phiếu sai', 'Council: wrong vote'],
  council_vote_reward: ['Hội đồng: thưởng tham gia phán xét', 'Council: judging participation reward'],
  council_win_bonus: ['Hội đồng: thưởng phán xét đúng', 'Council: correct judgment bonus'],
  council_tie_penalty: ['Hội đồng: phạt hòa / không đủ phiếu', 'Council: tie / not enough votes penalty'],
  council_dispute_lost: ['Hội đồng: thua kiện nhiệm vụ', 'Council: lost a mission dispute'],
  review_reward: ['Thưởng đánh giá app', 'App review reward'],
  completion_proof: ['Thưởng hoàn thành 14 ngày', '14-day completion reward'],
  release_confirm: ['Thưởng cập nhật phiên bản', 'Version update reward'],
  review_bonus: ['Thưởng duyệt báo cáo trong ngày', 'Same-day review bonus'],
  mission_escrow: ['Khóa điểm nhiệm vụ', 'Mission points escrow'],
  mission_fee: ['Phí nhiệm vụ', 'Mission fee'],
  mission_reward: ['Thưởng nhiệm vụ', 'Mission reward'],
  mission_refund: ['Hoàn điểm nhiệm vụ', 'Mission points refund'],
  mission_ab_penalty: ['Test A/B: bị trừ theo kết quả', 'A/B test: deducted by result'],
  bug_report: ['Gửi báo lỗi / ý tưởng', 'Bug report / idea sent'],
  bug_report_bonus: ['Báo lỗi / ý tưởng: admin thưởng', 'Bug report / idea: admin bonus'],
  app_bonus_fee: ['Phí thưởng thêm', 'Bonus reward fee'],
  app_bonus_paid: ['Trả thưởng thêm cho người test', 'Bonus paid to a tester'],
  app_bonus_reward: ['Thưởng thêm từ chủ app', 'Bonus from an app owner'],
  production_fee: ['Phí test app production', 'Production app testing fee'],
  multi_app_fee: ['Phí chạy test nhiều app', 'Multi-app testing fee'],
  gift_song: ['Nghe lại bài hát quà tặng', 'Gift song replay'],
  bail_contribution: ['Bảo lãnh cho người khác', 'Vouched for someone'],
  bail_refund: ['Hoàn điểm bảo lãnh', 'Vouch refunded'],
  supreme_stake: ['Hội đồng tối cao: cọc khiếu nại', 'Supreme Council: appeal stake'],
  supreme_refund: ['Hội đồng tối cao: hoàn cọc khiếu nại', 'Supreme Council: appeal stake returned'],
  group_fee: ['Phí tạo nhóm', 'Group creation fee'],
  group_refund: ['Hoàn phí tạo nhóm', 'Group fee refunded'],
  admin_adjust: ['Admin điều chỉnh', 'Admin adjustment'],
  gift_chest: ['Mở rương quà admin tặng', 'Admin gift chest'],
  quota_restore: ['Đổi thỏi vàng lấy lại điểm phạt quota', 'Gold bar: missed-quota points won back'],
}

/** A reason that this version doesn't know yet shows as its code. */
export function ledgerReasonLabel({ reason, delta }: Pick<PointLedgerEntry, 'reason' | 'delta'>, strings: AppStrings): string {
  if (reason === 'bug_report_bonus' && delta < 0) {
    return textIn(strings, 'Báo lỗi / ý tưởng: admin trừ điểm', 'Bug report / idea: admin deduction')
  }
  const label = Object.hasOwn(labels, reason) ? labels[reason] : undefined
  return label ? textIn(strings, ...label) : reason
}

/** The backend writes notes in Vietnamese: one of these, an app's name, or both. */
const notePhrases = new Map([
  ['Góp ý chi tiết', 'Detailed feedback'],
  ['Báo không tải được', 'Reported as not downloadable'],
  ['Thu lại điểm', 'Points taken back'],
  ['Trả lại điểm', 'Points returned'],
])

export function ledgerNoteText(note: string, strings: AppStrings): string {
  const [phrase = '', ...rest] = note.split(' · ')
  return textIn(strings, note, [notePhrases.get(phrase) ?? phrase, ...rest].join(' · '))
}
