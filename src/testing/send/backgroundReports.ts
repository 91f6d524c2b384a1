/*
 * Sends reports in the background and tells the rest of the application how they ended.
 * `queueReportSubmission` stores the draft and a queue entry, then starts `runQueuedReport`
 * without waiting for it. That run updates the entry with progress and leaves it there with an
 * error text on failure; on success it calls `reportArrived` and removes the entry. Forms and
 * lists follow along through the queue and through `reportedTodayApps`.
 */
import { MdCheckCircle, MdErrorOutline } from 'react-icons/md'
import { refreshSections } from '../../backend/refresh.ts'
import type { Scope } from '../../backend/scope.ts'
import { signedInUser } from '../../backend/session.ts'
import { appSettingsProvider } from '../../backend/settings.ts'
import { addToStringSet, quotaDayKeyOf, todayQuotaDayKey } from '../../core/formats.ts'
import { isUiToggleOn } from '../../core/kinds.ts'
import { observable } from '../../core/observable.ts'
import { postPointsDrop } from '../../points/rewards/pointsDrop.ts'
import { postBannerMessage } from '../../ui/bannerMessage.ts'
import { errorMessageFor } from '../../ui/errorMessages.ts'
import { appStringsForLocale, textIn } from '../../ui/strings.ts'
import { dropFeedbackDraft, keepFeedbackDraft } from './feedbackDrafts.ts'
import { isOnItsWay, type QueuedReport, queuedReportOf, replaceQueuedReport } from './reportQueue.ts'
import { type ReportToSend, type SubmitOutcome, submitReportWithSummary } from './reportUpload.ts'

/** Sends a report while its tester goes on. Another one on the same app is dropped until this one has ended. */
export function queueReportSubmission(scope: Scope, report: ReportToSend & Pick<QueuedReport, 'appName'>): void {
  // A failed report isn't on its way, so it can be sent again and the new entry replaces it.
  if (isOnItsWay(queuedReportOf(report.appId))) return
  const queued: QueuedReport = {
    ...report,
    testerId: signedInUser.get()?.userId,
    progress: { stage: 'preparing', done: 0, total: report.images.length },
  }
  // The text is stored before the upload starts, so it survives if the application ends on the
  // way.
  keepFeedbackDraft(report.appId, report)
  replaceQueuedReport(queued, queued)
  void runQueuedReport(scope, queued)
}

async function runQueuedReport(scope: Scope, queued: QueuedReport): Promise<void> {
  const { appId, appName } = queued
  // Read once at the start: a change of language or toggles during the upload doesn't affect its
  // messages.
  const settings = scope.get(appSettingsProvider)
  const strings = appStringsForLocale(settings.locale)
  let outcome: SubmitOutcome
  try {
    // Each step copies the original entry with new progress, so nothing from an earlier step is
    // carried along.
    outcome = await submitReportWithSummary(queued, strings, (progress) => replaceQueuedReport(queued, { ...queued, progress }))
  } catch (error) {
    const text = errorMessageFor(strings, error)
    // The entry stays with its images and its text, from which an open form can restore itself.
    replaceQueuedReport(queued, { ...queued, error: text })
    refreshAfterReport(scope, appId)
    postBannerMessage({
      title: textIn(strings, 'Chưa gửi được báo cáo ', 'Could not send the report for ') + appName,
      body: text, icon: MdErrorOutline, colour: '#c62828',
    })
    return
  }
  // This comes before the entry is removed, so that the app already counts as reported when
  // whoever follows the queue sees it go.
  reportArrived(scope, queued, outcome)
  replaceQueuedReport(queued)
  showFeedbackBonus(outcome)
  // With the toggle off a success stays silent, unless late words were refused: the tester has to
  // learn of that.
  if (!isUiToggleOn(settings, 'dropAnimation') && !outcome.result.refusedAddition) return
  const { title, message } = outcome
  postBannerMessage({ title: `${title} · ${appName}`, body: message, icon: MdCheckCircle })
}

/** The day's list leaves it out among the points that arrive. */
export function showFeedbackBonus({ result: { feedbackBonus } }: SubmitOutcome): void {
  if (feedbackBonus > 0) postPointsDrop(feedbackBonus)
}

const refreshAfterReport = (scope: Scope, appId: string): void =>
  refreshSections(scope, ['today', 'profile', 'reports', 'group'], appId)

/**
 * The day is stored beside the apps so that the set runs out by itself when the quota day changes.
 */
const reportedToday = observable<{ day: string; apps: ReadonlySet<string> }>({ day: '', apps: new Set() })

/** Apps reported on from this phone today. The list of today's apps may not know it yet. */
export function reportedTodayApps(): ReadonlySet<string> {
  const { day, apps } = reportedToday.get()
  return day === todayQuotaDayKey() ? apps : new Set()
}

/** What follows each report that the backend has taken. Words that came too late for it are there for tomorrow's. */
export function reportArrived(scope: Scope, { appId, comment, stats }: ReportToSend, { result }: SubmitOutcome): void {
  // Building on `reportedTodayApps` leaves out the apps of an earlier day: if `a` was stored
  // yesterday and `b` arrives today, the set holds only `b`.
  reportedToday.set({ day: todayQuotaDayKey(), apps: addToStringSet(reportedTodayApps(), appId) })
  // Drafts are dropped once their day is before today, so this one is dated 24 hours ahead to be
  // found tomorrow.
  if (result.refusedAddition) keepFeedbackDraft(appId, { comment, stats, day: quotaDayKeyOf(new Date(Date.now() + 86_400_000)) })
  else dropFeedbackDraft(appId)
  refreshAfterReport(scope, appId)
}
