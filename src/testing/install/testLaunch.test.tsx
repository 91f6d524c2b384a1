/*
 * Runs the install and launch hooks against a faked phone and canned server answers, then checks
 * the version and launch-time functions directly. The hooks render nothing, so the tests judge
 * them by the toast shown, the paths opened, the procedures called and the phone methods asked.
 * `scope`, `answers`, `device` and the foreground listeners are rebuilt before each test. A test
 * sets the pending app in the scope first, then shows a page or form, lets it settle, and plays
 * the user's return with `comeBack`.
 */
import { cleanup, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { phone } from '#phone'
import { createScope, type Scope } from '../../backend/scope.ts'
import { AppPageProvider } from '../../catalogue/appPage.ts'
import type { JsonObject } from '../../core/json.ts'
import { type AppListing, parseAppListing } from '../../records/appListing.ts'
import { shownToast } from '../../ui/controls/toast.ts'
import { type Answers, callsOf, settle, type ShownView, showView } from '../../ui/testView.tsx'
import { useInstallForTesting, useTestLaunchCheck } from './installChecks.ts'
import { releaseUpdateStateOf } from './releaseUpdate.ts'
import { installedElsewhereApps, pendingTestAppProvider, recordTestLaunch, testLaunchTimes } from './testLaunch.ts'

let scope: Scope
let answers: Answers
let shown: ShownView
let device: Record<string, unknown>
let comeBack: () => void
const asked = vi.fn()
/**
 * Serves twice: as the server's answer for the app, and as the base of the record that `show`
 * hands to the hook.
 */
const detail: JsonObject = { id: 'a', name: 'Memo', status: 'active', package_name: 'com.memo' }

beforeEach(() => {
  scope = createScope()
  answers = { app_detail: detail }
  device = { isInstalled: false, openPlayStore: true, launchApp: true }
  // The answer is looked up at the time of the call, so a test can change `device` halfway and the
  // next question sees it. A method without an entry answers undefined.
  vi.spyOn(phone, 'callDevice').mockImplementation(async (method) => {
    asked(method)
    return device[method]
  })
  // A new set for each test, so a view of an earlier test can't react to `comeBack`. Unsubscribing
  // really removes the listener, which lets an unmounted view fall silent.
  const listeners = new Set<(isForeground: boolean) => void>()
  vi.spyOn(phone, 'onForegroundChange').mockImplementation((listener) => {
    listeners.add(listener)
    return () => void listeners.delete(listener)
  })
  comeBack = () => { for (const listener of listeners) listener(true) }
})

afterEach(() => {
  // `asked` lives as long as the module, so without this the counts of one test would run on into
  // the next.
  vi.clearAllMocks()
  vi.useRealTimers()
})

const countOf = (method: string) => asked.mock.calls.filter(([called]) => called === method).length

/**
 * The fields in `app` change just the record given to the hook. The server's answer stays `detail`
 * unless the test also sets `answers.app_detail`.
 */
function show(check: 'page' | 'form', app: JsonObject = {}) {
  const record = parseAppListing({ ...detail, ...app })
  const Checked = check === 'page' ? PageCheck : FormCheck
  shown = showView(<AppPageProvider appId="a"><Checked app={record} /></AppPageProvider>, { scope, answers })
}

function PageCheck({ app }: { app: AppListing }) {
  useInstallForTesting(app)
  return null
}

function FormCheck({ app }: { app: AppListing }) {
  useTestLaunchCheck(app.id, () => undefined)
  return null
}

describe('the page of an app that is to be tested', () => {
  it('opens the store once, asks again on each return, and goes on once the app is there', async () => {
    scope.set(pendingTestAppProvider, 'a')
    show('page')
    await settle()
    expect(shownToast.get()?.text).toContain('Memo isn’t on this device.')
    // Taking the toast away makes the next expectation prove that the return brought a new one,
    // not that the old one stayed.
    shownToast.set(undefined)
    comeBack()
    await settle()
    expect(shownToast.get()?.text).toContain('Memo isn’t on this device.')
    expect(countOf('openPlayStore')).toBe(1)

    device.isInstalled = true
    comeBack()
    await waitFor(() => expect(shown.opened).toEqual(['/apps/a/report']))
    expect(callsOf('mark_installed')).toEqual([{ p_app: 'a' }])
    // The pending app outlives the step to the report form, where the test goes on from the same
    // value.
    expect(scope.get(pendingTestAppProvider)).toBe('a')
  })

  // Each row holds the case, the fields laid over `detail`, the phone's answer to `isInstalled`
  // and the number of pages opened. Null is a phone that can't tell. The return after the first
  // settling shows that a row with 1 doesn't open the page a second time.
  it.each<[string, JsonObject, unknown, number]>([
    ['leads on without a question when the app is marked installed', { installed_by_me: true }, false, 1],
    ['leads on after a rejection', { my_report: { id: 'r', status: 'rejected' } }, false, 1],
    ['stops when the phone cannot tell', {}, null, 0],
    ['stops on the phone of the owner', { installed_by_me: true, same_device_as_owner: true }, true, 0],
  ])('%s', async (_case, app, installed, pushes) => {
    device.isInstalled = installed
    scope.set(pendingTestAppProvider, 'a')
    show('page', app)
    await settle()
    comeBack()
    await settle()
    expect(shown.opened).toHaveLength(pushes)
    expect(countOf('openPlayStore')).toBe(0)
  })

  it('does nothing by itself when nobody asked for the test', async () => {
    show('page')
    await settle()
    expect(asked).not.toHaveBeenCalled()
  })
})

describe('the report form', () => {
  it('opens the installed app, also when it was launched before the form', async () => {
    recordTestLaunch(scope, 'a')
    const first = scope.get(testLaunchTimes).get('a')
    device.isInstalled = true
    scope.set(pendingTestAppProvider, 'a')
    // Lets the clock move on, so that a launch recorded anew by the form would differ from `first`
    // and fail the comparison below.
    await new Promise((resolve) => setTimeout(resolve, 5))
    show('form')
    await settle()
    comeBack()
    await settle()
    expect(countOf('launchApp')).toBe(1)
    expect(scope.get(testLaunchTimes).get('a')).toEqual(first)
  })

  it('sends whoever lacks the announced release to the store', async () => {
    answers.app_detail = { ...detail, release_can_confirm: true, release_version: '2.0.1' }
    // Without a version code, an update time or a release date, the names alone decide: 1.9 is
    // lower than 2.0.1.
    Object.assign(device, { isInstalled: true, installedVersion: { versionName: '1.9' } })
    scope.set(pendingTestAppProvider, 'a')
    show('form')
    await settle()
    expect(shownToast.get()?.text).toContain('Memo has a new version.')
    expect([countOf('openPlayStore'), countOf('launchApp')]).toEqual([1, 0])
  })

  it('leaves an app alone that is tested on another phone, and stops when no store opens', async () => {
    scope.set(installedElsewhereApps, new Set(['a']))
    scope.set(pendingTestAppProvider, 'a')
    show('form')
    await settle()
    expect(asked).not.toHaveBeenCalled()
    // Unmounts the first form, so that only the second one answers to what follows.
    cleanup()

    // Refused as well, so that opening the address outside the app can't stand in for the store.
    vi.spyOn(phone, 'openExternally').mockResolvedValue(false)
    device.openPlayStore = false
    scope.set(installedElsewhereApps, new Set<string>())
    scope.set(pendingTestAppProvider, 'a')
    show('form')
    await settle()
    expect(shownToast.get()).toMatchObject({ error: true })
    // With the error gone, an empty toast after the return shows that the failed visit ended the
    // attempt instead of being repeated.
    shownToast.set(undefined)
    comeBack()
    await settle()
    expect(shownToast.get()).toBeUndefined()
  })
})

it('keeps the first launch of the day, and forgets those of earlier days', () => {
  // Only `Date` is faked; real timers keep running. The start is 02:00 on 4 July in Vietnam, and
  // the second launch at 02:30 still falls in the same quota day.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2025-07-03T19:00:00Z') })
  recordTestLaunch(scope, 'a')
  vi.setSystemTime(new Date('2025-07-03T19:30:00Z'))
  recordTestLaunch(scope, 'a')
  expect(scope.get(testLaunchTimes).get('a')).toEqual(new Date('2025-07-03T19:00:00Z'))
  // 3 o'clock in the morning in Vietnam.
  vi.setSystemTime(new Date('2025-07-03T20:00:00Z'))
  recordTestLaunch(scope, 'b')
  // By 03:00 the quota day has changed, so recording `b` drops `a` from the map.
  expect([...scope.get(testLaunchTimes).keys()]).toEqual(['b'])
  // A new scope has no launches in memory and must read the stored preference, which proves that
  // the pruned map was written too.
  expect([...createScope().get(testLaunchTimes).keys()]).toEqual(['b'])
})

const released = new Date('2025-07-03T12:00:00Z')
const minutesBefore = (minutes: number) => new Date(released.getTime() - minutes * 60_000)
// Code 7 reaches 5 but not 9, and the name 1.2 has two groups, so it isn't held against a single
// number. 2.1 counts as high as 2.1.0. For 1.1.9 against 1.2.0 the update time decides: 5 minutes
// before the release is within the ten minutes allowed, 20 is not. "summer" has no digits and no
// time is given, so there is no sign at all.
it.each([
  ['updated', '5', { versionName: '1.2', versionCode: 7 }],
  ['outdated', '9', { versionName: '1.2', versionCode: 7 }],
  ['updated', '2.1.0', { versionName: '2.1' }],
  ['outdated', '1.2.0', { versionName: '1.1.9', lastUpdateTime: minutesBefore(20) }],
  ['updated', '1.2.0', { versionName: '1.1.9', lastUpdateTime: minutesBefore(5) }],
  ['unknown', 'summer', { versionName: '1.0', versionCode: 3 }],
] as const)('a phone is %s for the release "%s" with %j', (state, version, installed) => {
  const unknown = { versionName: undefined, versionCode: undefined, lastUpdateTime: undefined }
  expect(releaseUpdateStateOf({ ...unknown, ...installed }, version, released)).toBe(state)
})
