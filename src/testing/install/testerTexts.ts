/*
 * Chooses the lines a tester reads around today's report: what to do next, what the submit button
 * says and what became of a report. The functions are pure; they pick by the app's record and the
 * tester's mode and pass both languages to `t`. `stepLine` and `reportLine` divide the day between
 * them: the first is for a missing or rejected report, the second for one that was handed in, and
 * neither checks that it was called at the right time.
 */
import type { AppListing } from '../../records/appListing.ts'
import type { TestReport } from '../../records/report.ts'
import type { Translate } from '../../ui/strings.ts'

/** Owners and guests may go through a test to see how it works; it earns them nothing. */
export type TesterMode = 'member' | 'owner' | 'guest'

/**
 * The order matches the arguments of `t`, so a pair can be spread into it, as `stepLine` does.
 * Swapping the two would show each user the other language.
 */
type Texts = readonly [vi: string, en: string]

/**
 * Members have no entry, so a caller must rule out that mode before looking up a text.
 */
export const modeTexts: Record<Exclude<TesterMode, 'member'>, { title: Texts; text: Texts }> = {
  guest: {
    title: ['Test thử không cần đăng nhập', 'Try testing without an account'],
    text: [
      'Bạn cài, dùng thử và nộp báo cáo kèm ảnh như tester thật. Báo cáo khách 0 điểm, không tính chuỗi ngày hay xếp hạng — đăng nhập để được tính điểm.',
      'Install, try the app and submit a report with screenshots like a real tester. Guest reports earn 0 points and no streak or ranking — sign in to earn points.',
    ],
  },
  owner: {
    title: ['Tự test app của bạn', 'Self-test your app'],
    text: [
      'Bạn có thể cài và nộp báo cáo để tự kiểm tra luồng test. Báo cáo tự test không được điểm, không tính vào quota ngày, chuỗi ngày hay xếp hạng.',
      'You can install and submit reports to check the testing flow yourself. Self-test reports earn no points and don’t count toward the daily quota, streak or ranking.',
    ],
  },
}

/** What to do next, while today's report is missing or was rejected. */
export function stepLine(app: AppListing, mode: TesterMode, t: Translate): string {
  // The report is called `rejected` on trust: its status isn't looked at, so a report in another
  // state would also be described as turned down.
  const { myReport: rejected, nextPoints, myStreak } = app
  // A rejection goes before the install mark and the mode, because it is what the tester has to
  // act on first.
  if (rejected) {
    const who = rejectedByText(rejected, t)
    const reason = rejected.rejectReason ?? ''
    return t(`${who}: ${reason}. Bạn có thể nộp lại.`, `${who}: ${reason}. You can resubmit.`)
  }
  // Asked before `blockedByMe`, so an app with both marks gets the text for an installed one.
  if (app.installedByMe) {
    if (mode === 'guest') {
      return t(
        'Đã cài. Dùng thử rồi nộp báo cáo kèm ảnh chụp thao tác trong app (khách: 0 điểm).',
        'Installed. Try it, then submit a report with screenshots of you using the app (guest: 0 points).',
      )
    }
    if (mode === 'owner') {
      return t(
        'Đã cài. Dùng thử rồi nộp báo cáo ảnh như một tester (0 điểm).',
        'Installed. Try it, then submit a screenshot report like a tester (0 points).',
      )
    }
    // With `nextPoints` 12, a streak of 0 gives "Installed. Try it, then submit today’s screenshot
    // report (+12 points)." and a streak of 3 gives "You have a 3-day streak. Submit today’s
    // report to keep it (+12)."
    return myStreak < 1
      ? t(
        `Đã cài. Dùng thử rồi nộp báo cáo ảnh hôm nay (+${nextPoints} điểm).`,
        `Installed. Try it, then submit today’s screenshot report (+${nextPoints} points).`,
      )
      : t(
        `Đang có chuỗi ${myStreak} ngày. Nộp báo cáo hôm nay để giữ chuỗi (+${nextPoints}).`,
        `You have a ${myStreak}-day streak. Submit today’s report to keep it (+${nextPoints}).`,
      )
  }
  if (app.blockedByMe) return t('Bạn đã báo không tải được app này.', 'You reported that this app can’t be downloaded.')
  return t(...installTexts[mode])
}

/**
 * The record type demands a text for each mode, so a new mode won't compile without one. The `if`
 * chains in `stepLine` and `submitLabel` give no such warning: a new mode would fall through to
 * the member's wording with points.
 */
const installTexts: Record<TesterMode, Texts> = {
  guest: [
    'Cài app từ Play Store rồi bấm "Đã cài" để nộp báo cáo thử.',
    'Install the app from the Play Store, then tap "Installed" to submit a trial report.',
  ],
  owner: [
    'Cài app từ Play Store như tester rồi bấm "Đã cài" để thử luồng nộp báo cáo.',
    'Install the app from the Play Store like a tester, then tap "Installed" to try the report flow.',
  ],
  member: [
    'Cài xong bấm "Đã cài", dùng thử rồi nộp báo cáo ảnh mỗi ngày để nhận điểm.',
    'After installing, tap "Installed", try the app, then submit a screenshot report every day to earn points.',
  ],
}

/**
 * Returns the start of a sentence without a full stop, since `stepLine` adds a colon and the
 * reason. A report that doesn't say who rejected it gets the neutral wording.
 */
function rejectedByText({ rejectedBy }: TestReport, t: Translate): string {
  switch (rejectedBy) {
    case 'owner': return t('Chủ app từ chối báo cáo hôm nay', 'The app owner rejected today’s report')
    case 'council': return t('Hội đồng từ chối báo cáo hôm nay', 'The council rejected today’s report')
    case 'admin': return t('Quản trị viên từ chối báo cáo hôm nay', 'An admin rejected today’s report')
    default: return t('Báo cáo hôm nay bị từ chối', 'Today’s report was rejected')
  }
}

export function submitLabel(app: AppListing, mode: TesterMode, t: Translate): string {
  // Goes before the mode, so guests and owners also read "Resubmit", without the mention of 0
  // points. As in `stepLine`, the status of the report isn't checked.
  if (app.myReport) return t('Nộp lại báo cáo hôm nay', 'Resubmit today’s report')
  if (mode === 'guest') return t('Nộp báo cáo thử (0 điểm)', 'Submit a trial report (0 points)')
  if (mode === 'owner') return t('Nộp báo cáo tự test (0 điểm)', 'Submit self-test report (0 points)')
  return t(`Nộp báo cáo hôm nay (+${app.nextPoints})`, `Submit today’s report (+${app.nextPoints})`)
}

/** What became of today's report. */
export function reportLine({ status, streakDay, pointsAwarded }: TestReport, t: Translate): string {
  switch (status) {
    case 'invalid':
      return t(
        'Báo cáo hôm nay bị hội đồng hủy (ảnh trùng) · điểm đã trừ lại',
        'Today’s report was voided by the council (duplicate screenshot) · points reverted',
      )
    // `guest` and `self` are statuses of the report itself, so the tester's present mode isn't
    // needed here.
    case 'guest': return t('Đã nộp báo cáo thử hôm nay · 0 điểm', 'Trial report submitted today · 0 points')
    case 'self': return t('Đã tự test hôm nay · 0 điểm', 'Self-tested today · 0 points')
    // Takes every status not named above, a rejected one included, which is why rejected reports
    // belong to `stepLine`. Streak day 4 with 10 points reads "Submitted today · streak day 4 ·
    // +10 points".
    default:
      return t(
        `Đã nộp hôm nay · ngày ${streakDay} liên tục · +${pointsAwarded} điểm`,
        `Submitted today · streak day ${streakDay} · +${pointsAwarded} points`,
      )
  }
}
