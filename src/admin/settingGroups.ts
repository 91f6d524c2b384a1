/** A rule of the community that administrators may change. */
export type SettingKey = { key: string; label: string } & (
  | { kind: 'flag' }
  /** The server holds the bounds; the application only names them. */
  | { kind: 'number'; minimum: number; maximum: number }
  | { kind: 'text'; hint: string }
)

/**
 * This and the two helpers below build the three variants of a setting, so that the long list
 * stays one line per entry. The declared return type keeps kind as one of its exact words, which
 * lets a reader of the list switch on it and then reach only the fields of that variant. The key
 * is a plain string: the compiler notices neither a misspelt key nor one that occurs twice. The
 * label always comes last, also where other arguments stand between.
 */
const flag = (key: string, label: string): SettingKey => ({ key, kind: 'flag', label })
/**
 * The bounds are the second and third argument and both plain numbers, so swapping them compiles.
 * Nothing here compares a value with them: a changed bound alters what is named, not what the
 * server accepts. The unit stands only in key and label, and differs from line to line: 168 hours
 * are 7 days, 720 hours are 30 days, and so are 43200 minutes. A minimum of 0 often belongs to a
 * label that gives 0 a meaning of its own, such as switched off, so check the label before raising
 * it.
 */
const number = (key: string, minimum: number, maximum: number, label: string): SettingKey => ({ key, kind: 'number', minimum, maximum, label })
/**
 * Hint and label are both strings, so swapping them compiles and would only show on the screen.
 * The hint is carried along as an example of what to enter; it is neither a default value nor a
 * pattern that anything here checks. For day_tz it is the name of a time zone. For fake_today it
 * shows both accepted forms, a date as year, month and day, or a single dash, which according to
 * the label turns the setting off.
 */
const text = (key: string, hint: string, label: string): SettingKey => ({ key, kind: 'text', hint, label })

/**
 * Ties a title to the settings listed under it. A setting doesn't know its group, so moving one to
 * another group changes where it is listed and nothing about its key, kind or bounds. A group has
 * no identifier besides its title. The interface isn't exported; other modules get the shape
 * through the type of the list below. The readonly on the keys binds the compiler only: nothing is
 * frozen when the program runs.
 */
interface SettingGroup {
  title: string
  keys: readonly SettingKey[]
}

/**
 * The order within a group matters, since labels that begin with "…" continue the one before:
 * group_early_percent needs group_early_min above it, council_top_vote_weight needs
 * council_top_vote_n, and council_strike_days needs council_strikes. Some labels also state a
 * formula over neighbouring settings and must be kept in step with it. With 1 free app, a fee of
 * 12 and a step of 0, multi_app_min_factor at 50 asks for 50 × 12 × (2 − 1) = 600 points for 2
 * apps and 50 × 12 × (3 − 1) = 1200 for 3.
 */
export const serverSettingGroups: readonly SettingGroup[] = [
  {
    title: 'Quota & chuỗi ngày',
    keys: [
      number('daily_quota', 1, 30, 'Số app phải test mỗi ngày'),
      number('streak_for_group', 1, 60, 'Ngày liên tục cho thỏi vàng thứ 1 (đang 0 thỏi)'),
      number('streak_for_gold2', 1, 60, 'Ngày liên tục cho thỏi vàng thứ 2 (đang 1 thỏi; ≥ 2 thỏi không đếm, tính cả thỏi đang cọc)'),
      flag('streak_requires_quota', 'Chuỗi ngày cần đủ quota (tắt = ≥1 báo cáo)'),
      flag('quota_gate', 'Đủ quota hôm nay mới được duyệt / phản hồi báo cáo, đăng app mới, tạo nhiệm vụ, bật thưởng thêm, bỏ phiếu Hội đồng, mở app draft (0190; admin không bị chặn)'),
      number('active_window_days', 1, 60, 'Coi là "đang hoạt động" trong N ngày'),
      number('review_hours', 1, 168, 'Owner duyệt báo cáo trong (giờ), quá → tự chấp nhận'),
      number('review_bonus_points', 0, 100, 'Thưởng chủ app chấp nhận báo cáo trong ngày'),
      number('report_feedback_points', 0, 100, 'Thưởng góp ý chi tiết khi nộp báo cáo (điểm)'),
      number('report_feedback_min_words', 0, 200, 'Góp ý ≥ N chữ mới thưởng (ẨN với user)'),
      number('max_report_images', 1, 10, 'Ảnh tối đa mỗi báo cáo'),
      number('gift_cooldown_days', 0, 30, 'Tặng điểm: số ngày giữa 2 lần/cặp'),
      number('similarity_threshold', 30, 100, 'Ngưỡng % ảnh giống → nghi trùng (70)'),
      number('similarity_color_max', 10, 120, 'Lệch màu trung bình coi như khác hẳn (40)'),
    ],
  },
  {
    title: 'Chống gian lận (Phiên 10)',
    keys: [
      flag('device_lock', '1 thiết bị = 1 tài khoản (chặn tài khoản phụ)'),
      flag('emulator_readonly', 'Máy ảo chỉ xem, không nộp'),
      number('report_min_interval_sec', 0, 3600, 'Giây tối thiểu giữa 2 lần nộp báo cáo'),
      number('report_image_max_age_hours', 0, 720, 'Ảnh có EXIF chụp quá N giờ → từ chối (0 = tắt)'),
      number('block_threshold', 1, 50, 'Số người báo "không tải được" → ẩn app'),
      number('reopen_cooldown_hours', 0, 720, 'Owner mở lại app bị ẩn: cách nhau N giờ'),
    ],
  },
  {
    title: 'Nhóm',
    keys: [
      number('group_size', 2, 50, 'Số người 1 nhóm'),
      number('group_days', 1, 60, 'Số ngày test trong nhóm'),
      number('group_early_min', 2, 50, 'Hàng đợi từ N người → mở biểu quyết chốt sớm'),
      number('group_early_percent', 50, 100, '… cần > N% người đang đợi chọn "Test luôn"'),
      number('group_install_hours', 1, 168, 'Giờ để cài đủ app nhóm'),
      number('group_vote_hours', 1, 168, 'Biểu quyết tan rã mở trong (giờ)'),
      number('group_vote_cooldown_hours', 0, 168, 'Cách nhau giữa 2 biểu quyết (giờ)'),
    ],
  },
  {
    title: 'Hội đồng Người Phán Xử',
    keys: [
      number('council_hours', 1, 168, 'Case mở trong (giờ)'),
      number('council_votes_to_close', 1, 50, 'Đủ N phiếu → đóng ngay'),
      number('council_min_dup_votes', 1, 50, 'Tối thiểu N phiếu "trùng" để kết luận trùng'),
      number('council_top_vote_n', 0, 100, 'Top N bảng xếp hạng Hội đồng: phiếu tính nhiều hơn (cả Tối cao; 0 = tắt)'),
      number('council_top_vote_weight', 1, 10, '… mỗi phiếu của top N tính N phiếu'),
      number('council_win_bonus', 0, 100, 'Ảnh trùng: điểm phe thắng (+)'),
      number('council_wrong_penalty', 0, 100, 'Ảnh trùng: điểm phe thua (−)'),
      number('council_tie_penalty', 0, 100, 'Điểm trừ mọi người khi hòa / không đủ phiếu'),
      number('council_mission_win_bonus', 0, 100, 'Kiện nhiệm vụ: điểm phe thắng (+)'),
      number('council_mission_wrong_penalty', 0, 100, 'Kiện nhiệm vụ: điểm phe thua (−)'),
      number('council_dispute_penalty', 0, 100, 'Kiện nhiệm vụ: bên thua kiện (tester / chủ app) bị trừ (điểm)'),
      number('council_mission_days', 1, 30, 'Kiện nhiệm vụ: case mở trong (ngày)'),
      number('council_mission_votes', 1, 50, 'Kiện nhiệm vụ: đủ N phiếu → đóng ngay'),
      number('council_strikes', 1, 20, 'Chủ app từ chối + hội đồng "Trùng" N lần → khóa'),
      number('council_strike_days', 1, 365, '… trong N ngày'),
      number('council_ban_days', 1, 365, 'Khóa N ngày'),
      number('council_pool_days', 1, 60, 'Tester app Pool đủ điều kiện nếu có báo cáo trong N ngày'),
      number('council_trap_hours', 0, 720, 'Case AI gài bẫy: bật (0 = tắt, không giới hạn số bẫy/ngày)'),
    ],
  },
  {
    title: 'Nhiệm vụ đặc biệt (Phiên 9)',
    keys: [
      number('mission_fee_percent', 0, 100, 'Phí hệ thống trên tổng thưởng (%)'),
      number('mission_instant_fee', 0, 1000, 'Phí mở nhiệm vụ ngay lập tức (điểm)'),
      number('mission_day_fee', 0, 1000, 'Phí mở nhận ngày đầu (điểm)'),
      number('mission_day_fee_step', 0, 1000, 'Mỗi ngày sau đắt hơn N điểm (20, 30, 40… — 0 = phí phẳng)'),
      number('mission_min_points_x', 0, 100, 'Phải có ≥ N × (thưởng khóa + phí) mới tạo được (0 = tắt)'),
      number('mission_min_reward', 1, 1000, 'Tổng thưởng tối thiểu (điểm)'),
      number('mission_reward_max', 1, 100, 'Thưởng tối đa mỗi người mỗi ngày'),
      number('mission_max_running', 1, 20, 'Số nhiệm vụ đang chạy tối đa / chủ app'),
      number('perk_reports_per_slot', 0, 1000, 'Mỗi N báo cáo đã test = 1 chỗ đăng app / chạy nhiệm vụ / thưởng thêm (0 = tắt)'),
      number('perk_free_apps', 0, 50, 'Số app đầu đăng không tốn chỗ (mỗi user)'),
      number('mission_publish_hours', 0, 168, 'Mở công khai ngẫu nhiên trong N giờ (0 = mở ngay)'),
      number('mission_review_hours', 1, 168, 'Chủ app xác nhận trong (giờ), quá → tự thành công'),
      number('mission_eligible_days', 1, 60, 'Cần báo cáo hợp lệ trong N ngày mới được tham gia'),
      number('mission_paused_max_days', 1, 60, 'Nhiệm vụ dừng (chủ app bỏ đi) quá N ngày → tự kết thúc, hoàn cọc'),
    ],
  },
  {
    title: 'Dọn app (Phiên 16)',
    keys: [
      number('inactive_pause_hours', 0, 720, 'Chủ app N giờ không nộp báo cáo → tạm dừng mọi app (0 = tắt)'),
      number('inactive_delete_days', 1, 365, '"App cần xóa": nút xóa hàng loạt app dừng ≥ N ngày'),
    ],
  },
  {
    title: 'Thưởng thêm & app production (0084)',
    keys: [
      number('app_bonus_fee_fixed', 0, 1000, 'Phí hệ thống thưởng thêm: điểm cố định mỗi ngày (cộng với %)'),
      number('app_bonus_fee_percent', 0, 100, 'Phí hệ thống thưởng thêm (% của điểm × số người, thu mỗi ngày)'),
      number('production_day_fee', 0, 1000, 'Phí test app production mỗi ngày (điểm, 0 = miễn phí)'),
    ],
  },
  {
    title: 'Phí chạy test nhiều app (0085, 0166, 0172)',
    keys: [
      flag('multi_app_by_device', 'Tính chung các tài khoản cùng 1 máy (số app → quota, hệ số phạt, phí, điểm tối thiểu, chỗ đăng app); tắt = tính riêng từng tài khoản'),
      number('multi_app_free', 0, 50, 'Số app đầu miễn phí (mỗi máy — tắt "tính chung" thì mỗi chủ app)'),
      number('multi_app_fee_start', 0, 1000, 'Phí app đầu tiên phải trả (điểm/ngày)'),
      number('multi_app_fee_step', 0, 1000, 'Mỗi app sau cộng thêm (điểm/ngày) — mặc định 1/12/0: mỗi app trả phí 12 điểm'),
      number('multi_app_min_factor', 0, 1000, 'Số điểm tối thiểu để có k app đang nhận tester (đếm cả app production) = số này × phí app thứ k × (k − số app miễn phí); 0 = không yêu cầu — mặc định 50: 2 app cần 600, 3 app cần 1200'),
    ],
  },
  {
    title: 'Thưởng',
    keys: [
      number('review_min_words', 0, 200, 'Đánh giá app ≥ N từ mới thưởng (ẨN với user)'),
      number('review_reward_points', 0, 100, 'Thưởng đánh giá chi tiết (điểm)'),
      number('review_min_days', 1, 60, 'App Pool: đủ N ngày test mới được đánh giá'),
      number('completion_proof_points', 0, 100, 'Thưởng chứng nhận hoàn thành'),
      number('release_cooldown_minutes', 0, 43200, 'Khai bản mới: cách nhau N phút (0 = không chờ)'),
      number('release_confirm_points', 0, 100, 'Thưởng xác nhận cập nhật bản mới'),
      number('release_confirm_days', 1, 60, 'Xác nhận bản mới trong N ngày'),
      number('leaderboard_size', 10, 500, 'Số người trong bảng xếp hạng'),
    ],
  },
  {
    title: 'Bài hát quà tặng (0118)',
    keys: [
      flag('gift_song_on', 'Hiện nút ▶ bài hát quà tặng cạnh chữ "Hôm nay"'),
      number('gift_song_fee_step', 0, 1000, 'Phí nghe lại: lần thứ n trừ N × (n − 1) điểm'),
      number('gift_song_fee_max_pct', 1, 100, 'Phí nghe lại tối đa N% số điểm hiện tại của user'),
    ],
  },
  {
    title: 'Khác',
    keys: [
      number('min_build', 0, 1000000, 'Bắt buộc cập nhật: versionCode tối thiểu (0 = tắt)'),
      flag('oauth_fallback', 'Hiện nút "Google qua trình duyệt" ở màn login'),
      text('day_tz', 'Asia/Ho_Chi_Minh', 'Múi giờ tính ngày'),
    ],
  },
  {
    title: 'Bảo vệ & kiểm thử (Phiên 12)',
    keys: [
      number('rate_limit_window_sec', 0, 3600, 'Rate-limit ghi: cửa sổ (giây, 0 = tắt)'),
      number('rate_limit_max_table', 1, 1000, 'Rate-limit: tối đa lần ghi / bảng / cửa sổ'),
      number('rate_limit_max_total', 1, 5000, 'Rate-limit: tối đa lần ghi mọi bảng / cửa sổ'),
      flag('debug', 'Chế độ debug (bật mới dùng fake_today) — CHỈ khi kiểm thử'),
      text('fake_today', '2026-09-19 hoặc -', 'Ép "hôm nay" (YYYY-MM-DD; nhập "-" để tắt). Ảnh hưởng mọi luật theo ngày!'),
    ],
  },
]
