/*
 * Turns an owner's taps on a report into server calls, with the dialogs, quota checks, drafts and
 * confirmations around them. Reject, reply and gift check the daily quota, ask in a dialog, and
 * then join accept in one shared path that sends, refreshes the affected data, shows a toast and
 * waits for the list. That path runs under the report's id, which is how busy state is kept per
 * report. The same code also picks the source behind each kind of list and reloads it on request.
 */
import { useMemo } from 'react'
import type { PagedSource } from '../../backend/pagedSource.ts'
import { refreshAllSections, refreshSections } from '../../backend/refresh.ts'
import { type Scope, useScope } from '../../backend/scope.ts'
import { changeAppSettings } from '../../backend/settings.ts'
import type { Source } from '../../backend/source.ts'
import { userProfileProvider } from '../../backend/userProfile.ts'
import { dropDraft } from '../../feedback/drafts.ts'
import { giftedText, replySentText } from '../../feedback/feedbackTexts.ts'
import { showGiftPointsDialog } from '../../feedback/GiftPointsDialog.tsx'
import { showReasonDialog } from '../../feedback/ReasonDialog.tsx'
import { showReplyDialog } from '../../feedback/ReplyDialog.tsx'
import { useQuotaGuard } from '../../quota/QuotaNotices.tsx'
import type { TestReport } from '../../records/report.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { type Translate, useText } from '../../ui/strings.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'
import { useIsMounted } from '../../ui/useIsMounted.ts'
import {
  appReportsProvider, giftReportPoints, myReportsProvider, ownerPendingReportsProvider, replyReport, type ReportReviewResult,
  reviewReport, testerReportsKey, testerReportsProvider,
} from './reportSources.ts'

/** Which reports a list shows: what awaits the user's review, the user's own, or those on one app, perhaps of one tester. */
export type ReportList =
  | { mode: 'inbox' }
  | { mode: 'mine' }
  | { mode: 'app'; appId: string; testerId?: string; testerName?: string }

/**
 * Once 'inbox' and 'mine' are ruled out, TypeScript narrows the list to the 'app' mode, the only
 * one that carries an appId. A new mode would need its own branch before the last line.
 */
export function reportListSourceFor(list: ReportList): Source<readonly TestReport[]> {
  if (list.mode === 'inbox') return ownerPendingReportsProvider
  return list.mode === 'mine' ? myReportsProvider : appReportPagesFor(list)
}

/**
 * Typed as a paged source, which the reload below needs for beginAnew. Only testerId decides
 * between all reports on the app and those of one tester; testerName plays no part.
 */
export const appReportPagesFor = ({ appId, testerId }: Extract<ReportList, { mode: 'app' }>): PagedSource<TestReport> =>
  (testerId === undefined ? appReportsProvider(appId) : testerReportsProvider(appId, testerId))

/** What an owner can do with a report. */
export interface ReviewActions {
  /**
   * Like the other three, this gives no result of its own. The outcome reaches the user as a
   * toast, and the promise for a dismissed dialog resolves as well.
   */
  acceptReport: (report: TestReport) => Promise<void>
  rejectReport: (report: TestReport) => Promise<void>
  replyToReport: (report: TestReport) => Promise<void>
  giftForReport: (report: TestReport) => Promise<void>
}

/** Several reports of a list can be worked on at once, each by one action at a time. */
export function useReviewActions(source: Source<readonly TestReport[]>) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { showActionError, guardDailyQuota } = useQuotaGuard()
  const isMounted = useIsMounted()
  const { run, isBusy } = useBusyAction(showActionError)

  // Memoised so that the four functions keep their identity between renders while the listed
  // dependencies stay the same.
  const actions = useMemo((): ReviewActions => {
    /** The action gives the text that confirms it. */
    const runReportAction = (report: TestReport, action: () => Promise<string>) => run(report.id, async () => {
      // When the server call rejects, nothing below runs: no refresh, no toast and no wait for the
      // list. The rejection passes to run, which was given showActionError.
      const confirmation = await action()
      // Refreshing comes before the mounted check, because other screens show the same data and
      // need it even when this list has been left.
      refreshSections(scope, ['today', 'profile', 'reports', 'group', 'council'], report.appId)
      // Not awaited, so a slow answer for the tester's own list doesn't hold back the toast.
      void scope.refresh(testerReportsProvider(report.appId, report.testerId))
      if (!isMounted()) return
      showToast(confirmation)
      // What was answered stays locked until the list brings it anew.
      await scope.fetch(source).catch(() => undefined)
    })

    return {
      async acceptReport(report) {
        await runReportAction(report, async () => acceptedText(t, report.testerName, await reviewReport(report.id, true)))
      },

      async rejectReport(report) {
        // Checked before the dialog opens, so nobody types a reason that the quota then keeps from
        // being sent. A truthy answer ends the action here.
        if (guardDailyQuota('review')) return
        const { testerName: name, pointsAwarded: points } = report
        // The prefix keeps the drafts of one report apart: for id 12 they are 'reject 12', 'reply
        // 12' and 'gift 12'.
        const draft = `reject ${report.id}`
        const reason = await showReasonDialog(dialogs, {
          draft, danger: true, shortest: 3, longest: 300,
          title: t('Từ chối báo cáo?', 'Reject this report?'),
          message: t(
            `${name} sẽ bị trừ lại ${points} điểm và có thể nộp lại trong ngày. Chỉ từ chối khi ảnh không phải thao tác thật trong app. Hội đồng sẽ xét lại lần từ chối này.`,
            `${name} will lose ${points} points and can resubmit today. Only reject when the screenshots aren’t real usage of the app. The council will review this rejection.`,
          ),
          label: t('Lý do (bắt buộc)', 'Reason (required)'),
          hint: t('vd: Ảnh không phải màn hình app', 'e.g. Screenshot isn’t from the app'),
          confirmLabel: t('Từ chối', 'Reject'),
        })
        // Leaving without a reason sends nothing and doesn't reach dropDraft.
        if (reason === undefined) return
        await runReportAction(report, async () => {
          const { isAccepted } = await reviewReport(report.id, false, reason)
          // Dropped only after the server has answered, so the typed reason outlives a failed
          // call. Reply and gift keep the same order.
          dropDraft(draft)
          // The answer can differ from the request: a report that was accepted before stays
          // accepted, and the toast must not claim that points were taken.
          if (isAccepted) return t(`Báo cáo của ${name} đã được chấp nhận trước đó.`, `${name}’s report had already been accepted.`)
          return t(`Đã từ chối; ${name} bị trừ lại ${points} điểm.`, `Rejected; ${name} lost ${points} points.`)
        })
      },

      async replyToReport(report) {
        if (guardDailyQuota('reply')) return
        const draft = `reply ${report.id}`
        const message = await showReplyDialog(dialogs, { feedback: report.comment, authorName: report.testerName, draft })
        if (message === undefined) return
        await runReportAction(report, async () => {
          await replyReport(report.id, message)
          dropDraft(draft)
          return replySentText(t, report.testerName)
        })
      },

      async giftForReport(report) {
        if (guardDailyQuota('gift')) return
        const draft = `gift ${report.id}`
        // Read when the gift is asked for, not during render. Without a loaded profile the dialog
        // gets a balance of 0.
        const balance = scope.get(userProfileProvider).data?.points ?? 0
        const gift = await showGiftPointsDialog(dialogs, { balance, recipientName: report.testerName, draft })
        if (!gift) return
        await runReportAction(report, async () => {
          // The call gives back a number that the confirmation shows with the amount, so the text
          // doesn't rely on the balance read before the dialog.
          const left = await giftReportPoints(report.id, gift.amount, gift.note)
          dropDraft(draft)
          return giftedText(t, gift.amount, report.testerName, left)
        })
      },
    }
  }, [t, scope, dialogs, showToast, run, guardDailyQuota, isMounted, source])

  return { actions, isBusy }
}

/**
 * Composes up to two sentences. With testerAward 'awarded' and an ownerBonus of 2 it names the
 * finished onboarding step and adds 'You got +2 points…'; with an ownerBonus of 0 the second
 * sentence is left out. A report that had been rejected before returns early, without any bonus
 * text.
 */
function acceptedText(t: Translate, name: string, { isAccepted, testerAward, ownerBonus }: ReportReviewResult): string {
  if (!isAccepted) return t(`Báo cáo của ${name} đã bị từ chối trước đó.`, `${name}’s report had already been rejected.`)
  const accepted = testerAward === 'awarded'
    ? t(
      `Đã chấp nhận. ${name} vừa hoàn thành onboarding bước 4 (+5).`,
      `Accepted. ${name} just completed onboarding step 4 (+5).`,
    )
    : t(`Đã chấp nhận báo cáo của ${name}.`, `Accepted ${name}’s report.`)
  return ownerBonus < 1 ? accepted : accepted + t(
    ` Bạn +${ownerBonus} điểm vì duyệt trong ngày.`,
    ` You got +${ownerBonus} points for reviewing the same day.`,
  )
}

/** Settles when the list has its new answer, or its failure to show. */
export function useReloadReports(list: ReportList): () => Promise<void> {
  const scope = useScope()
  return async function reloadReports() {
    // Runs before any refresh or fetch of the same paged source is asked for.
    if (list.mode === 'app') appReportPagesFor(list).beginAnew(scope)
    void refreshAllSections(scope, list.mode === 'app' ? list.appId : undefined)
    const source = reportListSourceFor(list)
    // Tester lists are keyed by app and tester, and the inbox knows neither, so it invalidates
    // every query under the shared key prefix.
    if (list.mode === 'inbox') void scope.queryClient.invalidateQueries({ queryKey: testerReportsKey })
    if (list.mode === 'app' && list.testerId !== undefined) void scope.refresh(source)
    // The only step that the caller waits for. A failure is swallowed here, so the returned
    // promise resolves either way.
    await scope.fetch(source).catch(() => undefined)
  }
}

/** Whether an owner finds what awaits review at the top of each app's list. */
export const setReportsPendingFirst = (scope: Scope, isOn: boolean): void =>
  changeAppSettings(scope, { reportsPendingFirst: isOn }, 'reports_pending_first', isOn)
