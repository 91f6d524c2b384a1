import { atom } from 'jotai'
import { atomFamily } from 'jotai-family'
import { type Scope, useScope } from '../../backend/scope.ts'
import { writePreference } from '../../backend/settings.ts'
import { isInTodaysQuotaDay } from '../../core/formats.ts'
import { isObject, parseDateTimeOrNull } from '../../core/json.ts'
import { launchInstalledApp } from '../../platform/device.ts'
import { openedPreferences } from '../../platform/preferences.ts'
import type { AppListing } from '../../records/appListing.ts'
import { installStateProvider } from '../../records/appSources.ts'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'

/** The app whose test goes on by itself on the next page that is about it. */
export const pendingTestAppProvider = atom<string | undefined>(undefined)

/** Whether the package is on this phone, without the state of the question. None: not known yet, or the phone can't tell. */
export const installedHereProvider = atomFamily((packageName: string) =>
  atom((get): boolean | undefined => get(installStateProvider(packageName)).data))

/** Apps that the user tests on another phone; remembered until the application is started again. */
export const installedElsewhereApps = atom<ReadonlySet<string>>(new Set<string>())

type LaunchTimes = ReadonlyMap<string, Date>

const storedKey = 'test_launch_at'
const launches = atom<LaunchTimes | undefined>(undefined)

/** When each app was first opened for testing today. What was launched before may still be among them. */
export const testLaunchTimes = atom((get): LaunchTimes => get(launches) ?? storedLaunches())

function storedLaunches(): LaunchTimes {
  const stored = openedPreferences().get(storedKey)
  const times = Object.entries(isObject(stored) ? stored : {}).flatMap(([appId, text]) => {
    const time = parseDateTimeOrNull(text)
    return time ? [[appId, time] as const] : []
  })
  return todaysLaunches(new Map(times))
}

const todaysLaunches = (times: LaunchTimes) => new Map([...times].filter(([, time]) => isInTodaysQuotaDay(time)))

/** The launch that a countdown counts from. */
export function todaysLaunchOf(times: LaunchTimes, appId: string): Date | undefined {
  const time = times.get(appId)
  return time && isInTodaysQuotaDay(time) ? time : undefined
}

/** The first launch of the day stays: the test has been going on since then. */
export function recordTestLaunch(scope: Scope, appId: string): void {
  const times = scope.get(testLaunchTimes)
  if (todaysLaunchOf(times, appId)) return
  const next = todaysLaunches(times).set(appId, new Date())
  scope.set(launches, next)
  writePreference(storedKey, Object.fromEntries([...next].map(([id, time]) => [id, time.toISOString()])))
}

/** Opens an app on this phone, from where its test counts. False: it isn't there, and the user was told what to do. */
export function useLaunchForTesting() {
  const t = useText()
  const scope = useScope()
  const { showToast } = useToast()
  return async function launchForTesting(app: AppListing, onUninstalled: () => void): Promise<boolean> {
    if (await launchInstalledApp(app.packageName)) {
      recordTestLaunch(scope, app.id)
      return true
    }
    void scope.refresh(installStateProvider(app.packageName))
    if (app.installedByMe) {
      showToast(t(
        `Không thấy ${app.name} trên máy này. Đã gỡ thì bỏ đánh dấu, hoặc cài lại theo mục "Cách cài đặt".`,
        `${app.name} is not on this device. If you uninstalled it, unmark it, or reinstall via "How to install".`,
      ), { error: true, action: t('Đã gỡ', 'Uninstalled'), onAction: onUninstalled })
    } else {
      showToast(t(
        `Chưa cài ${app.name} trên máy này — cài theo mục "Cách cài đặt" bên dưới.`,
        `${app.name} isn’t installed on this device — install it via "How to install" below.`,
      ), { error: true })
    }
    return false
  }
}
