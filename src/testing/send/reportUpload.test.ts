/*
 * Sends reports through `submitReportWithSummary` with the backend, the uploads and the
 * fingerprints mocked, to check which calls go out, in what order, and what the tester is told
 * when one fails. `answers` holds the reply to each backend procedure; it is filled anew before
 * each test, and a test changes it between two sends to let the second go differently. The
 * module's memory of uploaded pictures is not reset, but it goes by file object, so new files from
 * `taken` count as new pictures.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { callProcedure } from '../../backend/client.ts'
import { requestUploadSlots } from '../../backend/uploads.ts'
import { BackendError, NetworkError } from '../../core/backendErrors.ts'
import { EnglishStrings } from '../../ui/strings.ts'
import { computeScreenshotFingerprint } from './fingerprint.ts'
import { type OnProgress, type ReportToSend, submitReportWithSummary } from './reportUpload.ts'

vi.mock('../../backend/client.ts', () => ({ callProcedure: vi.fn() }))
// Numbers start at 0 with every request, so the first picture of any new upload gets `url 0`. The
// test of lost answers relies on this to make a stored report match.
vi.mock('../../backend/uploads.ts', () => ({
  requestUploadSlots: vi.fn(async (files: unknown[]) => files.map((_, at) => ({ key: `key ${at}`, url: `url ${at}`, put_url: '' }))),
  putImageWithRetry: vi.fn(async (slot: object) => slot),
}))
// Runs each report at once. With the real turns, the second report of a test would wait out the
// distance to the first.
vi.mock('./reportTurns.ts', () => ({ inReportTurn: (send: () => unknown) => send() }))
// The rest of the module stays real, so the items that are sent are built by the real
// `reportImageItem`.
vi.mock(import('./fingerprint.ts'), async (original) => ({ ...(await original()), computeScreenshotFingerprint: vi.fn() }))

const hour = 3_600_000
/** Files of one byte, whose fingerprint says how many hours ago they were taken. */
const taken = (...hoursAgo: number[]) => hoursAgo.map((hours) => new Uint8Array([hours]))

const answers = new Map<string, unknown>()
const callsOf = (name: string) => vi.mocked(callProcedure).mock.calls.filter(([called]) => called === name).map(([, given]) => given)

beforeEach(() => {
  answers.clear()
  answers.set('submit_report', { id: 'r1', streak_day: 3, points: 10, feedback_bonus: 3 })
  vi.mocked(callProcedure).mockImplementation(async (name) => {
    // An `Error` is thrown, a function is called for its result, anything else is the answer
    // itself. A procedure without an entry answers `undefined`, which for the typing record means
    // that the result stays as it is.
    const answer = answers.get(name)
    if (answer instanceof Error) throw answer
    return typeof answer === 'function' ? answer() : answer
  })
  vi.mocked(computeScreenshotFingerprint).mockImplementation(async ([hours = 0]) => ({
    jpeg: new Uint8Array(), width: 1, height: 2, phash: '', dhash: '', phash2: '', dhash2: '', csig: '',
    takenAt: new Date(Date.now() - hours * hour),
  }))
})
afterEach(() => {
  // Forgets the calls but keeps the implementations, which the upload mocks need: theirs are given
  // just once, at the top.
  vi.clearAllMocks()
  vi.useRealTimers()
})

const stats = { screen_ms: 9, typing_ms: 8, typed_chars: 7, pasted_chars: 0, paste_count: 0 }
const report = (changes: Partial<ReportToSend> = {}): ReportToSend => ({ appId: 'a1', comment: '', images: taken(0), stats, ...changes })
const send = (changes?: Partial<ReportToSend>, onProgress: OnProgress = () => {}) =>
  submitReportWithSummary(report(changes), EnglishStrings, onProgress)

test('sends the pictures in their order and tells how far it is', async () => {
  const steps: string[] = []
  await send({ images: taken(0, 1, 2) }, ({ stage, done, total }) => steps.push(`${stage} ${done}/${total}`))
  expect(callsOf('submit_report')).toEqual([expect.objectContaining({
    p_app: 'a1', p_images: ['key 0', 'key 1', 'key 2'].map((id) => expect.objectContaining({ public_id: id })),
  })])
  // A stage reports its start and each finished picture but the last, hence 0 to 2 of 3. The full
  // count comes with `submitting`.
  expect(steps).toEqual([
    'preparing 0/3', 'preparing 1/3', 'preparing 2/3', 'uploading 0/3', 'uploading 1/3', 'uploading 2/3', 'submitting 3/3',
  ])
})

test('one picture older than a day stops the report before anything is uploaded', async () => {
  // The position counts from 1, so the picture of 25 hours ago is number 2.
  await expect(send({ images: taken(1, 25, 1, 1) })).rejects.toMatchObject({ name: 'ReportImageTooOld', number: 2 })
  expect(vi.mocked(computeScreenshotFingerprint).mock.calls.length).toBeLessThan(4)
  expect(requestUploadSlots).not.toHaveBeenCalled()
  expect(callsOf('submit_report')).toEqual([])
})

test('never sends a report twice by itself; sent again, it takes the uploaded pictures', async () => {
  const images = taken(0)
  answers.set('submit_report', new NetworkError('cut'))
  await expect(send({ images })).rejects.toThrow('cut')
  expect(callsOf('submit_report')).toHaveLength(1)
  answers.set('submit_report', { id: 'r1' })
  // The same file objects as before, so their uploads are found again and no new slots are
  // requested.
  await send({ images })
  expect(callsOf('submit_report')).toHaveLength(2)
  expect(requestUploadSlots).toHaveBeenCalledTimes(1)

  // Moves the clock alone by 25 hours. Remembered uploads skip the fingerprint, but their age is
  // still checked on every try.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 25 * hour })
  await expect(send({ images })).rejects.toMatchObject({ name: 'ReportImageTooOld', number: 1 })
})

test('a report whose answer got lost is found by its pictures, and gets what its tester added since', async () => {
  const failure = new BackendError({ message: 'You already reported on this app today.' })
  const answerWith = (url: string, comment?: string) => {
    answers.set('submit_report', failure)
    answers.set('app_detail', {
      id: 'a1', my_report: { id: 'r7', status: 'pending', streak_day: 4, points_awarded: 8, comment, images: [{ id: 'i1', url }] },
    })
  }
  // None of the sent pictures is in this report, so it is another one and the first failure is
  // passed on unchanged.
  answerWith('url of another report')
  await expect(send()).rejects.toBe(failure)
  answerWith('url 0', 'Good')
  // `url 0` matches, and ' Good' equals the stored comment once trimmed, so nothing is left to
  // add. The points are those of the stored report.
  expect(await send({ comment: ' Good' })).toMatchObject({ title: 'Report submitted', result: { id: 'r7', points: 8 } })
  expect(callsOf('record_report_typing')).toEqual([{ p_report: 'r7', p_stats: stats }])
  expect(callsOf('add_report_images')).toEqual([])

  // `url 0` is stored already; just the second picture goes out, along with the changed comment.
  await send({ comment: 'Good, but slow', images: taken(0, 1) })
  expect(callsOf('add_report_images')).toEqual([
    { p_report: 'r7', p_images: [expect.objectContaining({ url: 'url 1' })], p_comment: 'Good, but slow' },
  ])
  // After a broken connection nobody knows whether the addition arrived, so the whole send fails
  // and can be tried again.
  answers.set('add_report_images', new NetworkError('cut again'))
  await expect(send({ comment: 'Not lost' })).rejects.toThrow('cut again')
  // Reviewed meanwhile: it has arrived, but the new words haven't.
  const refusal = new BackendError({ message: 'You can only add to a report of today that awaits review.' })
  answers.set('add_report_images', refusal)
  expect(await send({ comment: 'Not lost' })).toMatchObject({ message: expect.stringContaining(refusal.message), result: { refusedAddition: refusal } })
  // A rejected report is there to be replaced, so finding its pictures doesn't turn the failed
  // send into a success.
  answers.set('app_detail', { id: 'a1', my_report: { id: 'r7', status: 'rejected', images: [{ id: 'i1', url: 'url 0' }] } })
  await expect(send()).rejects.toBe(failure)
})

test('feedback travels trimmed, with how it was typed; without words neither is sent', async () => {
  // More than the bonus of 3: the deduction is capped there, so 10 points become 7, the bonus 0,
  // and its line disappears from the message.
  answers.set('record_report_typing', { feedback_revoked: 5 })
  const { result, message } = await send({ comment: '  Good work \n' })
  expect(callsOf('submit_report')).toEqual([expect.objectContaining({ p_comment: 'Good work' })])
  expect(callsOf('record_report_typing')).toEqual([{ p_report: 'r1', p_stats: stats }])
  expect(result).toMatchObject({ points: 7, feedbackBonus: 0 })
  expect(message).toBe('Streak day 3 · +7 points (provisional, owner reviews within 24h).')

  vi.mocked(callProcedure).mockClear()
  await send({ comment: ' \n' })
  expect(callsOf('submit_report')).toEqual([expect.objectContaining({ p_comment: null })])
  expect(callsOf('record_report_typing')).toEqual([])
})

test('a report that is stored stays a success, whatever fails after it', async () => {
  vi.useFakeTimers()
  answers.set('record_report_typing', () => new Promise(() => {}))
  answers.set('confirm_release', new BackendError({ message: 'too late' }))
  const sent = send({ comment: 'Good', releaseId: 'v2', releaseVersion: '2.0' })
  // The typing record never answers and is given up after 6 seconds. Until then the confirmation
  // of the release isn't even asked for.
  await vi.advanceTimersByTimeAsync(6_000)
  expect((await sent).message).toBe([
    'Streak day 3 · +7 points (provisional, owner reviews within 24h).', 'Plus +3 points for detailed feedback.', '',
    'Could not confirm the new version: too late',
  ].join('\n'))
})

// The last number counts calls of `confirm_release`: a guest's report makes none. The third answer
// has neither streak nor points, so the defaults 1 and 0 show up in its message.
test.each([
  [{ guest: true, self: true }, 'Trial report recorded', /^Thank you! Guest reports earn 0 points/, 0],
  [{ self: true, over_full: true }, 'Self-test recorded', /^Self-test report for your own app: 0 points, [^\n]*$/, 1],
  [{ suspect: true, similarity: 91, over_full: true, quota_free: true }, 'Submitted — suspected duplicate',
    /^Streak day 1 · \+0 points [^\n]+\n\nThis app already had [^\n]+\nThis test doesn’t count [^\n]+\n\nScreenshot is 91% [^\n]+\n\nUpdate to version 2 confirmed: \+5 points\.$/, 1],
])('tells what became of %o', async (answer, title, message, confirmations) => {
  answers.set('submit_report', { id: 'r1', ...answer })
  // The rows with `self` say that the release was confirmed before, which yields no text about it.
  answers.set('confirm_release', { points: 5, already: 'self' in answer })
  expect(await send({ releaseId: 'v2', releaseVersion: '2' })).toMatchObject({ title, message: expect.stringMatching(message) })
  expect(callsOf('confirm_release')).toHaveLength(confirmations)
})
