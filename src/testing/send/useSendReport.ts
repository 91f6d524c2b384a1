/*
 * Sends the report of a tested app, either waiting for the result or leaving the upload to the
 * queue. sendReport bars a second start, start asks for a screenshot and for the app on this
 * phone, and the mode then picks the path. Waiting ends with a result dialog and closes the
 * screen; the other path moves on at once to the Today tab or to the next app. Both paths gather
 * the report before they finish the feedback.
 */
import { useRef } from 'react'
import { homeTabProvider } from '../../backend/homeTabs.ts'
import { useScope } from '../../backend/scope.ts'
import { addToStringSet } from '../../core/formats.ts'
import { isPackageInstalled } from '../../platform/device.ts'
import type { AppListing } from '../../records/appListing.ts'
import { appPagePath, appReportRoute } from '../../records/appRules.ts'
import { todayAppsProvider } from '../../records/todayBundle.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useNavigation } from '../../ui/navigation.ts'
import { useAppStrings, useText } from '../../ui/strings.ts'
import { useIsMounted } from '../../ui/useIsMounted.ts'
import { useOpenHomeTab } from '../../ui/useOpenHomeTab.ts'
import { installedElsewhereApps, pendingTestAppProvider } from '../install/testLaunch.ts'
import { isMissingOnThisDevice, isNextTestableApp } from '../today/todayApps.ts'
import { queueReportSubmission, reportArrived, reportedTodayApps, showFeedbackBonus } from './backgroundReports.ts'
import { showAppGoneDialog, showReportResultDialog } from './ReportDialogs.tsx'
import type { ReportForm } from './reportForm.ts'
import { clearFailedQueuedReport, isOnItsWay, queuedReportOf, reportUploadQueue } from './reportQueue.ts'
import { type OnProgress, submitReportWithSummary } from './reportUpload.ts'

/** 'wait' for the result, or let the report go on in the background: then 'home', or on to the 'next' app. */
export type SendMode = 'wait' | 'home' | 'next'

interface SendOptions {
  onProgress: OnProgress
  /** For an app that its tester has removed from the phone. */
  onUninstalled: () => void
}

export function useSendReport(form: ReportForm, { onProgress, onUninstalled }: SendOptions) {
  const { appId, app, picked, feedback } = form
  const t = useText()
  const strings = useAppStrings()
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { pop, go } = useNavigation()
  const openHomeTab = useOpenHomeTab()
  const isMounted = useIsMounted()
  // A ref and not state: a new state value would reach the handlers only with the next render.
  const isStarted = useRef(false)

  // Resolves to true if the report may be sent. Of the dialog's answers only 'other' allows it,
  // and the app is then remembered as installed on another phone.
  async function confirmAppStillOnDevice(): Promise<boolean> {
    const elsewhere = scope.get(installedElsewhereApps)
    // Only a known absence is passed on as false. Otherwise it is undefined and not true, since an
    // app that isn't known to be missing isn't thereby proven to be installed.
    if (!app || !isMissingOnThisDevice(app, form.isMissingHere ? false : undefined, elsewhere)) return true
    const answer = await showAppGoneDialog(dialogs, app.name)
    if (answer === 'other') scope.set(installedElsewhereApps, addToStringSet(elsewhere, appId))
    if (answer === 'uninstalled') onUninstalled()
    return answer === 'other'
  }

  // Called at the moment of sending, so the typing stats run up to then. The release id goes along
  // only if form.provesRelease holds, the version in either case.
  const gatherReport = () => ({
    appId,
    appName: app?.name ?? '',
    images: picked.screenshots.map(({ file }) => file),
    comment: feedback.text,
    stats: feedback.stats(),
    releaseId: form.provesRelease ? app?.releaseId : undefined,
    releaseVersion: app?.releaseVersion,
  })

  async function sendAndWait(): Promise<void> {
    // Set inside the callback and read after it. It stays undefined if the submission doesn't
    // succeed, and then no result is shown.
    let outcome: Awaited<ReturnType<typeof submitReportWithSummary>> | undefined
    await form.runWithBusyFlag(async () => {
      const report = gatherReport()
      outcome = await submitReportWithSummary(report, strings, onProgress)
      // Reached only after a successful submission; a failure leaves the feedback unfinished and
      // an earlier failed report in the queue.
      feedback.finish()
      reportArrived(scope, report, outcome)
      clearFailedQueuedReport(appId)
    })
    // What had to be recorded is done by now, so a screen that is gone only misses the bonus, the
    // dialog and the pop.
    if (!outcome || !isMounted()) return
    showFeedbackBonus(outcome)
    await showReportResultDialog(dialogs, { ...outcome, isSuspect: outcome.result.suspect })
    pop()
  }

  async function sendAndGoOn(mode: 'home' | 'next'): Promise<void> {
    queueReportSubmission(scope, gatherReport())
    feedback.finish()
    // The loaded list may still show an app as untested while its report is uploading, so the
    // queue is asked as well.
    const skip = new Set([
      ...reportUploadQueue.get().filter(isOnItsWay).map((report) => report.appId),
      ...reportedTodayApps(),
    ])
    // A list that isn't loaded counts as empty. Then no next app is found, and the user lands on
    // the Today tab as with 'home'.
    const next = mode === 'next' ? await findNextTestableApp(scope.get(todayAppsProvider).data ?? [], appId, skip) : undefined
    if (!isMounted()) return
    if (!next) return openHomeTab('today')
    scope.set(homeTabProvider, 'today')
    scope.set(pendingTestAppProvider, next.id)
    // A rejected report leads to the report route even if the app isn't installed. Any other app
    // that isn't installed opens at its own page first.
    go(next.installedByMe || next.myReport?.status === 'rejected' ? appReportRoute(next.id) : appPagePath(next.id))
  }

  async function start(mode: SendMode): Promise<void> {
    if (picked.screenshots.length === 0) {
      showToast(t(
        'Cần ít nhất 1 ảnh chụp thao tác trong app', 'At least 1 screenshot of you using the app is required',
      ), { error: true })
      return
    }
    // The question may stay open for long, so the screen can be gone by the time it is answered.
    if (!(await confirmAppStillOnDevice()) || !isMounted()) return
    if (mode === 'wait') await sendAndWait()
    else await sendAndGoOn(mode)
  }

  // Two buttons can be pressed before the view is drawn again, and the first one may have handed the report on already.
  return async function sendReport(mode: SendMode): Promise<void> {
    // The ref knows only this screen's own start; the queue also knows a report handed on before
    // the screen was opened again.
    if (isStarted.current || isOnItsWay(queuedReportOf(appId))) return
    isStarted.current = true
    // Runs after a failed check or an error too, otherwise the buttons would stay dead until the
    // screen is opened anew.
    await start(mode).finally(() => { isStarted.current = false })
  }
}

/** The first of today's apps that the user may test and that this phone doesn't say it lacks. */
async function findNextTestableApp(
  todayApps: readonly AppListing[], currentAppId: string, skip: ReadonlySet<string>,
): Promise<AppListing | undefined> {
  // One app after another, in the order of the list: the phone is asked only about candidates, and
  // no further once one fits. Only a clear false rules an app out.
  for (const app of todayApps) {
    if (isNextTestableApp(app, currentAppId, skip) && (await isPackageInstalled(app.packageName)) !== false) return app
  }
  return undefined
}
