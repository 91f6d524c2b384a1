import { act, cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { callProcedure } from '../backend/client.ts'
import { clearDiskCache } from '../backend/diskCache.ts'
import { refreshSections } from '../backend/refresh.ts'
import { createScope, type Scope, ScopeProvider } from '../backend/scope.ts'
import { signedInUser } from '../backend/session.ts'
import { appSettingsProvider } from '../backend/settings.ts'
import { openPreferences } from '../platform/preferences.ts'
import { pendingGiftChestProvider } from '../points/pendingGiftChest.ts'
import { useIsVisible } from '../ui/activity.ts'
import { DialogHost } from '../ui/controls/dialogs.tsx'
import { Scroller } from '../ui/controls/Scroller.tsx'
import { type Navigation, NavigationContext } from '../ui/navigation.ts'
import { StringsProvider } from '../ui/strings.ts'
import { HomeShell } from './HomeShell.tsx'

vi.mock('../backend/client.ts', async (original) => ({
  ...(await original<typeof import('../backend/client.ts')>()), callProcedure: vi.fn(),
}))
vi.mock('../backend/serverSettings.ts', async (original) => ({
  ...(await original<typeof import('../backend/serverSettings.ts')>()), fetchSettingsRow: async () => undefined,
}))
vi.mock('./HomeWarnings.tsx', () => ({ HomeWarnings: () => <p>warnings</p> }))
const Tab = ({ name }: { name: string }) => <Scroller>{name} {useIsVisible() ? 'moves' : 'rests'}</Scroller>
vi.mock('../testing/today/TodayTab.tsx', () => ({ TodayTab: () => <Tab name="today" /> }))
vi.mock('../catalogue/MyAppsTab.tsx', () => ({ MyAppsTab: () => <Tab name="apps" /> }))
vi.mock('../points/ranking/LeaderboardScreen.tsx', () => ({ LeaderboardScreen: () => <Tab name="ranking" /> }))
vi.mock('../points/giftChest/GiftChestScreen.tsx', () => ({
  GiftChestScreen: ({ chestId }: { chestId: number }) => <p>chest {chestId}</p>,
}))
vi.mock('./profile/ProfileScreen.tsx', () => ({ ProfileScreen: () => <Tab name="profile" /> }))

let status: object
let scope: Scope
let goBack: (() => void) | undefined
const push = vi.fn(async () => undefined)
const navigation = {
  push, go: vi.fn(), replace: vi.fn(), pop: vi.fn(), canPop: () => false,
  interceptBack: (handler) => {
    goBack = handler
    return () => { goBack = undefined }
  },
} as Navigation

function open() {
  scope = createScope()
  render(
    <StringsProvider locale="en">
      <ScopeProvider scope={scope}>
        <NavigationContext value={navigation}><DialogHost><HomeShell /></DialogHost></NavigationContext>
      </ScopeProvider>
    </StringsProvider>,
  )
}
const openTab = (name: RegExp) => fireEvent.click(within(screen.getByRole('navigation')).getByRole('button', { name }))

beforeEach(async () => {
  localStorage.clear()
  await openPreferences()
  await clearDiskCache()
  status = { display_name: 'Anna' }
  vi.mocked(callProcedure).mockImplementation(async (name) => (name === 'my_status' ? { has_profile: true, id: 'u1', ...status } : {}))
  signedInUser.set({ userId: 'u1', isAnonymous: false })
})
afterEach(() => {
  cleanup()
  scope.close()
  vi.clearAllMocks()
})

it('opens the page of a locked account once, and only when the server says so now', async () => {
  status = { strike_locked_until: '2030-01-01T00:00:00Z' }
  open()
  await waitFor(() => expect(push.mock.calls).toEqual([['/strike-lock']]))
  act(() => refreshSections(scope, ['profile']))
  openTab(/My apps/)
  await screen.findByText(/apps moves/)
  cleanup()
  scope.close()

  // The next start shows the kept status first.
  push.mockClear()
  let answer: (status: object) => void = () => undefined
  vi.mocked(callProcedure).mockReturnValue(new Promise((resolve) => { answer = resolve }))
  open()
  await screen.findByText(/today moves/)
  expect(push).not.toHaveBeenCalled()
  await act(async () => answer({ has_profile: true, id: 'u1', ...status }))
  await waitFor(() => expect(push).toHaveBeenCalledTimes(1))
})

it('shows nothing of one member to the next, who starts on the first tab', async () => {
  open()
  await screen.findByText(/today moves/)
  openTab(/My apps/)
  expect(screen.getByText(/today rests/)).toBeDefined()
  expect(screen.getByText(/apps moves/)).toBeDefined()
  vi.mocked(callProcedure).mockImplementation(() => new Promise(() => undefined))
  act(() => signedInUser.set({ userId: 'u2', isAnonymous: false }))
  expect(screen.getByText('Loading profile…')).toBeDefined()
  expect(screen.queryByText(/apps/)).toBeNull()
})

it('offers in its bar what the member wants there, and leaves the profile its own', async () => {
  status = { unread_notifications: 100 }
  open()
  const button = (name: string | RegExp) => screen.queryByRole('button', { name })
  await screen.findByText(/today moves/)
  expect(button(/Notifications/)?.textContent).toBe('99+')
  expect(button('Reload')).toBeNull()
  fireEvent.click(button(/Report a bug/) as HTMLElement)
  fireEvent.click(button('Apps to remove') as HTMLElement)
  expect(push.mock.calls).toEqual([['/bug-report?from=today'], ['/cleanup']])
  act(() => scope.set(appSettingsProvider, { ...scope.get(appSettingsProvider), uiToggles: { bugButton: false, cleanupButton: false } }))
  expect([button(/Report a bug/), button('Apps to remove')]).toEqual([null, null])
  expect(button('Reload')).not.toBeNull()
  openTab(/Profile/)
  expect(button('Reload')).toBeNull()
  expect([screen.getByText(/today rests/).textContent, (await screen.findByText(/profile moves/)).textContent])
    .toEqual(['today rests', 'profile moves'])
  openTab(/Today/)
  expect(screen.getByText(/today moves/).textContent).toBe('warningstoday moves')
})

it('"back" leads to the first tab, and from there out', async () => {
  open()
  await screen.findByText(/today moves/)
  expect(goBack).toBeUndefined()
  openTab(/My apps/)
  act(() => goBack?.())
  expect(screen.getByText(/today moves/)).toBeDefined()
  expect(goBack).toBeUndefined()
})

it('"back" closes a gift chest and stays on the home', async () => {
  open()
  await screen.findByText(/today moves/)
  expect(goBack).toBeUndefined()
  act(() => scope.set(pendingGiftChestProvider, { chestId: 7 }))
  expect(await screen.findByText('chest 7')).toBeDefined()
  act(() => goBack?.())
  expect(screen.queryByText('chest 7')).toBeNull()
  expect(goBack).toBeUndefined()
})
