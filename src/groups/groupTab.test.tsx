/*
 * Runs the groups tab against one canned status answer per test: free to join, waiting in a queue,
 * and in a running group. The presses go through the app picker and the confirming dialogs, and
 * the checks cover the texts, the procedure calls and the routes opened. A route to a group is
 * expected when the server's answer to an action names a group_id. The title with its explanation
 * is rendered by itself at the end.
 */
import { fireEvent, screen } from '@testing-library/react'
import { describe, expect, it } from 'vitest'
import { BackendError } from '../core/backendErrors.ts'
import { type Answers, callsOf, press, sees, showView } from '../ui/testView.tsx'
import { GroupTab } from './GroupTab.tsx'
import { GroupTabTitle } from './GroupTabTitle.tsx'

const apps = [{ id: 'app-a', name: 'Alpha', package_name: 'org.a' }, { id: 'app-b', name: 'Beta', package_name: 'org.b', status: 'draft' }]
/**
 * With a single eligible app pickGroupApp returns it at once, so no picker comes up. Tests that
 * need a choice replace eligible_apps.
 */
const free = { eligible: true, gold_bars: 1, eligible_apps: [apps[0]], mam_non_enabled: true, custom_enabled: true }
/**
 * Waiting with Alpha in a forming group and one bar held. Beta is there to switch to, and being
 * paused (draft) does not rule it out.
 */
const waiting = {
  in_queue: true, queue_count: 2, queue_position: 2, queue_app_id: 'app-a', queue_app_name: 'Alpha', eligible_apps: apps, gold_held: 1,
  forming: { id: 'g1', kind: 'std', size: 4, status: 'forming' },
}

const show = (status: object, answers: Answers = {}) => showView(<GroupTab />, { answers: { my_group_status: status, ...answers } })

describe('a member without a group', () => {
  it('joins the queue with the only app, after a word about the deposit', async () => {
    const { opened } = show(free, { join_group_queue: { position: 3, count: 3, size: 15 } })
    await press('Join')
    await sees('App "Alpha" will be brought into a group of 15.')
    await press('Join', -1)
    expect(await screen.findByText('Joined the queue: 3/15 · position #3')).toBeDefined()
    expect(callsOf('join_group_queue')).toEqual([{ p_app: 'app-a' }])
    // The answer has a position but no group_id, so the user stays on the tab.
    expect(opened).toEqual([])
  })

  it('chooses among several apps, and sees the group that this join has filled', async () => {
    const { opened } = show({ ...free, eligible_apps: apps }, { group_join: { group_id: 'g9' } })
    // The second "Join" belongs to the starter group, as the p_kind sent below confirms.
    await press('Join', 1)
    await press(/Beta/)
    await sees('App "Beta" will join a 15-member starter group.')
    await press('Join', -1)
    expect(await screen.findByText(/^Group is full!/)).toBeDefined()
    expect(callsOf('group_join')).toEqual([{ p_kind: 'mam_non', p_app: 'app-b' }])
    expect(opened).toEqual(['/group/g9'])
  })

  it('is told by chips and one sentence what is missing', async () => {
    // The switches for starter and self-run groups are left out here, so no starter card may
    // appear.
    show({ gold_bars: 0, penalty_kind: 'new', blocker: 'Google Group, app', recent: { id: 'g0', status: 'dissolved', penalized: true } })
    expect((await screen.findByRole('button', { name: 'Join' })).hasAttribute('disabled')).toBe(true)
    expect(screen.getByText('You were penalized in an early-dissolved group, so this time you must deposit 2 bars.')).toBeDefined()
    expect(screen.getByText('You were penalized in this group → you need 2 gold bars (deposit 1) to join a group again.')).toBeDefined()
    expect(screen.queryByText('Starter group')).toBeNull()
  })

  it('reads why the server refused', async () => {
    show(free, { join_group_queue: () => { throw new BackendError({ message: 'group_no_gold', hint: 'group_no_gold' }) } })
    await press('Join')
    // Waits for the dialog, since until then the last "Join" would still be the button on the tab.
    await screen.findByRole('dialog')
    await press('Join', -1)
    expect(await screen.findByText('Not enough gold bars to enter the group queue.')).toBeDefined()
  })
})

describe('a member who waits', () => {
  it('changes the app, whose new name and icon are read again, and leaves with the deposit', async () => {
    const member = { user_id: 'me', is_me: true, display_name: 'Linh', app: { id: 'app-a', name: 'Alpha' } }
    show(waiting, { group_detail: { group: waiting.forming, members: [member] } })
    await screen.findByText('Position #2')
    await press(/Alpha/)
    // Beta is the only app left to offer, yet it takes a press of its own: the picker has to open
    // even for one app.
    await press(/Beta/)
    expect(await screen.findByText('Switched to "Beta"')).toBeDefined()
    expect(callsOf('group_change_app')).toEqual([{ p_app: 'app-b' }])
    // The status alone does not refresh the user's row; the group's detail must be read a second
    // time after the switch.
    await expect.poll(() => callsOf('group_detail').length).toBe(2)

    await press('Leave queue')
    // The amount matches gold_held, and leaving a standard queue asks nothing first, so no dialog
    // may be open.
    expect(await screen.findByText('Left the queue · 1 gold bar(s) refunded')).toBeDefined()
    expect(screen.queryByRole('dialog')).toBeNull()
  })

  it('votes to start now; the vote that decides opens the group', async () => {
    const { opened } = show({ ...waiting, early_vote_open: true, start_now_votes: 5 }, { set_queue_start_vote: { group_id: 'g1' } })
    const now = await screen.findByRole('radio', { name: 'Start now' })
    // No choice has been made yet, so neither option may look chosen, although five others have
    // voted.
    expect(screen.getAllByRole<HTMLInputElement>('radio').some(({ checked }) => checked)).toBe(false)
    fireEvent.click(now)
    expect(await screen.findByText(/^The group is starting now!/)).toBeDefined()
    expect(opened).toEqual(['/group/g1'])
  })

  it('is asked before leaving a group that he leads', async () => {
    // A custom group under its own leader is the case where leaving has consequences for others,
    // so a question comes first.
    show({ ...waiting, gold_held: 0, forming: { ...waiting.forming, kind: 'custom', is_leader: true, leader_name: 'Linh' } })
    await press('Leave queue')
    await sees('You are the leader. If you leave, the earliest member becomes leader')
    await press('Cancel')
    expect(callsOf('group_leave')).toEqual([])
  })
})

it('shows the running group above the last one, whatever else the server says', async () => {
  // The status still says in_queue and has a forming group. The running group must win, and the
  // waiting card must not show.
  const { opened } = show({
    ...waiting, current: { id: 'g2', seq: 2, status: 'installing', apps_total: 3, apps_installed: 1, open_vote_id: 'v' },
    recent: { id: 'g1', seq: 1, status: 'completed', needs_rating: 1, gold_result: 'refunded' },
  })
  expect(await screen.findByText('Installed 1/3 apps')).toBeDefined()
  expect(screen.getByText('You have not voted')).toBeDefined()
  expect(screen.getByText('1 app still to rate Deposit refunded.')).toBeDefined()
  expect(screen.queryByText('Waiting to be matched')).toBeNull()
  await press('View group')
  // The first "View group" leads to g2, the running group, and not to the finished g1.
  expect(opened).toEqual(['/group/g2'])
})

it('explains groups from its title before the server has answered', async () => {
  // No answers are given, so the explanation, with its 15 people, cannot depend on the status
  // having arrived.
  showView(<GroupTabTitle />)
  await press('How do groups work?')
  await sees('Once 15 people are in the queue → the group starts together')
})
