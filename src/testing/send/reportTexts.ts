/*
 * Puts into words, in Vietnamese or English through `textIn`, how far a report is and what became
 * of it. While it is being sent, `submitProgressText` turns each progress step into a line.
 * Afterwards `outcomeTitle` and `outcomeText` read the same parsed answer and check its flags in
 * the same order, so title and message agree. The text about a release is made beforehand and
 * handed to `outcomeText`, which appends it.
 */
import { type AppStrings, textIn } from '../../ui/strings.ts'
import type { SubmitProgress, SubmitReportResult } from './reportUpload.ts'

/**
 * `done` counts finished screenshots, so `done + 1` names the one in hand: 1 of 3 reads "2/3".
 * Callers must stop before `done` reaches `total` in the first two stages, or it would read "4/3".
 */
export function submitProgressText(strings: AppStrings, { stage, done, total }: SubmitProgress): string {
  switch (stage) {
    case 'preparing':
      return textIn(strings, `Đang nén ảnh ${done + 1}/${total}…`, `Compressing image ${done + 1}/${total}…`)
    case 'uploading':
      return textIn(strings, `Đang tải ảnh ${done + 1}/${total} lên…`, `Uploading image ${done + 1}/${total}…`)
    case 'submitting':
      return textIn(strings, 'Đang gửi báo cáo…', 'Submitting report…')
  }
}

export const similarityText = (strings: AppStrings, similarity: number): string => textIn(
  strings,
  `Ảnh giống ${similarity}% ảnh bạn nộp trong 3 ngày gần đây. Hãy chụp màn hình khác nhau mỗi ngày; nếu bị kết luận trùng bạn sẽ mất điểm ngày này.`,
  `Screenshot is ${similarity}% similar to one you submitted in the last 3 days. Take different screenshots each day; if ruled a duplicate you lose today’s points.`,
)

export function outcomeTitle(strings: AppStrings, { guest, self, suspect }: SubmitReportResult): string {
  // The order decides when several flags are set: a guest's report of their own app is titled as a
  // trial.
  if (guest) return textIn(strings, 'Đã ghi nhận báo cáo thử', 'Trial report recorded')
  if (self) return textIn(strings, 'Đã ghi nhận tự test', 'Self-test recorded')
  if (suspect) return textIn(strings, 'Đã nộp — ảnh bị nghi trùng', 'Submitted — suspected duplicate')
  return textIn(strings, 'Đã nộp báo cáo', 'Report submitted')
}

/** `release`: what became of the update that the report proves, if any. */
export function outcomeText(strings: AppStrings, result: SubmitReportResult, release: string): string {
  const say = (vi: string, en: string) => textIn(strings, vi, en)
  if (result.guest) {
    return say(
      'Cảm ơn bạn! Báo cáo khách 0 điểm. Đăng nhập để lần sau được tính điểm theo chuỗi ngày.',
      'Thank you! Guest reports earn 0 points. Sign in so your next reports earn streak points.',
    )
  }
  // Returns before the points are put together, so a self-test on an app that is already full says
  // nothing about half points.
  if (result.self) {
    return say(
      'Báo cáo tự test app của bạn: 0 điểm, không tính vào quota ngày hay chuỗi ngày.',
      'Self-test report for your own app: 0 points, not counted toward the daily quota or streak.',
    )
  }
  const { streakDay, feedbackBonus, overFull, quotaFree, suspect, similarity } = result
  // The backend's points include the bonus. With 10 points and a bonus of 3 the first line says +7
  // and the next one +3.
  const points = result.points - feedbackBonus
  // Each part brings its own line breaks, so one that is left out leaves no gap. The filter drops
  // `false` alone; an empty `release` stays and adds nothing.
  return [
    say(
      `Ngày ${streakDay} liên tục · +${points} điểm (tạm tính, chủ app duyệt trong 24h).`,
      `Streak day ${streakDay} · +${points} points (provisional, owner reviews within 24h).`,
    ),
    feedbackBonus >= 1 && `\n${say(`Thêm +${feedbackBonus} điểm góp ý chi tiết.`, `Plus +${feedbackBonus} points for detailed feedback.`)}`,
    overFull && `\n\n${say(
      'App đã đủ người test hôm nay nên điểm còn 50%.',
      'This app already had enough testers today, so you got 50% of the points.',
    )}`,
    quotaFree && `\n${say(
      'Lần test này không tính quota vì bạn còn app chưa đủ người — test các app đó trước nha.',
      'This test doesn’t count toward your quota because other apps still need testers — test those first.',
    )}`,
    suspect && `\n\n${similarityText(strings, similarity)}`,
    release,
  ].filter((part) => part !== false).join('')
}

/**
 * Begins with a blank line because it is appended to the message about the points.
 */
export const releaseConfirmedText = (strings: AppStrings, version: string, points: number): string => textIn(
  strings,
  `\n\nĐã xác nhận cập nhật bản ${version}: +${points} điểm.`,
  `\n\nUpdate to version ${version} confirmed: +${points} points.`,
)

export const releaseFailedText = (strings: AppStrings, reason: string): string =>
  textIn(strings, '\n\nKhông xác nhận được bản mới: ', '\n\nCould not confirm the new version: ') + reason
