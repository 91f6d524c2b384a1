/*
 * Builds the Vietnamese sentences behind the same interface as the English ones, so a view can use
 * either without knowing which. Nouns keep one form for every count, and figures go in as they are
 * passed. The quota sentence looks its action up in a map and has a general phrase for the rest.
 */
import type { AppStrings } from '../strings.ts'

const other = 'làm việc này'
/**
 * The same keys as in the English map: one added to a single language would leave the other with
 * its general phrase.
 */
const actionPhrases = new Map([
  ['review', 'duyệt báo cáo'],
  ['reply', 'phản hồi báo cáo'],
  ['new_app', 'đăng thêm app'],
  ['mission', 'tạo nhiệm vụ đặc biệt'],
  ['bonus', 'bật thưởng thêm'],
  ['council', 'bỏ phiếu Hội đồng'],
  ['open_app', 'mở app nhận tester'],
  ['gift', 'tặng điểm'],
  ['view_reports', 'xem báo cáo về app của bạn'],
  ['view_testers', 'xem danh sách người cài app'],
])

export const VietnameseStrings: AppStrings = {
  localeName: 'vi',
  appTitle: 'Quorvel 12',
  notificationChannelName: 'Thông báo Quorvel 12',
  notificationChannelDescription: 'Nhắc quota, duyệt báo cáo, điểm thưởng/phạt',

  reportsSummary: (days, testers) => `${days} ngày có báo cáo · ${testers} tester`,

  // The phrase stands in the middle, between "rồi mới" and "được", so it has to read on into the
  // closing word. An action such as '?' puts `other` there.
  quotaNotMet: (count, action) =>
    `Chưa đủ quota: test thêm ${count} app nữa hôm nay rồi mới ${actionPhrases.get(action) ?? other} được.`,

  // With 5, 1, 2, 10 and 9 the last paragraph says 1 report, 2 slots in use, 10 needed and 9
  // missing.
  slotHelp: (perSlot, reports, used, needForNext, missing) =>
    `Mỗi ${perSlot} báo cáo bạn đã test cho app người khác (cộng dồn mọi app) = 1 chỗ. Báo cáo bị từ chối, không hợp lệ hoặc tự test app mình không tính; báo cáo đang chờ duyệt có tính.\n\n` +
    'Mỗi việc sau dùng 1 chỗ:\n' +
    '• mỗi app bạn đã đăng (app đầu tiên miễn phí)\n' +
    '• mỗi nhiệm vụ đặc biệt đang chạy (chờ mở, đang mở, đang chạy hoặc tạm dừng)\n' +
    '• mỗi app đang bật thưởng thêm\n\n' +
    'Nhiệm vụ kết thúc / bị hủy, thưởng thêm dừng hoặc xóa app thì được trả lại chỗ.\n\n' +
    `Bạn đang có ${reports} báo cáo và dùng ${used} chỗ. Đủ ${needForNext} báo cáo thì mở thêm 1 chỗ (còn thiếu ${missing}).`,

  showChipLabel: (text) => `Hiện chip ${text}`,
  giftSongPlayLine: (points, play) => `−${points} điểm · nghe lần ${play}`,

  paidRewardNoStake: (amount) =>
    `Mỗi người nhận tối đa ${amount}. Bài được duyệt thì chủ app chuyển khoản thẳng cho bạn (cần nhập tài khoản nhận tiền).\n\n` +
    'Nhiệm vụ này không cọc thỏi vàng.',

  paidRewardGoldStake: (amount) =>
    `Mỗi người nhận tối đa ${amount}. Bài được duyệt thì chủ app chuyển khoản thẳng cho bạn (cần nhập tài khoản nhận tiền).\n\n` +
    'Cọc 1 thỏi vàng: hoàn ngay khi bài của bạn được chấp nhận đủ lượt; mất nếu bị kết luận không thành công hoặc đứt chuỗi.',
}
