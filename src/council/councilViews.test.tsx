/*
 * Renders the council's screens, cards and dialogs against made-up backend answers, then checks
 * the texts shown and the procedure calls sent. The answers are keyed by procedure name, each a
 * plain value or a function that is run for the call, and `callsOf` gives the arguments of the
 * calls made so far. Several tests change an answer, or let it depend on earlier calls, after the
 * first load, so they must wait for the first content before they go on. Snake-case JSON goes
 * through the real parsers, so defaults for absent fields are tested too.
 */
import { act, fireEvent, screen, within } from '@testing-library/react'
import { describe, expect, it, vi } from 'vitest'
import { phone } from '#phone'
import { BackendError, NetworkError } from '../core/backendErrors.ts'
import { callsOf, showView } from '../ui/testView.tsx'
import { ChipInDialog } from './ChipInDialog.tsx'
import { CouncilBoardScreen } from './CouncilBoardScreen.tsx'
import { CouncilCaseScreen } from './CouncilCaseScreen.tsx'
import { CouncilEvidenceView } from './CouncilEvidenceView.tsx'
import { parseCouncilCaseDetail } from './councilCase.ts'
import { MissionDisputeEvidence } from './DisputeEvidence.tsx'
import { SupremeAppealCard } from './SupremeAppealCard.tsx'
import { VouchDetailScreen } from './VouchDetailScreen.tsx'

/**
 * Base case that the tests spread and override. It names neither `kind` nor `origin`, so it takes
 * the parser's defaults and is worded as a suspected duplicate.
 */
const open = { id: 'c1', app_name: 'Notes', tester_name: 'An', day: '2026-03-03', is_open: true, can_vote: true, votes_total: 3 }
const profile = { has_profile: true, id: 'me' }
/**
 * Rejects when no button or more than one matches, so awaiting it is a check in itself. Where a
 * dialog repeats a label of the page, the search has to be narrowed with `within`.
 */
const button = (name: string | RegExp) => screen.findByRole('button', { name })

it('tells whoever reads a case again that it failed, and keeps what it knew', async () => {
  // Held in a variable because the test swaps an answer while the view is already using the
  // object.
  const answers: Parameters<typeof showView>[1] = { answers: { council_case: open, my_status: profile } }
  showView(<CouncilCaseScreen caseId="c1" />, answers)
  // The first load must have ended before the answer is swapped, or that load would fail instead
  // of the reload.
  await button('Not duplicate')
  answers.answers!.council_case = () => { throw new BackendError({ message: 'Closed for today', code: 'P0001' }) }
  fireEvent.click(await button('Reload'))
  expect(await screen.findByText('Closed for today')).toBeDefined()
  // The vote button comes from the case loaded first, so finding it shows that the failed reload
  // didn't clear the screen.
  await button('Not duplicate')
})

describe('voting', () => {
  const production = { ...open, kind: 'production', my_vote: false, my_vote_note: 'Another app' }

  it('sends a note with a "Disagree" only, and tells of the vote also when the reload fails', async () => {
    const answers: Parameters<typeof showView>[1] = {
      answers: { council_case: production, cast_council_vote: { ...production, votes_total: 4 }, my_status: profile },
    }
    showView(<CouncilCaseScreen caseId="c1" />, answers)
    fireEvent.click(await button('Disagree'))
    const dialog = await screen.findByRole('dialog')
    const note = within(dialog).getByLabelText(/Reason/)
    // The note of the earlier vote is filled in, although that vote was for the other side
    // (`my_vote` is false).
    expect(note).toHaveProperty('value', 'Another app')
    fireEvent.change(note, { target: { value: '  ' } })
    // Replaced only now, with the case on screen and the dialog open, so that just the reload
    // after the vote fails.
    answers.answers!.council_case = () => { throw new BackendError({ message: 'gone' }) }
    fireEvent.click(within(dialog).getByRole('button', { name: 'Disagree' }))
    // The 4 can only come from the answer to the vote: the case was loaded with 3 votes and its
    // reload fails.
    expect(await screen.findByText('Vote recorded (4/7). You can change it before the case closes.')).toBeDefined()
    // The note of two blanks is not sent as text. `toEqual` ignores keys whose value is undefined,
    // so it doesn't tell an absent note from an undefined one.
    expect(callsOf('cast_council_vote')).toEqual([{ p_case: 'c1', p_duplicate: true }])
  })

  it('does nothing when it is cancelled, and shows why it was refused', async () => {
    showView(<CouncilCaseScreen caseId="c1" />, {
      answers: { council_case: open, my_status: profile, cast_council_vote: () => {
        // 12 required less 5 done gives the 7 apps in the message expected below.
        throw new BackendError({ message: 'quota_required', hint: 'quota_required', details: '{"required": 12, "done": 5, "action": "council"}' })
      } },
    })
    fireEvent.click(await button('Not duplicate'))
    fireEvent.click(within(await screen.findByRole('dialog')).getByRole('button', { name: 'Cancel' }))
    // Cancelling must send nothing. The answer above throws on every call, but a refused call
    // would still be listed here.
    expect(callsOf('cast_council_vote')).toEqual([])
    fireEvent.click(await button('Not duplicate'))
    // Page and dialog both have a "Not duplicate" button, hence the search inside the dialog.
    fireEvent.click(within(await screen.findByRole('dialog', { name: 'Vote "Not duplicate"?' })).getByRole('button', { name: 'Not duplicate' }))
    expect(await screen.findByText(/test 7 more apps today before you can vote/)).toBeDefined()
  })
})

it('groups what is to judge, and opens a case with its whole list', async () => {
  const cases = [
    { ...open, id: 'similar' }, { ...open, id: 'rejected', origin: 'owner_reject' }, { ...open, id: 'dispute', kind: 'mission' },
    { id: 'closed', verdict: 'ok', my_vote: true, my_vote_correct: false, app_name: 'Old' },
  ]
  const { navigation } = showView(<CouncilBoardScreen />, { answers: { council_cases_for_me: cases, my_status: profile, supreme_cases_for_me: [], bail_list: {} } })
  expect(await screen.findByText('Mission dispute (1)')).toBeDefined()
  // An owner's rejection is counted with the similar pictures here; only the mission has a group
  // of its own.
  expect(screen.getByText('Suspected duplicate (2)')).toBeDefined()
  expect(screen.getByRole('tab', { name: /Following/ }).textContent).toBe('Following0|1')
  expect(screen.queryByRole('button', { name: 'Supreme Council' })).toBeNull()
  // On screen the dispute comes first, though it is third in the answer, so index 1 is the case
  // "similar".
  fireEvent.click(screen.getAllByRole('button', { name: /Notes/ })[1] as HTMLElement)
  // The whole list goes along in the order shown, across both groups and without the closed case.
  expect(navigation.push).toHaveBeenCalledWith('/council/similar', ['dispute', 'similar', 'rejected'])
  fireEvent.click(screen.getByRole('tab', { name: /Following/ }))
  expect(await screen.findByText('You lost −5')).toBeDefined()
})

it('tells how a case ended when the answer to its closing got lost', async () => {
  showView(<CouncilBoardScreen />, { answers: {
    council_cases_for_me: [], admin_council_cases: [open], my_status: { ...profile, is_admin: true }, supreme_cases_for_me: [], bail_list: {},
    admin_close_council_case: () => {
      // The running call is already counted, so the first attempt sees a length of 1 and fails,
      // and the second sees 2 and succeeds.
      if (callsOf('admin_close_council_case').length === 1) throw new NetworkError('gone')
      return null
    },
    council_case: { ...open, is_open: false, verdict: 'ok' },
  } })
  fireEvent.click(await button('Admin'))
  // The open case is only in the administrator's list, as the user's own list is empty, so it has
  // to be switched on first.
  fireEvent.click(await screen.findByRole('menuitem', { name: 'Show all (admin)' }))
  fireEvent.click(screen.getByRole('tab', { name: /To judge/ }))
  fireEvent.click(await button('Close now (admin)'))
  fireEvent.click(await button('Close case'))
  expect(await screen.findByText('Verdict: Not duplicate')).toBeDefined()
  // Exactly one repeat. The repeated call returns null, so the verdict on screen has to come from
  // reading the case.
  expect(callsOf('admin_close_council_case')).toHaveLength(2)
})

describe('evidence', () => {
  // Text of neighbouring elements is joined without a space, which is why expected texts look like
  // "feedbackFine".
  const show = (json: object, showsRaw = false) => showView(
    <CouncilEvidenceView detail={parseCouncilCaseDetail({ id: 'c', day: '2026-03-03', ...json })} showsRaw={showsRaw} onShowRaw={vi.fn()} showsPairedCase />,
  ).container.textContent

  // The rows hold edge cases: a `ref_similarity` of 0 is shown as "0%" and not taken for missing,
  // " Fine " loses its blanks, and a reason of one blank counts as none given.
  it.each<[string, object, texts: string[], without: string[]]>([
    ['of a duplicate', { images: [{ flagged: true, url: 'a', ref_similarity: 0, similarity: 9 }], ref_images: [{ url: 'b' }], ref_day: '2026-03-01' },
      ['Side-by-side comparison', 'report of 01/03', '0%', 'No reference image'], ['All reference images', 'rejected because']],
    ['without a suspect picture', { images: [{ url: 'a' }, { url: 'b' }], ref_images: [{ url: 'a' }, { url: 'b' }], report_comment: ' Fine ' },
      ['Report screenshots (2)', 'All reference images (2)', 'Tester’s feedbackFine'], ['Side-by-side']],
    ['of a rejection', { origin: 'owner_reject', owner_name: 'Hoa', owner_reject_reason: ' ', pair_case_id: 'p', images_replaced: true },
      ['Owner Hoa rejected because(no reason given)', 'hasn’t submitted any other day', 'also flagged as possible duplicates', 'no longer stored'], ['Admin:']],
    ['for an administrator', { images: [{ url: 'a', raw_url: 'raw' }] }, ['Admin: show original images'], []],
  ])('%s', (_name, json, texts, without) => {
    const text = show(json)
    for (const part of texts) expect(text).toContain(part)
    for (const part of without) expect(text).not.toContain(part)
  })

  it('of a dispute has what was sent each day', () => {
    // Called several times in one test, so each call reads its own container and not the whole
    // document.
    const dispute = (json: object) => showView(<MissionDisputeEvidence detail={parseCouncilCaseDetail({ id: 'c', kind: 'mission', day: '2026-03-03', ...json })} />).container.textContent
    // With hardly any fields the view still has to say something: "?" for the owner's name and
    // "(no reason given)". The `.*` between the parts also checks their order.
    expect(dispute({})).toMatch(/loses 10 points.*The submission has no image\..*Owner \? rejected because\(no reason given\)/)
    expect(dispute({ mission_comment: 'Done', mission_min_screens: 2 })).toMatch(/at least 2 images · 0 words.*The tester saysDone/)
    expect(dispute({ mission_kind: 'ab', mission_min_screens: 2, mission_entries: [{ day: '2026-03-01', comment: 'One' }, { day: '2026-03-02', comment: 'Two' }] }))
      .toMatch(/An A\/B test vote.*Day 01\/03One.*Day 02\/03Two/)
  })
})

// A null text means that the card stays empty, as for a block on points when the user has no role
// in the case, or for a judge when an appeal is already filed.
it.each<[object, text: string | null]>([
  [{ can_file: false, block: 'points' }, null],
  [{ block: 'late', role: 'defendant' }, 'The time to appeal to the Supreme Council has passed.'],
  [{ block: 'points', role: 'judge', deposit: 6 }, 'You need 6 points to stake an appeal to the Supreme Council.'],
  [{ block: 'filed', role: 'judge' }, null],
  [{ can_file: true, supreme_id: 's', supreme_outcome: 'no_votes' }, 'Supreme Council kept the verdict'],
  [{ can_file: true, role: 'judge', deposit: 10, win: 10 }, 'Stake 10 points · win: stake back + 10 · lose: stake is gone'],
])('an appeal with %j says "%s"', async (supreme_appeal_info, text) => {
  showView(<SupremeAppealCard caseId="c" />, { answers: { supreme_appeal_info } })
  if (text !== null) expect(await screen.findByText(text)).toBeDefined()
  else {
    // Nothing will appear to wait for, so it waits for the call instead; without that the check
    // below could pass before the card had asked.
    await expect.poll(() => callsOf('supreme_appeal_info')).toHaveLength(1)
    expect(document.querySelector('h1, button, p')).toBeNull()
  }
})

// The rows fit a range from the smaller of `need` and `minMove` up to the balance: with 7 needed,
// 7 is enough despite a minimum of 10, while a balance of 5 can't reach the minimum at all.
it.each([
  [7, 10, 20, '7', true], [250, 10, 40, '41', false], [250, 10, 40, '9', false], [250, 10, 40, '10', true], [250, 10, 5, '5', false], [250, 10, 40, '', false],
])('a chip-in of up to %d, from %d on, with %d points: "%s" is valid: %s', (need, minMove, balance, text, isValid) => {
  const onClose = vi.fn()
  showView(<ChipInDialog need={need} minMove={minMove} balance={balance} onClose={onClose} />)
  fireEvent.change(screen.getByLabelText('Points'), { target: { value: text } })
  fireEvent.click(screen.getByRole('button', { name: 'Chip in points' }))
  expect(onClose.mock.calls).toEqual(isValid ? [[Number(text)]] : [])
  // An empty field is refused silently; the "Enter …" hint is for a wrong number only.
  expect(screen.queryByText(/^Enter /) !== null).toBe(!isValid && text !== '')
})

describe('a hammer', () => {
  const request = { id: 'v', user_id: 'u', display_name: 'Khoa', need: 250, start_need: 250 }
  const struck = { judge_block: 'judged', judge_block_text: 'You have struck' }
  // `me` is the user's standing before the blow, `later` the one after it. If `later` is left out,
  // the standing stays the same.
  const show = (me: object, later = me) => showView(<VouchDetailScreen requestId="v" />, {
    answers: {
      // A function, so that each load looks anew at whether `bail_judge` has been called.
      bail_detail: () => ({ case: request, moves: [], me: callsOf('bail_judge').length === 0 ? me : later }), bail_judge: request, bail_list: {},
      my_status: profile,
    },
  })
  // Presses the hammer for the given time. With `letGo` false the finger stays down, and the
  // caller has to lift it from the returned element.
  const hold = async (milliseconds: number, letGo = true) => {
    const hammer = await button('Blue hammer: lower the remaining points by 20%')
    // Set by the test, so that capturing the pointer works whether or not the test DOM has this
    // method.
    hammer.setPointerCapture = vi.fn()
    // Its frames come when the test wants them, however busy the machine is.
    vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'performance'] })
    fireEvent.pointerDown(hammer, { pointerId: 1 })
    // Inside `act`, so that the state changes made by the frames are rendered before the finger is
    // lifted.
    act(() => { vi.advanceTimersByTime(milliseconds) })
    if (letGo) fireEvent.pointerUp(hammer, { pointerId: 1 })
    // Gives what follows the release time to play on the faked clock, before real time returns. A
    // finger that isn't lifted is held for these 600 ms as well.
    act(() => { vi.advanceTimersByTime(600) })
    vi.useRealTimers()
    return hammer
  }

  it('strikes once its bar is full, and not when it is let go', async () => {
    const haptic = vi.spyOn(phone, 'giveHaptic')
    show({ council_rank: 2 })
    // 600 ms is too short to fill the bar and 1500 ms below is enough, so a changed channel time
    // has to stay between the two.
    await hold(600)
    expect(await screen.findByText(/until the channel bar is full/)).toBeDefined()
    expect(haptic.mock.calls).toEqual([['selectionClick']])
    expect(callsOf('bail_judge')).toEqual([])
    await hold(1500)
    expect(callsOf('bail_judge')).toEqual([{ p_case: 'v', p_up: false }])
    expect(await screen.findByText('Done — thank you!')).toBeDefined()
    // Counts only the heavy impact, since the holds give other haptics as well.
    await expect.poll(() => haptic.mock.calls.filter(([kind]) => kind === 'heavyImpact')).toHaveLength(1)
  })

  it('doesn’t refuse the finger that still holds it after the blow', async () => {
    show({ council_rank: 2 }, struck)
    const hammer = await hold(1500, false)
    expect(await screen.findByText('You have struck')).toBeDefined()
    fireEvent.pointerUp(hammer, { pointerId: 1 })
    // Lifting the finger after the blow must not bring up the refusal a second time.
    expect(screen.getAllByText('You have struck')).toHaveLength(1)
  })

  // For "not_top" the hammer has its own words and the server's "Only the top 3" is not what is
  // looked for; for "judged" the server's text is expected.
  it.each([
    [{ judge_block: 'not_top', judge_block_text: 'Only the top 3' }, 'Only Judges can wield the hammer'],
    [struck, 'You have struck'],
  ])('with %j only wobbles', async (me, text) => {
    show(me)
    await hold(0)
    expect((await screen.findAllByText(text)).length).toBeGreaterThan(0)
    expect(callsOf('bail_judge')).toEqual([])
  })
})

it('tells when a chip-in can’t be sent', async () => {
  showView(<VouchDetailScreen requestId="v" />, { answers: { bail_detail: () => { throw new NetworkError() }, bail_list: {} } })
  // `findByText` gives up after one second by default. The 20 seconds allowed here also need the
  // test's own limit raised above them, hence the 30 seconds below.
  expect(await screen.findByText('No network connection', undefined, { timeout: 20_000 })).toBeDefined()
}, 30_000)
