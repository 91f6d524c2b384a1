/*
 * Carries the wish to test an app over trips to the store and from one page to the next. The wish
 * is the app's id in pendingTestAppProvider: a page whose id matches it arms useCheckUntilDone,
 * and a page opened without it checks nothing. The app's page makes sure of the installation, then
 * sets the id again and opens the report form, whose own check launches the app. The id must
 * therefore be set before the navigation.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { phone } from '#phone'
import { consumeIfMatches } from '../../backend/consumeIfMatches.ts'
import { useScope } from '../../backend/scope.ts'
import { isPackageInstalled } from '../../platform/device.ts'
import type { AppListing } from '../../records/appListing.ts'
import { appReportRoute } from '../../records/appRules.ts'
import { appDetailProvider, installStateProvider } from '../../records/appSources.ts'
import { useToast } from '../../ui/controls/toast.ts'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { useIsMounted } from '../../ui/useIsMounted.ts'
import { useConfirmInstalled, useStoreVisit } from './installedMark.ts'
import { checkReleaseUpdate } from './releaseUpdate.ts'
import { installedElsewhereApps, pendingTestAppProvider, testLaunchTimes, useLaunchForTesting } from './testLaunch.ts'

/** "again": on the next return to the application. */
type Outcome = 'done' | 'again'

/**
 * For a page that was opened to test its app: checks at once, and again on each return to the application until the
 * check is done. Only the first run may open the store, or nobody would get back from there.
 */
function useCheckUntilDone(appId: string, check: (isFirstRun: boolean) => Promise<Outcome>): void {
  const scope = useScope()
  // A ref, since changes here need no render. isArmed says that a check is still owed, isRunning
  // that one is under way.
  const state = useRef({ isArmed: false, isRunning: false })
  // An effect event sees the values of the latest render, so the check works with the current app
  // although the effect below doesn't depend on it.
  const run = useEffectEvent(async (isFirstRun: boolean) => {
    const { current } = state
    // A return during a running check is dropped, not queued, so two checks can't both open
    // something.
    if (!current.isArmed || current.isRunning) return
    current.isRunning = true
    try {
      // If the check throws, this assignment is skipped and isArmed stays true, so the next return
      // tries again.
      current.isArmed = (await check(isFirstRun)) === 'again'
    } finally {
      current.isRunning = false
    }
  })
  useEffect(() => {
    if (!consumeIfMatches(scope, pendingTestAppProvider, appId)) return
    state.current.isArmed = true
    void run(true)
    // The function that ends the listening is returned as the effect's cleanup.
    return phone.onForegroundChange((isForeground) => { if (isForeground) void run(false) })
  }, [appId, scope])
}

function useNotInstalledHint() {
  const t = useText()
  return ({ name }: AppListing) => t(
    `Chưa có ${name} trên máy. Bấm Cài đặt trong Google Play, cài xong quay lại đây là tự mở app để test nha.`,
    `${name} isn’t on this device. Tap Install in Google Play — when it’s done, come back here and it opens for testing automatically.`,
  )
}

/** On an app's page: sees to it that the app is installed and marked so, then opens the report form. */
export function useInstallForTesting(app: AppListing): void {
  const scope = useScope()
  const { push } = useNavigation()
  const { showToast } = useToast()
  const isMounted = useIsMounted()
  const visitStore = useStoreVisit()
  const confirmInstalled = useConfirmInstalled(app)
  const notInstalledHint = useNotInstalledHint()

  useCheckUntilDone(app.id, async function recheckInstallForTesting(mayOpenStore) {
    if (app.status !== 'active' || app.sameDeviceAsOwner || app.blockedByMe) return 'done'
    // With the installed mark or a rejected report the phone isn't asked, and the form opens
    // directly.
    if (!app.installedByMe && app.myReport?.status !== 'rejected') {
      const installed = await isPackageInstalled(app.packageName)
      // Undefined is not a no: the phone gave no answer, so the user isn't sent to the store on a
      // guess.
      if (!isMounted() || installed === undefined) return 'done'
      if (!installed) {
        if (!mayOpenStore) showToast(notInstalledHint(app))
        else if (!(await visitStore(app.packageName, notInstalledHint(app)))) return 'done'
        return 'again'
      }
      // The user may have left the page during the wait, and must not be pulled to the form then.
      if (!(await confirmInstalled()) || !isMounted()) return 'done'
    }
    scope.set(pendingTestAppProvider, app.id)
    void push(appReportRoute(app.id))
    return 'done'
  })
}

/** On the report form: sees to it that the app is installed in its announced release, then opens it for testing. */
export function useTestLaunchCheck(appId: string, onUninstalled: () => void): void {
  const t = useText()
  const scope = useScope()
  const { showToast } = useToast()
  const isMounted = useIsMounted()
  const visitStore = useStoreVisit()
  const launchForTesting = useLaunchForTesting()
  const notInstalledHint = useNotInstalledHint()
  // The initialiser runs once, so this stays the time of the first render.
  const [openedAt] = useState(() => new Date())

  useCheckUntilDone(appId, async function recheckTestLaunch(mayOpenStore) {
    const app = await scope.fetch(appDetailProvider(appId)).catch(() => undefined)
    if (!app || !isMounted()) return 'done'
    const launchedAt = scope.get(testLaunchTimes).get(appId)
    // Only a launch since the form was opened settles the matter. With the form opened at 10:00, a
    // launch at 10:05 ends the check and one at 9:50 doesn't.
    if (launchedAt && launchedAt > openedAt) return 'done'
    if (scope.get(installedElsewhereApps).has(appId)) return 'done'
    const installed = await isPackageInstalled(app.packageName)
    if (!isMounted() || installed === undefined) return 'done'
    // The release is looked up only for an installed app whose release can be confirmed; in other
    // cases it can't count as outdated.
    const isOutdated = installed && app.releaseCanConfirm
      && (await checkReleaseUpdate(app.releaseVersion, app.packageName, app.releasedAt)).state === 'outdated'
    if (!isMounted()) return 'done'
    // After a return the app may have been installed or updated, so the shared install state is
    // read again. Nothing below needs it, hence no await.
    if (!mayOpenStore) void scope.refresh(installStateProvider(app.packageName))
    if (installed && !isOutdated) {
      await launchForTesting(app, onUninstalled)
      return 'done'
    }
    const hint = isOutdated
      ? t(
        `${app.name} có bản mới. Bấm Cập nhật trong Google Play, xong quay lại đây là tự mở app để test nha.`,
        `${app.name} has a new version. Tap Update in Google Play — when it’s done, come back here and it opens for testing automatically.`,
      )
      : notInstalledHint(app)
    // On a return the hint is only shown. On the first run it goes along to the store, and a visit
    // that fails ends the check.
    if (!mayOpenStore) showToast(hint)
    else if (!(await visitStore(app.packageName, hint))) return 'done'
    return 'again'
  })
}
