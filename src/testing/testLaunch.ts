import { atom } from 'jotai'
import { type Scope } from '../backend/scope.ts'
import { writePreference } from '../backend/settings.ts'
import { installStateProvider } from '../catalogue/appSources.ts'
import { atomFamily } from 'jotai-family'
import { isInTodaysQuotaDay } from '../core/formats.ts'
import { isObject, parseDateTimeOrNull } from '../core/json.ts'
import { openedPreferences } from '../platform/preferences.ts'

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
