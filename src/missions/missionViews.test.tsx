/*
 * Renders the mission page, the mission lists and the special missions section against canned
 * backend answers, then checks the text on screen and the calls that were made. Missions begin as
 * one of two base objects, and a case spreads its own fields over them. An answer may be a value
 * or a function, and some tests change it midway, which the next call then sees. Pictures,
 * compression and storage are replaced by spies where a test needs them, so it decides when a step
 * ends or fails.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react'
import { describe, expect, it, vi } from 'vitest'
import { phone } from '#phone'
import * as compression from '../backend/compression.ts'
import * as memberFiles from '../backend/memberFiles.ts'
import { ImageDecodeException } from '../core/appErrors.ts'
import { BackendError, NetworkError } from '../core/backendErrors.ts'
import { type Answers, callsOf, drag, press, sees, settle, showView, type } from '../ui/testView.tsx'
import { SpecialMissionsSection } from './HomeSections.tsx'
import { MissionsScreen } from './MissionsScreen.tsx'
import { MissionPage } from './testMissionPage.tsx'

/**
 * One of three places is taken and the viewer is not a member, since is_member is absent.
 */
const open = { id: 'm', title: 'Test the till', status: 'open', kind: 'daily', max_participants: 3, members_count: 1, reward_per_person: 40 }
/**
 * With my_max_reports at 1, a single accepted report finishes the mission; the streak cases raise
 * it to 3 together with streak_days.
 */
const joined = { ...open, is_member: true, join_block: 'joined', my_max_reports: 1 }
/**
 * Fields in json win because they are spread last. The id stays "m", the one MissionPage asks for.
 */
const detailOf = (json: object) => showView(<MissionPage />, { answers: { mission_detail: { ...joined, ...json } } })

const comeBack = 'Already submitted today — come back tomorrow.'
const isOver = 'The mission is over.'
const isAccepted = 'Your submission was accepted — you have finished this mission.'

describe('a member reads why nothing can be sent', () => {
  // The same progress can read differently by kind and status: one accepted report of one still
  // reads as accepted once a daily mission is finished, while a rating or a vote then reads as
  // over. The %j in the title prints the first column, the fields that make the case.
  it.each([
    [{ kind: 'streak', streak_days: 3, my_max_reports: 3, my_reports_done: 1, my_today: true }, comeBack],
    [{ kind: 'streak', streak_days: 3, my_max_reports: 3, my_failed: true }, /^Your streak is broken/],
    [{ kind: 'streak', streak_days: 3, my_max_reports: 3, my_reports_done: 2, my_pending: 1 }, /^All days submitted/],
    [{ my_pending: 1 }, 'Waiting for the owner to confirm.'],
    [{ my_reports_done: 1 }, isAccepted],
    [{ my_reports_done: 1, status: 'finished' }, isAccepted],
    [{ status: 'finished' }, isOver],
    [{ kind: 'rating', my_reports_done: 1 }, isAccepted],
    [{ kind: 'streak', streak_days: 3, my_max_reports: 3, my_reports_done: 3, status: 'running' }, isAccepted],
    [{ kind: 'rating', my_reports_done: 1, status: 'finished' }, isOver],
    [{ kind: 'ab', my_pending: 1, my_choice: 'a' }, /^Vote sent/],
    [{ kind: 'ab', my_reports_done: 1, my_choice: 'a', status: 'finished' }, isOver],
  ])('%j', async (json, text) => {
    detailOf({ can_submit: false, ...json })
    await screen.findByText(text)
  })

  it('from the notice of a pause alone', async () => {
    detailOf({ status: 'paused', can_submit: false })
    await screen.findByText('Mission paused')
    // Absence is checked after the pause notice has appeared; before the page has loaded these
    // texts would be missing anyway.
    for (const text of [comeBack, isOver, isAccepted]) expect(screen.queryByText(text)).toBeNull()
  })
})

it('keeps a vote that could not be sent, and sends it once more', async () => {
  // Read at the moment of each call, so clearing it later lets the same view succeed.
  let isOffline = true
  const answers: Answers = {
    mission_detail: { ...joined, kind: 'ab', can_submit: true },
    submit_mission_report: () => { if (isOffline) throw new NetworkError('offline') },
  }
  showView(<MissionPage />, { answers })
  fireEvent.click(await screen.findByRole('radio', { name: 'Option B' }))
  // The spaces at both ends must be gone from p_comment, because the form trims the note on its
  // way out.
  fireEvent.change(screen.getByLabelText('Notes'), { target: { value: ' Calmer colours ' } })
  // A vote's page has two buttons of this name, as the test of a picture on its way also expects;
  // the last one is used here.
  const button = screen.getAllByRole('button', { name: 'Send vote' }).at(-1) as HTMLElement
  fireEvent.click(button)
  await screen.findByText('No network connection')
  isOffline = false
  // Nothing is entered again: the form is cleared after a successful send, so choice and note
  // outlive the failure.
  fireEvent.click(button)
  await screen.findByText('Sent — waiting for the owner')
  const sent = { p_mission: 'm', p_comment: 'Calmer colours', p_images: [], p_choice: 'b' }
  // Each failure might have been a lost answer, so the call is made once more.
  expect(callsOf('submit_mission_report')).toEqual([sent, sent, sent])
})

it('makes pictures smaller when they are picked, no more than fit, and refuses what is none', async () => {
  const photo = { name: 'a.jpg', bytes: new Uint8Array([1, 1]) }
  // Twelve are handed over although a daily mission takes ten, so the form has to cut the surplus
  // itself.
  vi.spyOn(phone, 'pickPictures').mockResolvedValue(Array.from({ length: 12 }, () => photo))
  // The first picture of the first pick fails and every later compression succeeds.
  const compress = vi.spyOn(compression, 'compressImageForUpload').mockRejectedValueOnce(new ImageDecodeException())
    .mockResolvedValue(new Uint8Array([2]))
  detailOf({ can_submit: true, min_screens: 2 })
  await press('Add images')
  await sees('Could not pick an image: Could not read the image')
  // One unreadable picture keeps its whole pick out, even though the others could be compressed.
  // The 2 is min_screens, not the upper limit.
  expect(screen.getByText('0/2 images')).not.toBeNull()
  // Forgets the calls of the failed pick but keeps the successful result in place.
  compress.mockClear()
  await press('Add images')
  await screen.findByText('10/2 images')
  // Ten calls, not twelve: the surplus is dropped before compression, not after it.
  expect(compress.mock.calls).toEqual(Array.from({ length: 10 }, () => [photo.bytes, 2000, 92]))
})

it('leaves no picture behind that is still on its way into the form', async () => {
  vi.spyOn(phone, 'pickPictures').mockImplementation(async ({ onChosen }) => {
    onChosen?.()
    return [{ name: 'a.jpg', bytes: new Uint8Array([1]) }]
  })
  // Replaced on the next line at once, since a promise runs its executor when it is built. The
  // compression then hangs until the test calls finish.
  let finish = () => {}
  vi.spyOn(compression, 'compressImageForUpload').mockReturnValue(new Promise((resolve) => { finish = () => resolve(new Uint8Array([2])) }))
  vi.spyOn(memberFiles, 'storeProofScreenshot').mockResolvedValue({ path: 'me/1.jpg', url: '1.jpg' })
  detailOf({ kind: 'ab', can_submit: true })
  fireEvent.click(await screen.findByRole('radio', { name: 'Option B' }))
  const buttons = screen.getAllByRole('button', { name: 'Send vote' })
  expect(buttons).toHaveLength(2)
  await press('Add images')
  await settle()
  // Both buttons are tried while the picture is still being compressed; neither may send the vote
  // without it.
  for (const button of buttons) fireEvent.click(button)
  await settle()
  expect(callsOf('submit_mission_report')).toEqual([])
  finish()
  // Five is the limit for kinds other than daily and streak.
  await screen.findByText('1/5')
  await press('Send vote')
  await waitFor(() => expect(callsOf('submit_mission_report')).toMatchObject([{ p_images: [{ path: 'me/1.jpg' }] }]))
})

it('keeps a note through a pause of the mission', async () => {
  const { unmount } = detailOf({ can_submit: true, days_left: 2 })
  await type('Notes', 'The till opens')
  // The note has to come back from the draft on the phone, as the form's own state ends here.
  unmount()
  // Nine days go well past days_left of 2 but stay within the 180 days a note is kept. Just Date
  // is faked, so the timers that the queries wait on still run.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 9 * 86_400_000 })
  detailOf({ can_submit: true, days_left: 2 })
  expect((await screen.findByLabelText<HTMLTextAreaElement>('Notes')).value).toBe('The till opens')
  vi.useRealTimers()
})

describe('the lists', () => {
  it('close by a drag on their first page, not by one on the tabs', async () => {
    const back = vi.spyOn(window.history, 'back').mockReturnValue()
    showView(<MissionsScreen initialTab={undefined} />, { answers: { my_missions: [], open_missions: [] } })
    const page = await screen.findByText('No running missions')
    // The tab is dragged first, so that the single call counted below can come from the page
    // alone.
    drag(screen.getByRole('tab', { name: /^Created/ }), 60, 0)
    expect(back).not.toHaveBeenCalled()
    drag(page, 60, 0)
    expect(back).toHaveBeenCalledTimes(1)
  })

  it('are pulled to refresh once they are there', async () => {
    const answers: Answers = { open_missions: [], my_missions: () => { throw new BackendError({ message: 'No' }) } }
    showView(<MissionsScreen initialTab={undefined} />, { answers })
    const retry = await screen.findByRole('button', { name: 'Retry' })
    drag(retry, 0, 200)
    await settle()
    // The one call is the failed load; pulling on the error adds none.
    expect(callsOf('my_missions')).toHaveLength(1)
    answers.my_missions = []
    fireEvent.click(retry)
    drag(await screen.findByText('No running missions'), 0, 200)
    // Failed load, retry and pull make three.
    await waitFor(() => expect(callsOf('my_missions')).toHaveLength(3))
  })
})

it('shows all open missions among today’s apps, those to join, or the best one', async () => {
  // Mission 2 is joined already, and mission 3 pays 90 against 40 for the others, which makes it
  // the best one.
  const missions = [
    { ...open, id: '1', title: 'Mission 1' }, { ...joined, id: '2', title: 'Mission 2', my_pending: 1 },
    { ...open, id: '3', title: 'Mission 3', reward_per_person: 90 },
  ]
  showView(<SpecialMissionsSection />, { answers: { open_missions: missions } })
  const shown = () => screen.queryAllByText(/^Mission \d$/).map(({ textContent }) => Number(textContent?.slice(-1)))
  await waitFor(() => expect(shown()).toHaveLength(3))
  // Follows nextOpenFilter from "all": unjoined shows 1 and 3, none leaves the best one, 3, then
  // unjoined again and back to all. The second and fourth taps both start from unjoined and part
  // ways by the stored direction.
  for (const left of [[1, 3], [3], [1, 3], [1, 2, 3]]) {
    fireEvent.click(screen.getByText('Tap here'))
    await waitFor(() => expect(shown()).toEqual(left))
  }
})
