/*
 * Runs the list of self-run groups, a group's page and the founding form the way a user would,
 * with server answers given by call name. Each test shows one screen, presses and types through
 * the shared helpers, then checks the visible text, the recorded calls or the navigation. The
 * status and group objects below are the common starting point, and the cases spread them and
 * override single fields. An answer may also be a function, which lets a test react to the
 * parameters or throw a refusal.
 */
import { screen } from '@testing-library/react'
import { describe, expect, it } from 'vitest'
import { refreshSections } from '../backend/refresh.ts'
import { BackendError } from '../core/backendErrors.ts'
import { type Answers, callsOf, press, sees, showView, type } from '../ui/testView.tsx'
import { CreateCustomGroupScreen } from './CreateCustomGroupScreen.tsx'
import { CustomGroupListScreen } from './CustomGroupListScreen.tsx'
import { GroupDetailScreen } from './GroupDetailScreen.tsx'

/**
 * With a single eligible app, the tests get from Join straight to the password or the
 * confirmation. The 3 gems and 300 points cover the 3 gems + 210 points of a 4-member group, so
 * cases that should fail have to lower something.
 */
const status = { custom_enabled: true, my_points: 300, my_gems: 3, eligible_apps: [{ id: 'app-a', name: 'Alpha' }] }
const group = { id: 'g1', seq: 12, kind: 'custom', title: 'Friends', size: 4, member_count: 1, leader_name: 'Minh' }

/**
 * Waits for the button to appear, so it can be called right after rendering. It throws when
 * several buttons match the name.
 */
const isDisabled = async (name: string | RegExp) => (await screen.findByRole('button', { name })).hasAttribute('disabled')

describe('the list of self-run groups', () => {
  const show = (groups: object[], overview: object = {}, answers: Answers = {}) => showView(<CustomGroupListScreen />, {
    answers: { my_group_status: { ...status, ...overview }, list_custom_groups: groups, ...answers },
  })

  it('is searched once the typing rests', async () => {
    show([])
    await sees('No group is looking for members yet. Create yours!')
    // The second text follows before the first has settled, so "1" is never sent. " 12 " goes out
    // trimmed, after the one unfiltered call from opening the list.
    for (const text of ['1', ' 12 ']) await type('Search #id or name', text)
    await sees('No matching group')
    expect(callsOf('list_custom_groups')).toEqual([{ p_query: null }, { p_query: '12' }])
  })

  it('leads into a group by its password, which may be mistyped', async () => {
    const { opened } = show([{ ...group, has_password: true }], {}, {
      // A wrong password is an ordinary answer with ok false, not an error. Since only "right" is
      // accepted, the second round also proves that the spaces around it are trimmed.
      join_custom_group: ({ p_password }) => ({ ok: p_password === 'right', forming_id: 'g1' }),
    })
    for (const password of ['wrong', ' right ']) {
      await press('Join')
      await type('Password', password)
      // The dialog's button has the same label as the one in the list, so the last match is the
      // one to press.
      await press('Join', -1)
      await sees(password === 'wrong' ? 'Wrong group password' : 'Joined — waiting for the group to fill')
      // The next round presses Join on the list again, so the old dialog has to be gone first.
      await expect.poll(() => screen.queryByRole('dialog')).toBeNull()
    }
    expect(callsOf('join_custom_group').at(-1)).toEqual({ p_group: 'g1', p_app: 'app-a', p_password: 'right' })
    expect(opened).toEqual(['/group/g1'])
  })

  // The first two rows sit right at the limit: 300 points against a minimum of 301, and 4 members
  // in a group of 4. In the third the group itself is open, but the user already holds a seat.
  it.each([
    ['who has too few points', {}, { min_points: 301 }, 'Below minimum'],
    ['who comes too late', {}, { member_count: 4 }, 'Full'],
    ['who has a seat elsewhere', { in_queue: true }, {}, 'Join'],
  ])('keeps out %s', async (_who, overview, changes, label) => {
    show([{ ...group, ...changes }], overview)
    await sees('#12 · Friends')
    expect(await isDisabled(label)).toBe(true)
    // Only the row with in_queue loses the button for founding a group; too few points or a full
    // group must leave it in place.
    expect(screen.queryByRole('button', { name: 'Create group' }) === null).toBe('in_queue' in overview)
  })
})

it('shows a stranger a group’s preview, from which he joins in its place', async () => {
  const { navigation } = showView(<GroupDetailScreen groupId="g1" />, {
    answers: {
      my_group_status: status, group_forming_peek: { ...group, min_points: 200 }, join_custom_group: { group_id: 'g1' },
      // Refusing the details is what makes the page fall back to the preview from
      // group_forming_peek.
      group_detail: () => { throw new BackendError({ message: 'forbidden', hint: 'forbidden' }) },
    },
  })
  await sees('Names and apps are visible after joining.')
  expect(screen.getByText('≥ 200 points')).toBeDefined()
  await press('Join')
  await sees('Bring "Alpha" into the group (now 1/4). Self-run groups take no gold bar deposit.')
  await press('Join', -1)
  await sees('Group is full!')
  // The preview has the same address as the joined group, so it is replaced rather than left
  // behind in the history.
  expect(navigation.replace).toHaveBeenCalledWith('/group/g1')
  expect(callsOf('join_custom_group')).toEqual([{ p_group: 'g1', p_app: 'app-a', p_password: null }])
})

it.each([
  { place: 'the preview', view: <GroupDetailScreen groupId="g1" />, later: { group_forming_peek: { ...group, status: 'installing' } } },
  { place: 'the list', view: <CustomGroupListScreen />, later: { list_custom_groups: [] } },
])('tells whoever joins too late from $place that the group has started', async ({ view, later }) => {
  // Kept in a variable because the test changes this object while the dialog is open.
  const answers: Answers = {
    my_group_status: status, group_forming_peek: group, list_custom_groups: [group],
    group_detail: () => { throw new BackendError({ message: 'forbidden', hint: 'forbidden' }) },
    join_custom_group: () => { throw new BackendError({ message: 'group_started', hint: 'group_started' }) },
  }
  const { scope } = showView(view, { answers })
  await press('Join')
  await sees('Join group #12?')
  // Changes the very object that the view answers from, so the refresh below reads the later
  // state.
  Object.assign(answers, later)
  refreshSections(scope, ['group'])
  // The open dialog hides the page behind it from role queries, hence hidden. The count falls from
  // 2 to 1 once the refresh has taken the page's own Join away, so the next press can only hit the
  // dialog's.
  await expect.poll(() => screen.queryAllByRole('button', { name: 'Join', hidden: true })).toHaveLength(1)
  await press('Join')
  await sees('The group has started — this can no longer be changed')
})

describe('founding a group', () => {
  const show = (overview: object = {}, answers: Answers = {}) =>
    showView(<CreateCustomGroupScreen />, { answers: { my_group_status: { ...status, ...overview }, ...answers } })

  it('takes points and gems after the rule about cancelling, and leads to the group instead of back to the form', async () => {
    const { navigation } = show({}, { create_custom_group: { group_id: 'g5' } })
    await type(/^Members/, '4')
    // Letters are dropped, so "1a2" is sent as 12, while the blank in the next field becomes 0.
    await type('Points', '1a2')
    await type('Gold bars', ' ')
    await type('Group name (optional)', '  Tea  ')
    await press('Create · 3 gems + 210 points')
    await sees('A 4-member group with "Alpha". Pay 3 gems + 210 points up front.')
    await press('Pay & create')
    await sees('Group created — invite your friends')
    expect(callsOf('create_custom_group')).toEqual([{
      p_app: 'app-a', p_size: 4, p_title: 'Tea', p_password: null, p_min_points: 12, p_min_stars: 0, p_min_hearts: 0, p_min_gold: 0,
    }])
    expect(navigation.replace).toHaveBeenCalledWith('/group/g5')
  })

  it('costs points alone while gems are switched off', async () => {
    const { container } = show({ custom_gems: 0, my_gems: 0 })
    await press('Create · 260 points')
    await press('How do groups work?')
    await sees('Fee: 120 points + seat fee')
    // The open rules dialog is searched along with the page. Joining the texts with commas keeps
    // words from running together, which would defeat the word boundaries in the pattern.
    expect([container, ...screen.getAllByRole('dialog')].map(({ textContent }) => textContent).join()).not.toMatch(/\bgems?\b/i)
  })

  it('needs the points of its size, an app and a free seat', async () => {
    // One point short of the 260 that the untouched form asks for; a group of 2 costs less, so the
    // same points then suffice.
    show({ my_points: 259 })
    expect(await isDisabled(/^Create ·/)).toBe(true)
    await type(/^Members/, '2')
    expect(await isDisabled(/^Create ·/)).toBe(false)
  })

  // Each case takes away one condition: the app, the free seat, or one of the 3 gems.
  it.each([{ eligible_apps: [] }, { in_queue: true }, { my_gems: 2 }])('isn’t offered with %j', async (overview) => {
    show(overview)
    expect(await isDisabled(/^Create ·/)).toBe(true)
  })
})
