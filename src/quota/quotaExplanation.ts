/** Why some actions wait for the day's tests. How many were tested follows. */
export const quotaExplanation = {
  vi: `Mỗi ngày (ngày mới bắt đầu lúc 3h sáng) bạn test đủ quota rồi mới làm được các việc sau:
• xem báo cáo về app của bạn, danh sách người cài app
• duyệt (chấp nhận, từ chối) và phản hồi báo cáo (kể cả bài nộp nhiệm vụ)
• tặng điểm góp ý (báo cáo, bài nộp nhiệm vụ, đánh giá app)
• đăng thêm app (app đầu tiên thì không cần)
• tạo nhiệm vụ đặc biệt
• bật thưởng thêm
• bỏ phiếu Hội đồng
• mở chạy app đang tạm dừng (app đầu tiên mở chạy lần đầu thì không cần)

Tham gia nhiệm vụ đặc biệt (nhận, nộp bài) thì không cần đủ quota.

Sửa app, tạm dừng app, mở lại app bị ẩn vẫn làm được. Báo cáo bạn chưa kịp duyệt vẫn tự được chấp nhận sau 24 giờ.

Hôm nay bạn đã test `,
  en: `Every day (a new day starts at 3 AM, Vietnam time) you have to meet your testing quota before you can:
• see reports on your apps and who installed them
• review (accept, reject) and reply to reports (mission submissions too)
• give feedback points (reports, mission submissions, app reviews)
• post another app (your first app doesn’t need it)
• create a special mission
• turn on the extra bonus
• vote in the Council
• open a paused app to testers (launching your first app for the first time doesn’t need it)

Taking part in special missions (joining, submitting) does not need the quota.

You can still edit an app, pause an app and reopen a hidden app. Reports you don’t get to review are still accepted automatically after 24 hours.

Today you have tested `,
}
