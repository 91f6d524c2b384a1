/*
 * Runs the owner's flows from a tap to the backend calls they cause, with the backend, the storage
 * and the phone replaced. A test fills `answers`, starts a flow through a small button, answers
 * the dialogs by pressing their buttons, and then compares `events`, the shared log of calls and
 * file operations in the order they happened. The log, the answers and the scope are renewed
 * before each test.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { phone } from '#phone'
import { createScope, type Scope } from '../../backend/scope.ts'
import { signedInUser } from '../../backend/session.ts'
import { NotSignedInException } from '../../core/appErrors.ts'
import { BackendError, NetworkError } from '../../core/backendErrors.ts'
import { parseAppListing } from '../../records/appListing.ts'
import { shownToast } from '../../ui/controls/toast.ts'
import { type ShownView, showView } from '../../ui/testView.tsx'
import { AppPageProvider } from '../appPage.ts'
import { deleteApp } from './appStatus.ts'
import { useReopenAppWithFeeConfirm } from './MultiAppFeeDialog.tsx'
import { useAnnounceRelease } from './useAnnounceRelease.tsx'
import { useDeleteApp } from './useDeleteApp.ts'
import { useConfirmProductionResumeFee } from './useOwnerStatus.tsx'
import { useGroupProof } from './useProofs.tsx'

// Hands the bytes back as they came, so the one-byte picture used below needn't be a real image.
vi.mock('../../backend/compression.ts', () => ({ compressImageForUpload: async (bytes: Uint8Array) => bytes }))

/**
 * Procedure calls and storage operations share this one log, which is what lets a test check their
 * order.
 */
const events: unknown[] = []
/**
 * `remove` logs its paths and then fails on purpose: a deletion has to succeed even when the files
 * can't be removed.
 */
const bucket = {
  upload: vi.fn(async (path: string) => { events.push(['upload', path]); return { data: {}, error: null } }),
  remove: vi.fn(async (paths: string[]) => { events.push(['remove', ...paths]); throw new Error('no storage') }),
  getPublicUrl: (path: string) => ({ data: { publicUrl: `https://files/${path}` } }),
}
const client = { storage: { from: () => bucket } }
/** What the backend answers; a failure is thrown. */
let answers: Record<string, (parameters: Record<string, unknown>) => unknown>
let scope: Scope
let shown: ShownView

/**
 * Copies the entries of `answers` when it is called, so a test has to fill them before it calls
 * this or `start`; an answer added later isn't seen.
 */
const show = (view: ReactNode) => showView(view, {
  scope,
  client,
  answers: Object.fromEntries(Object.entries(answers).map(([name, answer]) => [name, (parameters: Record<string, unknown>) => {
    // Logged before the answer runs, so that a call which is refused counts as well.
    events.push([name, parameters])
    return answer(parameters)
  }])),
})

beforeEach(() => {
  // Emptied in place, since the mocks above hold on to this same array.
  events.length = 0
  answers = {}
  // A new scope also leaves behind the spy that one test puts on `fetch`.
  scope = createScope()
})

/**
 * The installed tester shows up in the question before deletion, and `production_at` serves the
 * test of the production fee.
 */
const app = parseAppListing({ id: 'a', name: 'Recipes', status: 'draft', install_count: 1, production_at: '2025-01-01T00:00:00Z' })

/** Starts a flow as a tap on an app's page does; the promise is that of the flow. */
function start<T>(useFlow: () => () => Promise<T>): Promise<T> {
  // Set by the click handler. The click is dispatched synchronously, so the promise is there right
  // after it, while the flow itself may still wait for a dialog that the test has to answer.
  let result: Promise<T> | undefined
  const Starter = () => {
    const flow = useFlow()
    return <button type="button" onClick={() => { result = flow() }}>start</button>
  }
  shown = show(<AppPageProvider appId="a"><Starter /></AppPageProvider>)
  fireEvent.click(screen.getByText('start'))
  if (!result) throw new Error('not started')
  return result
}
/**
 * Waits for the button, as a dialog may open only after a backend call has been answered.
 */
const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }))

describe('an app beside others', () => {
  // `details` is JSON within a string, the form that `parseMultiAppFee` insists on. The second app
  // costs 3 a day, yet 0 is due now.
  const refusal = new BackendError({ message: 'multi_app_fee_confirm', details: '{"due":0,"fees":[0,3],"running":1,"rank":2,"app_fee":3}' })
  const refuse = () => { throw refusal }
  const openings = () => events.map((event) => (event as unknown[])[1])

  it('opens with exactly the fee that its owner saw, also when nothing is due', async () => {
    // Refuses as long as the fee is absent, not when it is 0. A 0 that got lost on the way would
    // be refused again.
    answers.set_app_status = ({ p_fee_ack }) => (p_fee_ack === undefined ? refuse() : { id: 'a' })
    const reopened = start(() => { const reopen = useReopenAppWithFeeConfirm(); return () => reopen('a') })
    await screen.findByText('You are testing 1 app — this will be app #2, fee 3 pts/day.')
    screen.getByText('Daily total for 2 apps: 0 pts (app 1: free · app 2: 3 pts).')
    await press('Resume accepting testers')
    expect(await reopened).toBe(true)
    expect(openings()).toEqual([{ p_id: 'a', p_status: 'active' }, { p_id: 'a', p_status: 'active', p_fee_ack: 0 }])
  })

  it('stays closed when its owner declines', async () => {
    answers.set_app_status = refuse
    const reopened = start(() => { const reopen = useReopenAppWithFeeConfirm(); return () => reopen('a') })
    await press('Cancel')
    expect(await reopened).toBe(false)
    // The one event is the refused first attempt; declining sends nothing more.
    expect(events).toHaveLength(1)
  })

  it('passes a second refusal on', async () => {
    answers.set_app_status = refuse
    const reopened = start(() => { const reopen = useReopenAppWithFeeConfirm(); return () => reopen('a') })
    // The rejection can come while `press` is still awaited. This handler keeps it from being
    // reported as unhandled; the expectation below still sees it.
    reopened.catch(() => undefined)
    await press('Resume accepting testers')
    await expect(reopened).rejects.toBe(refusal)
  })
})

it('doesn’t open an app in production for a fee that can’t be read', async () => {
  // Makes reading the fee fail. The flow then has to answer false and show the error, not throw.
  vi.spyOn(scope, 'fetch').mockRejectedValue(new NetworkError())
  expect(await start(() => { const confirm = useConfirmProductionResumeFee(); return () => confirm(app) })).toBe(false)
  expect(shownToast.get()).toMatchObject({ text: 'No network connection', error: true })
})

describe('deleting an app', () => {
  it('removes its proofs after it, and leaves its page for the home when there is nothing beneath', async () => {
    answers.delete_app = () => ({ notified: 1 })
    const deleted = start(() => useDeleteApp(app))
    // Possible only after `start`, which creates `shown`, and early enough because the page is
    // left after the deletion.
    shown.navigation.canPop.mockReturnValue(false)
    await screen.findByText(/1 tester currently installed will be notified/)
    await press('Delete app')
    await act(() => deleted)
    // The procedure comes first: were it refused, the pictures must still be there. `remove` has
    // failed here, and the message below appears all the same.
    expect(events).toEqual([['delete_app', { p_app: 'a' }], ['remove', 'me/a.jpg', 'me/completion_a.jpg']])
    expect(shownToast.get()?.text).toBe('App deleted · notified 1 tester')
    expect(shown.navigation.go).toHaveBeenCalledWith('/')
  })

  it('touches nothing when it is refused, or when nobody is signed in', async () => {
    answers.delete_app = () => { throw new NetworkError() }
    // Renders no flow; it puts the client and the answers in place for the direct calls of
    // `deleteApp`.
    show(null)
    await expect(deleteApp('a')).rejects.toThrow(NetworkError)
    signedInUser.set(undefined)
    await expect(deleteApp('a')).rejects.toThrow(NotSignedInException)
    // Just the call that failed on the network: no files were removed after it, and without a user
    // `memberId` throws before anything is sent.
    expect(events).toHaveLength(1)
  })
})

describe('the screenshot of the Google Group', () => {
  const send = async (recognise: () => Promise<string>) => {
    answers.submit_app_group_proof = () => null
    answers.app_detail = () => ({ id: 'a', status: 'active' })
    vi.spyOn(phone, 'pickPictures').mockResolvedValue([{ name: 'shot.jpg', bytes: new Uint8Array([1]) }])
    vi.spyOn(phone, 'recogniseText').mockImplementation(recognise)
    const sent = start(() => useGroupProof('a'))
    await press('Choose a screenshot')
    return sent
  }
  // The parameters of the first proof sent, or undefined if none was.
  const proof = () => events.flatMap((event) => ((event as unknown[])[0] === 'submit_app_group_proof' ? [(event as unknown[])[1]] : []))[0]

  // A failing recogniser doesn't block the owner: the proof goes out without an administrator
  // being asked, but with `p_ocr_ok` false.
  it.each([
    ['shows the group', async () => 'Testers: quorvel-testers', true],
    ['can’t be read on this phone', async () => { throw new Error('no recogniser') }, false],
  ])('is sent when it %s', async (_, recognise, ocrOk) => {
    await send(recognise)
    expect(proof()).toEqual({
      p_app: 'a', p_image_url: expect.stringMatching(/^https:\/\/files\/me\/a\.jpg\?v=\d+$/), p_public_id: 'me/a.jpg',
      p_manual: false, p_ocr_ok: ocrOk,
    })
  })

  it('goes to an administrator when the owner insists on it', async () => {
    const sent = send(async () => 'a holiday picture')
    await screen.findByText('Wrong screenshot')
    // Nothing has been uploaded or sent while the owner still decides what to do about the
    // picture.
    expect(events).toEqual([])
    await press('Ask admin to review')
    await act(() => sent)
    expect(proof()).toMatchObject({ p_manual: true, p_ocr_ok: false })
  })
})

// The spaces around 2.0 tell the two values apart: the backend gets the trimmed one, the reopened
// dialog shows the text as typed.
it('keeps what was typed about a release that couldn’t be announced', async () => {
  answers.announce_release = () => { throw new NetworkError() }
  const announced = start(() => useAnnounceRelease(app))
  fireEvent.change(await screen.findByLabelText('Version name (versionName)'), { target: { value: ' 2.0 ' } })
  await press('Announce release')
  await act(() => announced)
  expect(events[0]).toEqual(['announce_release', { p_app: 'a', p_version: '2.0', p_note: null }])
  // Taps the same mounted button again, because the draft lives in a ref of that component.
  fireEvent.click(screen.getByText('start'))
  // Takes the last field, in case that of the first dialog is still in the document.
  await waitFor(() => expect(screen.getAllByLabelText<HTMLInputElement>('Version name (versionName)').at(-1)?.value).toBe(' 2.0 '))
})
