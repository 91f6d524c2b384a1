/*
 * Runs the background queue against a mocked upload whose promises each test settles by hand, and
 * looks at what is left in the queue, the drafts and the banner. These live in shared module
 * state, so `beforeEach` sets up the queue, the banner and the signed-in user anew. A test queues
 * a report, settles it through `end`, and then checks the outcome.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createScope } from '../../backend/scope.ts'
import { signedInUser } from '../../backend/session.ts'
import { appSettingsProvider, defaultAppSettings } from '../../backend/settings.ts'
import { BackendError, NetworkError } from '../../core/backendErrors.ts'
import { openPreferences } from '../../platform/preferences.ts'
import { shownBanner } from '../../ui/bannerMessage.ts'
import { queueReportSubmission, reportedTodayApps } from './backgroundReports.ts'
import { loadFeedbackDraft } from './feedbackDrafts.ts'
import { clearFailedQueuedReport, queuedReportOf, reportUploadQueue } from './reportQueue.ts'
import { type SubmitOutcome, submitReportWithSummary } from './reportUpload.ts'

// Only the upload is replaced; the queue, the drafts and the preferences are the real ones.
vi.mock('./reportUpload.ts', () => ({ submitReportWithSummary: vi.fn() }))

const scope = createScope()
const stats = { screen_ms: 0, typing_ms: 0, typed_chars: 4, pasted_chars: 0, paste_count: 0 }
const queue = (appId: string, comment = 'Nice') =>
  queueReportSubmission(scope, { appId, appName: `App ${appId}`, comment, images: [new Uint8Array(1)], stats })

/**
 * One entry for each upload, in the order in which they began: `settle[0]` ends the first.
 */
let settle: { resolve: (outcome: SubmitOutcome) => void; reject: (error: unknown) => void }[] = []
const outcome = { title: 'Sent', message: 'All well', result: {} } as SubmitOutcome
/**
 * The timer fires after the pending promise callbacks, so the code that follows the upload has run
 * before the test goes on.
 */
const end = async (act: () => void) => {
  act()
  await new Promise((done) => { setTimeout(done) })
}

beforeEach(async () => {
  settle = []
  reportUploadQueue.set([])
  shownBanner.set(undefined)
  signedInUser.set({ userId: 'u1', isAnonymous: false })
  scope.set(appSettingsProvider, { ...defaultAppSettings, locale: 'en' })
  // Drafts are read from the opened preferences, so this has to finish before a test queues
  // anything.
  await openPreferences()
  // The upload stays open until a test settles it, which keeps the report on its way as long as
  // needed.
  vi.mocked(submitReportWithSummary).mockImplementation(() => new Promise((resolve, reject) => { settle.push({ resolve, reject }) }))
})
// Forgets the counted calls; otherwise the first test's count of 2 would depend on which tests ran
// before it.
afterEach(() => void vi.clearAllMocks())

test('sends one report for each app at a time and drops a second one', async () => {
  queue('a')
  queue('a', 'Twice')
  queue('b')
  // No wait is needed: queueing reaches the upload before its first `await`. Three calls give two
  // uploads, as the second one for `a` is dropped.
  expect(submitReportWithSummary).toHaveBeenCalledTimes(2)
  expect(queuedReportOf('a')?.comment).toBe('Nice')
  await end(() => settle[0]?.resolve(outcome))
  expect(queuedReportOf('a')).toBeUndefined()
  expect(queuedReportOf('b')).toBeDefined()
  expect([...reportedTodayApps()]).toContain('a')
  expect(shownBanner.get()).toMatchObject({ title: 'Sent · App a', body: 'All well' })
})

test('a failed report waits with its words until it is sent again', async () => {
  // With this toggle off a plain success shows no banner, while a failure still does.
  scope.set(appSettingsProvider, { ...defaultAppSettings, locale: 'en', uiToggles: { dropAnimation: false } })
  queue('a')
  await end(() => settle[0]?.reject(new NetworkError('cut')))
  expect(queuedReportOf('a')).toMatchObject({ comment: 'Nice', error: 'No network connection' })
  expect(loadFeedbackDraft('a')).toMatchObject({ comment: 'Nice' })
  expect(shownBanner.get()).toMatchObject({ title: 'Could not send the report for App a', body: 'No network connection' })

  // Emptied here so that the last check proves that the success showed nothing.
  shownBanner.set(undefined)
  // A failed entry no longer blocks its app, so the new words take its place and a second upload
  // begins.
  queue('a', 'Better words')
  clearFailedQueuedReport('a') // It is on its way again.
  expect(queuedReportOf('a')).toMatchObject({ comment: 'Better words' })
  await end(() => settle[1]?.resolve(outcome))
  expect(queuedReportOf('a')).toBeUndefined()
  expect(loadFeedbackDraft('a')).toBeUndefined()
  expect(shownBanner.get()).toBeUndefined()
})

test('words that came too late for a reviewed report are there for the next one', async () => {
  queue('a', 'One more idea')
  // The upload succeeds here; only the addition to the report was refused.
  await end(() => settle[0]?.resolve({ ...outcome, result: { refusedAddition: new BackendError({ message: 'Reviewed' }) } as SubmitOutcome['result'] }))
  // 86,400,000 ms is one day. Only `Date` is faked, so real timers go on working, and the draft
  // must still load on the following day.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 })
  expect(loadFeedbackDraft('a')).toMatchObject({ comment: 'One more idea' })
  vi.useRealTimers()
})

test('what one member wrote never reaches the next one on the same phone', async () => {
  queue('a')
  await end(() => settle[0]?.reject(new NetworkError('cut')))
  signedInUser.set({ userId: 'u2', isAnonymous: false })
  expect(queuedReportOf('a')).toBeUndefined()
  expect(loadFeedbackDraft('a')).toBeUndefined()
  // The failed report of the first member doesn't block the second one on the same app, and it is
  // still there when the first returns.
  queue('a', 'Somebody else')
  signedInUser.set({ userId: 'u1', isAnonymous: false })
  expect(queuedReportOf('a')).toMatchObject({ comment: 'Nice' })
})
