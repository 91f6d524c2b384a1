/*
 * Drives the detail page of one group against canned server answers: a forming self-run group
 * under its leader, a running group with votes, a removed member's view, and rating after the end.
 * Each test overrides a shared group with three member rows, presses through the dialogs as a user
 * would, and then checks the visible texts and the recorded procedure calls. Where an action has
 * to show up in the next read, the answer is a function over a mutable variable. A press with -1
 * takes the last match, the confirming button of the dialog that the press before it opened.
 */
import { cleanup, fireEvent, screen, within } from '@testing-library/react'
import { describe, expect, it, vi } from 'vitest'
import { phone } from '#phone'
import { BackendError } from '../core/backendErrors.ts'
import { shownToast } from '../ui/controls/toast.ts'
import { type Answers, callsOf, press, sees, showView, type } from '../ui/testView.tsx'
import { GroupDetailScreen } from './GroupDetailScreen.tsx'

/**
 * The id is the name in lower case, so "Gamma" is expected later as /apps/gamma and "Beta" as
 * p_app "beta".
 */
const app = (name: string) => ({ id: name.toLowerCase(), name })
const me = { user_id: 'me', is_me: true, display_name: 'Linh', app: app('Alpha'), is_leader: true }
const minh = { user_id: 'minh', display_name: 'Minh', app: app('Beta') }
/**
 * Her row stays in the answer although she left, so three rows make "Members (2)". She has no app
 * unless a test gives her one.
 */
const mai = { user_id: 'mai', display_name: 'Mai', left_at: '2025-07-01T00:00:00Z', kicked_at: '2025-07-01T00:00:00Z', kick_reason: 'Never came' }
const group = { id: 'g1', seq: 4, kind: 'custom', title: 'Friends', status: 'forming', size: 4, member_count: 2, is_leader: true }

/**
 * Fields in detail replace single fields of the default answer. The answers are spread last, so a
 * test can also replace group_detail as a whole, with a function for instance.
 */
const show = (detail: object, answers: Answers = {}) => showView(<GroupDetailScreen groupId="g1" />, {
  answers: { group_detail: { group, members: [me, minh, mai], is_leader: true, ...detail }, ...answers },
})

describe('the leader of a self-run group', () => {
  it('starts it with empty seats, which are paid back', async () => {
    show({}, { custom_group_start: { refund: 70 } })
    await press('Reload')
    // The first call comes from opening the page, the second from Reload.
    await expect.poll(() => callsOf('group_detail').length).toBe(2)
    await press('Start now')
    // The 70 agrees with seatFeeRange(4, 2, 10): the empty seats three and four cost 3 + 4 = 7
    // steps of 10 points.
    await sees('The group starts with 2/4 members. 70 points for empty seats are refunded.')
    await press('Start now', -1)
    await sees('Group started · 70 points refunded')
  })

  it('sees at once who is left when others had to make room and too few stayed', async () => {
    // Kept in a variable because the refused start below changes it, and the next read must return
    // what is left.
    const detail = { group, members: [me, minh], is_leader: true }
    const answers: Answers = {
      group_detail: () => detail,
      // The refusal arrives as an ordinary answer with an error field, not as an exception, and
      // the members have changed by then all the same.
      custom_group_start: () => { detail.members = [me]; return { error: 'group_need_two' } },
    }
    show({}, answers)
    await press('Start now')
    await sees('The group starts with 2/4 members.')
    await press('Start now', -1)
    // The count can only drop from 2 to 1 if the page reads the group again after a refusal too.
    await sees('Members (1)')
    expect(shownToast.get()).toMatchObject({ text: 'At least 2 members are needed to start' })
  })

  it('is promised nothing back for a group that somebody else paid', async () => {
    // An explicit 0 wins over the price of the empty seats, which gave 70 for the same group in
    // the first test.
    show({ group: { ...group, refund_if_cancel: 0 } })
    await press('Start now')
    await sees('The group starts with 2/4 members. 0 points for empty seats are refunded.')
  })

  it('removes somebody with a reason, and neither himself nor who has left', async () => {
    show({})
    await sees('Members (2)')
    // Three rows but one button: the leader's own row has none, nor has Mai's, who already left.
    expect(screen.getAllByRole('button', { name: 'Kick' })).toHaveLength(1)
    expect(screen.getByText('Kicked')).toBeDefined()
    // Trimmed, the first reason has only two letters and is refused before anything is sent. The
    // single recorded call at the end proves that.
    for (const reason of [' ab ', 'Never answers']) {
      await press('Kick')
      await type('Reason (required)', reason)
      await press('Kick', -1)
      if (reason === ' ab ') await sees('Please give a reason')
    }
    await sees('Kicked Minh')
    expect(callsOf('custom_group_kick')).toEqual([{ p_group: 'g1', p_user: 'minh', p_reason: 'Never answers' }])
  })

  it('invites by a link, removes the password, and cancels for what the day still gives back', async () => {
    // Stands in for the phone's clipboard, so that the copied invitation can be compared word for
    // word.
    const copyText = vi.spyOn(phone, 'copyText').mockResolvedValue()
    show({ group: { ...group, has_password: true, refund_if_cancel: 185 } }, { custom_group_cancel: { refund: 185 } })
    await press('Invite')
    // The reader sees the group's seq, 4, while the address carries its id, g1.
    expect(copyText).toHaveBeenCalledWith('Join my group #4 on Quorvel: quorvel://group/g1')
    await press('Password')
    await type('Password (optional)', '   ')
    await press('Save')
    await sees('Password removed')
    // Blanks count as no password, and null is what tells the server to remove the present one.
    expect(callsOf('custom_group_set_password')).toEqual([{ p_group: 'g1', p_new: null }])
    await press('Cancel group')
    await sees('Cancelling today refunds 185 points (1/7 lost per day).')
    await press('Cancel group', -1)
    await sees('Group cancelled · 185 points refunded')
  })

  it('has no tools once the group has ended, nor alone in it a start', async () => {
    show({ members: [me] })
    expect((await screen.findByRole('button', { name: 'Start now' })).hasAttribute('disabled')).toBe(true)
    await sees('At least 2 members are needed to start')
    // The first page stays mounted beside this one. The single "Leader tools" heading found below
    // is therefore the forming group's, and the dissolved group adds none.
    show({ group: { ...group, status: 'dissolved' } })
    await sees('Dissolved')
    expect(screen.getAllByText('Leader tools')).toHaveLength(1)
  })
})

describe('a running group', () => {
  // Only the counts say 15; the member rows are still the three defaults. Texts about the whole
  // group must therefore take member_count and not the length of the list.
  const running = { group: { ...group, kind: 'std', status: 'active', day_index: 3, total_days: 15, member_count: 15 }, can_open_vote: true, is_leader: false }

  it('is voted about: opened with a reason, decided by the majority of all', async () => {
    show(running, { open_group_vote: { result: 'passed' } })
    await press('Open')
    await sees('A majority of the whole group (15 people) must agree within 48 hours.')
    await type('Reason (optional)', '  ')
    await press('Open vote')
    await sees('Vote opened')
    // A reason is optional here, unlike for a kick, so blanks are sent as null.
    expect(callsOf('open_group_vote')).toEqual([{ p_group: 'g1', p_reason: null }])
  })

  it('shows an open vote with the own ballot, which can be changed, and the closed ones', async () => {
    // A vote without a result is the open one, so v2 gets the buttons and v1 is listed as closed.
    show({
      ...running, votes: [
        { id: 'v2', reason: 'Nobody tests', agree: 1, disagree: 2, my_ballot: false },
        { id: 'v1', result: 'failed', agree: 3, disagree: 9 },
      ],
    }, { cast_group_vote: { result: 'failed' } })
    // The vote carries no opened_by_name, hence the general "A member".
    await sees('A member: Nobody tests')
    // votesNeeded(15) is floor(7.5) + 1 = 8, counted from the whole group and not from the three
    // ballots cast.
    expect(screen.getByText('Needs 8/15')).toBeDefined()
    expect(screen.getByText(/^Failed · 3 agree \/ 9 disagree/)).toBeDefined()
    // A ballot of false is a vote against, not a missing one; the button to agree stays usable
    // beside it.
    expect(screen.getByRole('button', { name: 'Disagreed' })).toBeDefined()
    await press('Agree to dissolve')
    await sees('The vote failed; the group continues.')
    expect(callsOf('cast_group_vote')).toEqual([{ p_vote: 'v2', p_agree: true }])
  })

  it('tells of each member first what the user has to do', async () => {
    // One row for each case: the user's own progress, tested today, installed but not tested, not
    // installed with a paused app, and no app at all.
    const members = [
      { ...me, done_today: 1, required_today: 3 }, { ...minh, installed_by_me: true, tested_by_me_today: true },
      { user_id: 'b', display_name: 'Bo', app: app('Gamma'), installed_by_me: true, penalized: true },
      { user_id: 'c', display_name: 'Chi', app: { ...app('Delta'), status: 'draft' } }, { user_id: 'd', display_name: 'Dung' },
    ]
    const { opened } = show({ ...running, members })
    await sees('Dung')
    // A name can stand on the page more than once. The last place is taken as the member's own
    // row, and the text of its parent includes the chips.
    const chips = ['Linh', 'Minh', 'Bo', 'Chi', 'Dung'].map((name) => screen.getAllByText(name).at(-1)?.parentElement?.textContent)
    expect(chips).toEqual([
      expect.stringContaining('1/3'), expect.stringContaining('Tested'), expect.stringMatching(/Not submitted.*Penalized/),
      expect.stringMatching(/Not installed.*Paused/), expect.stringContaining('No app'),
    ])
    await press('Bo · Gamma')
    fireEvent.click(screen.getByText('Not installed'))
    expect(opened).toEqual(['/apps/gamma', '/apps/delta'])
  })
})

describe('whoever was removed', () => {
  // The user's own row with the times of a removal, which is what makes hasLeft true.
  const removed = { ...me, is_leader: false, left_at: mai.left_at, kicked_at: mai.kicked_at }
  // Minh's app is installed but not tested today, so a present member would be told "Not
  // submitted" here.
  const showRemoved = (status: string, votes: object[] = []) =>
    show({ group: { ...group, status, is_leader: false }, members: [{ ...minh, installed_by_me: true }, removed], is_leader: false, votes })

  it('owes a running group nothing and has no say in it', async () => {
    showRemoved('active', [{ id: 'v', reason: 'Nobody tests', agree: 1, disagree: 2 }])
    await sees('A member: Nobody tests')
    expect(screen.queryByText(/haven’t installed|Not submitted/)).toBeNull()
    expect(screen.queryByRole('button', { name: /dissolve|Keep the group/ })).toBeNull()
    // Without this the first page would stay in the document, and its vote would still be found by
    // the search for "Dissolve vote".
    cleanup()
    showRemoved('active')
    await sees('Members (1)')
    expect(screen.queryByText('Dissolve vote')).toBeNull()
  })

  it('neither rates the others at the end nor is rated by them', async () => {
    showRemoved('completed')
    await sees('Members (1)')
    expect(screen.queryByText(/Thank you/)).toBeNull()
    expect(screen.queryByRole('button', { name: 'Rate with stars' })).toBeNull()
    cleanup()
    // Mai gets an app here so that the missing button comes from her having left and not from
    // having nothing to rate.
    show({ group: { ...group, status: 'completed' }, members: [me, minh, { ...mai, app: app('Gamma') }] })
    await sees('Thank you! All rated.')
    expect(screen.getAllByRole('button', { name: 'Rate with stars' })).toHaveLength(1)
  })
})

it('lets members rate one another’s apps after the end, without losing what they wrote before', async () => {
  // Plays the server's stored review: review_app overwrites it and app_detail returns whatever it
  // holds at that moment.
  let review = { stars: 4, text: 'Calm colours' }
  show({ group: { ...group, status: 'completed', needs_rating: 1 }, members: [me, { ...minh, my_stars: 4 }] }, {
    app_detail: () => ({ id: 'beta', name: 'Beta', my_review: review }),
    review_app: ({ p_stars, p_text }) => { review = { stars: Number(p_stars), text: String(p_text) }; return { stars: p_stars } },
  })
  await sees('1 app still to rate — tap ⭐ on each member.')
  await press('Rate with stars')
  const dialog = within(await screen.findByRole('dialog'))
  // Finding the field by its old text already proves that the earlier review was filled in.
  fireEvent.change(dialog.getByDisplayValue('Calm colours'), { target: { value: 'Calm colours, fast too' } })
  fireEvent.click(dialog.getByRole('radio', { name: '5 stars' }))
  await press('Send')
  await sees('Rated 5 stars')
  expect(callsOf('review_app')).toEqual([{ p_app: 'beta', p_stars: 5, p_text: 'Calm colours, fast too' }])
  // The dialog has to be gone before it is opened again, or the last check could find the text
  // just typed in the old one.
  await expect.poll(() => screen.queryByRole('dialog')).toBeNull()
  await press('Rate with stars')
  expect(await screen.findByDisplayValue('Calm colours, fast too')).toBeDefined()
})

it('closes after leaving, also when that was refused', async () => {
  // Only the outer is_leader is turned off; the group and the user's row still say leader. The
  // plain question below shows that the outer flag decides.
  const { navigation } = show({ is_leader: false }, { group_leave: () => { throw new BackendError({ message: 'group_started', hint: 'group_started' }) } })
  await press('Leave queue')
  await sees('Leave this self-run group?')
  await press('Leave queue', -1)
  await sees('The group has started — this can no longer be changed')
  // The page closes despite the refusal, after the reason was shown.
  expect(navigation.pop).toHaveBeenCalled()
})
