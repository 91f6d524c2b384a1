/*
 * Tests the reports screen from the outside: presses its buttons, answers its backend calls and
 * checks toasts, button states and the parameters sent. Each test sets the answers by call name
 * and then renders the screen in one mode. Where order matters, an answer is a promise settled by
 * hand, so that a check can be made between two events. The cases cover locking, a review that
 * came too late, a failed reply and paging.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { expect, it } from 'vitest'
import { NetworkError } from '../../core/backendErrors.ts'
import type { JsonObject } from '../../core/json.ts'
import { shownToast } from '../../ui/controls/toast.ts'
import { type Answers, callsOf, press, sees, settle, showView } from '../../ui/testView.tsx'
import { ReportsListScreen } from './ReportsListScreen.tsx'
import type { ReportList } from './reviewActions.ts'

/**
 * Shared by the tests: each one assigns it before calling show, which reads it at that moment.
 */
let answers: Answers
const show = (list: ReportList) => showView(<ReportsListScreen {...list} />, { answers })

/** A promise to settle by hand. */
function later<T>() {
  // These two only fill the gap for the compiler: the executor of a Promise runs at once and
  // replaces both before the function returns.
  let resolve: (value: T) => void = () => undefined
  let reject: (error: unknown) => void = () => undefined
  const promise = new Promise<T>((yes, no) => { [resolve, reject] = [yes, no] })
  // Settling inside act lets React apply the updates that follow, so after the await the checks
  // see the new screen.
  return { promise, resolve: (value: T) => act(async () => resolve(value)), reject: (error: unknown) => act(async () => reject(error)) }
}

/**
 * One name serves as report id, tester id and tester name, so a toast or a call that mentions An
 * can be traced to its report.
 */
const pending = (id: string): JsonObject => ({
  id, app_id: 'a', tester_id: id, tester_name: id, is_owner: true, can_review: true, can_reject: true, can_gift: true, prev_days: [],
})

it('locks each report until its own action has an answer and the list is new', async () => {
  // With a promise for each report they can be answered in reverse order: Bo fails first while An
  // still waits.
  const reviews = new Map([['An', later<JsonObject>()], ['Bo', later<JsonObject>()]])
  const refreshed = later<JsonObject[]>()
  answers = {
    // The first load answers at once, later ones wait for refreshed. This holds open the moment
    // between the answer to a review and the new list.
    owner_pending_reports: () => (callsOf('owner_pending_reports').length > 1 ? refreshed.promise : [pending('An'), pending('Bo')]),
    review_report: ({ p_report: id }) => reviews.get(String(id))?.promise,
  }
  show({ mode: 'inbox' })
  const accept = (place: number) => screen.getAllByRole<HTMLButtonElement>('button', { name: 'Accept' })[place]
  const areLocked = () => [accept(0)?.disabled, accept(1)?.disabled]
  await waitFor(() => expect(areLocked()).toEqual([false, false]))
  fireEvent.click(accept(0) as HTMLElement)
  fireEvent.click(accept(1) as HTMLElement)
  // A second press while Bo is locked must not send a review of its own; the list of calls checked
  // below would show it.
  fireEvent.click(accept(1) as HTMLElement)
  expect(areLocked()).toEqual([true, true])

  // Each request for Bo gets this same promise, so the repeat after the network error fails too
  // and Bo is unlocked.
  await reviews.get('Bo')?.reject(new NetworkError('offline'))
  await waitFor(() => expect(areLocked()).toEqual([true, false]))
  expect(shownToast.get()?.text).toBe('No network connection')

  await reviews.get('An')?.resolve({ tester_award: null, owner_bonus: 5 })
  expect(shownToast.get()?.text).toBe('Accepted An’s report. You got +5 points for reviewing the same day.')
  // An has its answer but stays locked, since the list on screen is still the old one.
  expect(areLocked()).toEqual([true, false])
  // What may only have lost its answer is asked once more.
  expect(callsOf('review_report').map(({ p_report: id }) => id)).toEqual(['An', 'Bo', 'Bo'])

  await refreshed.resolve([pending('Bo')])
  await waitFor(() => expect(screen.getAllByRole('button', { name: 'Accept' })).toHaveLength(1))
})

it('tells an owner who rejects a report that it was accepted meanwhile', async () => {
  answers = {
    owner_pending_reports: () => [pending('An')],
    // The answer says that nothing changed and that the status is accepted, so the toast must
    // report the earlier acceptance and not a rejection.
    review_report: () => ({ status: 'accepted', changed: false, tester_award: null, owner_bonus: 0 }),
  }
  show({ mode: 'inbox' })
  fireEvent.click(await screen.findByRole('button', { name: 'Reject' }))
  fireEvent.change(await screen.findByRole('textbox'), { target: { value: 'Another app' } })
  // The report behind the dialog has a Reject button as well, so the search is limited to the
  // dialog. The reason typed above is long enough to enable this one.
  fireEvent.click(within(screen.getByRole('dialog')).getByRole('button', { name: 'Reject' }))
  await waitFor(() => expect(shownToast.get()?.text).toBe('An’s report had already been accepted.'))
})

it('keeps a reply that could not be sent', async () => {
  answers = {
    owner_pending_reports: () => [pending('An')],
    reply_report: () => { throw new NetworkError('offline') },
  }
  show({ mode: 'inbox' })
  const openDialog = async () => {
    fireEvent.click(await screen.findByRole('button', { name: 'Reply' }))
    return screen.findByRole<HTMLTextAreaElement>('textbox')
  }
  // The outer spaces tell two texts apart: the trimmed one that is sent and the raw one that the
  // draft keeps.
  fireEvent.change(await openDialog(), { target: { value: ' Thank you ' } })
  fireEvent.click(screen.getByRole('button', { name: 'Send' }))
  await waitFor(() => expect(shownToast.get()?.text).toBe('No network connection'))
  expect(callsOf('reply_report')[0]).toEqual({ p_report: 'An', p_message: 'Thank you' })
  // The dialog must be gone before it is opened again; otherwise the text could come from the
  // field left open and not from the draft.
  await waitFor(() => expect(screen.queryByRole('textbox')).toBeNull())
  expect((await openDialog()).value).toBe(' Thank you ')
})

/**
 * Each report is one microsecond older than the one before: page(0, 50) ends at 900000 - 0 - 49 =
 * 899951. A JavaScript Date keeps only milliseconds and would lose such steps, so a cursor passed
 * through one would not match.
 */
const page = (first: number, count: number) => Array.from({ length: count }, (_, place) => ({
  id: `r${first + place}`, tester_id: 't', day: `day ${first + place}`, created_at: `2025-07-01T00:00:00.${900_000 - first - place}+00:00`,
}))

it('asks for older pages behind the last report, to the very moment, and drops one that comes after a reload', async () => {
  const older = [later<unknown>(), later<unknown>()]
  let asked = 0
  answers = {
    // Calls that name a tester get an empty list, a call without a cursor gets the newest 50, and
    // each call with a cursor takes the next promise from older.
    app_reports: ({ p_before: before, p_tester: tester }) => (tester !== undefined ? [] : before === undefined ? page(0, 50) : older[asked++]?.promise),
  }
  show({ mode: 'app', appId: 'a' })
  await press('Load older days')
  await older[0]?.resolve(page(50, 50))
  await sees('(100 reports loaded)')

  await press('Load older days')
  await press('Reload')
  await sees('(50 reports loaded)')
  // This page was asked for before the reload and arrives after it; adding its 3 reports would
  // make 53.
  await older[1]?.resolve(page(100, 3))
  await settle()
  expect(screen.getByText(/50 reports loaded/)).toBeTruthy()
  // Calls for the newest page have no cursor and vanish through the empty array. What remains is
  // the time of the last report loaded at each press: 899951 after 50 reports, 899901 after 100.
  const cursors = callsOf('app_reports').flatMap((parameters) => parameters?.p_before ?? [])
  expect(cursors).toEqual(['2025-07-01T00:00:00.899951+00:00', '2025-07-01T00:00:00.899901+00:00'])
})
