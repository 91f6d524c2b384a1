/*
 * Renders the home through `showView` with prepared backend answers and checks which tab is
 * active, which pages get opened and where "back" leads. The tab screens are mocked by scrollers
 * that print a name followed by "moves" or "rests", taken from `useIsVisible`. That word tells the
 * shown tab from those that are merely kept mounted. State that the home shares with other code,
 * such as settings or a pending chest, is set through the scope inside `act`, so React has redrawn
 * before the next check.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { refreshSections } from '../backend/refresh.ts'
import { signedInUser } from '../backend/session.ts'
import { appSettingsProvider } from '../backend/settings.ts'
import { useSource } from '../backend/source.ts'
import { startNotifications } from '../notifications/startNotifications.ts'
import { pendingGiftChestProvider } from '../points/pendingGiftChest.ts'
import { leaderboardProvider } from '../points/ranking/leaderboard.ts'
import { useIsVisible } from '../ui/activity.ts'
import { Scroller } from '../ui/controls/Scroller.tsx'
import { type Answers, showView } from '../ui/testView.tsx'
import { HomeShell } from './HomeShell.tsx'

vi.mock('./HomeWarnings.tsx', () => ({ HomeWarnings: () => <p>warnings</p> }))
/**
 * Vitest lifts the `vi.mock` calls above this constant. That works because the factories read
 * `Tab` only when a mocked screen renders, after the module has been evaluated.
 */
const Tab = ({ name }: { name: string }) => <Scroller>{name} {useIsVisible() ? 'moves' : 'rests'}</Scroller>
vi.mock('../testing/today/TodayTab.tsx', () => ({ TodayTab: () => <Tab name="today" /> }))
vi.mock('../catalogue/MyAppsTab.tsx', () => ({ MyAppsTab: () => <Tab name="apps" /> }))
// The total is part of the printed name, so a fresh answer from the leaderboard shows up as a
// changed text.
vi.mock('../points/ranking/LeaderboardScreen.tsx', () => ({
  LeaderboardScreen: () => <Tab name={`ranking of ${useSource(leaderboardProvider('all')).data?.total}`} />,
}))
vi.mock('../points/giftChest/GiftChestScreen.tsx', () => ({
  GiftChestScreen: ({ chestId }: { chestId: number }) => <p>chest {chestId}</p>,
}))
// The mock returns a function because the home calls the result when it stops the notifications.
vi.mock('../notifications/startNotifications.ts', () => ({ startNotifications: vi.fn(() => () => undefined) }))
vi.mock('./profile/ProfileScreen.tsx', () => ({ ProfileScreen: () => <Tab name="profile" /> }))

/**
 * Fields given by a test come last and win over the defaults.
 */
const statusOf = (status: object) => ({ has_profile: true, id: 'me', display_name: 'Anna', ...status })
const open = (status: object = {}) => showView(<HomeShell />, { answers: { my_status: statusOf(status) } })
/**
 * Searches only the navigation landmark, so a button elsewhere on the home with a similar name
 * can't make the query ambiguous.
 */
const openTab = (name: RegExp) => fireEvent.click(within(screen.getByRole('navigation')).getByRole('button', { name }))

it('opens the page of a locked account once, and only when the server says so now', async () => {
  const locked = { strike_locked_until: '2030-01-01T00:00:00Z' }
  const first = open(locked)
  await waitFor(() => expect(first.opened).toEqual(['/strike-lock']))
  act(() => refreshSections(first.scope, ['profile']))
  openTab(/My apps/)
  await screen.findByText(/apps moves/)
  first.unmount()

  // The next start shows the kept status first.
  let answer: (status: object) => void = () => undefined
  // The status stays pending until `answer` is called, which leaves time to see that the kept
  // status alone opens no page.
  const { opened } = showView(<HomeShell />, { answers: { my_status: new Promise((resolve) => { answer = resolve }) } })
  await screen.findByText(/today moves/)
  expect(opened).toEqual([])
  await act(async () => answer(statusOf(locked)))
  await waitFor(() => expect(opened).toEqual(['/strike-lock']))
})

it('shows nothing of one member to the next, who starts on the first tab', async () => {
  const answers: Answers = { my_status: statusOf({}) }
  showView(<HomeShell />, { answers })
  await screen.findByText(/today moves/)
  openTab(/My apps/)
  expect(screen.getByText(/today rests/)).toBeDefined()
  expect(screen.getByText(/apps moves/)).toBeDefined()
  // This promise never settles, so the second member's profile stays loading and whatever is still
  // on screen would come from the first.
  answers.my_status = new Promise(() => undefined)
  act(() => signedInUser.set({ userId: 'u2', isAnonymous: false }))
  expect(screen.getByText('Loading profile…')).toBeDefined()
  expect(screen.queryByText(/apps/)).toBeNull()
})

it('offers in its bar what the member wants there, and leaves the profile its own', async () => {
  const { scope, opened } = open({ unread_notifications: 100 })
  const button = (name: string | RegExp) => screen.queryByRole('button', { name })
  await screen.findByText(/today moves/)
  expect(button(/Notifications/)?.textContent).toBe('99+')
  expect(button('Reload')).toBeNull()
  fireEvent.click(button(/Report a bug/) as HTMLElement)
  fireEvent.click(button('Apps to remove') as HTMLElement)
  expect(opened).toEqual(['/bug-report?from=today', '/cleanup'])
  // The spread keeps the other settings. With both buttons switched off, "Reload" takes their room
  // in the bar.
  act(() => scope.set(appSettingsProvider, { ...scope.get(appSettingsProvider), uiToggles: { bugButton: false, cleanupButton: false } }))
  expect([button(/Report a bug/), button('Apps to remove')]).toEqual([null, null])
  expect(button('Reload')).not.toBeNull()
  openTab(/Profile/)
  expect(button('Reload')).toBeNull()
  // Compares whole texts: the hidden tab has lost the warnings, and the profile never gets them.
  // Once Today is shown again, they are back in front of its text.
  expect([screen.getByText(/today rests/).textContent, (await screen.findByText(/profile moves/)).textContent])
    .toEqual(['today rests', 'profile moves'])
  openTab(/Today/)
  expect(screen.getByText(/today moves/).textContent).toBe('warningstoday moves')
})

it('"back" leads to the first tab, and from there out', async () => {
  const { goBack, navigation } = open()
  await screen.findByText(/today moves/)
  openTab(/My apps/)
  // The home's own handler takes this first "back", so the navigation must not hear of it; only
  // the second one gets through.
  goBack()
  expect(screen.getByText(/today moves/)).toBeDefined()
  expect(navigation.pop).not.toHaveBeenCalled()
  goBack()
  expect(navigation.pop).toHaveBeenCalledOnce()
})

it('"back" closes a gift chest and stays on the home', async () => {
  const { scope, goBack, navigation } = open()
  await screen.findByText(/today moves/)
  act(() => scope.set(pendingGiftChestProvider, { chestId: 7 }))
  expect(await screen.findByText('chest 7')).toBeDefined()
  goBack()
  expect(screen.queryByText('chest 7')).toBeNull()
  expect(navigation.pop).not.toHaveBeenCalled()
})

it('reads the rankings again whenever their tab is entered', async () => {
  let members = 0
  // An answer given as a function is asked for each load, so the total counts the loads: 1 on the
  // first entry, 2 on the second.
  showView(<HomeShell />, { answers: { my_status: statusOf({}), leaderboard: () => ({ total: members += 1 }) } })
  await screen.findByText(/today moves/)
  openTab(/Ranking/)
  await screen.findByText(/ranking of 1 moves/)
  openTab(/Today/)
  openTab(/Ranking/)
  await screen.findByText(/ranking of 2 moves/)
})

it('keeps an inbox for guests with a session, too', async () => {
  const { scope } = showView(<HomeShell />, { user: { userId: 'guest', isAnonymous: true } })
  // The mock is shared by all tests here and keeps their calls, so only the last call is compared.
  // Its second argument says that the user is a guest.
  await waitFor(() => expect(startNotifications).toHaveBeenLastCalledWith(scope, true))
})
