import { act, cleanup, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { phone } from '#phone'
import { maintenanceNotice, maintenancePeriods } from '../backend/maintenance.ts'
import { type Scope, useScope } from '../backend/scope.ts'
import { passwordRecoveryPending, signedInUser } from '../backend/session.ts'
import { defaultAppSettings } from '../backend/settings.ts'
import { openPreferences } from '../platform/preferences.ts'
import { AppRoot } from './AppRoot.tsx'

/**
 * Holds each distinct scope in which the page was rendered. Rendering again in the same scope adds
 * nothing, so the size tells how many lives reached the page.
 */
const scopes = new Set<Scope>()
// The factory is hoisted above the constant, which is fine because scopes is touched only when the
// component renders.
vi.mock('./PageStackView.tsx', () => ({
  PageStackView: () => {
    scopes.add(useScope())
    return <p>page</p>
  },
}))
vi.mock('./UpdateGate.tsx', () => ({ UpdateGate: ({ children }: { children: unknown }) => children }))

/** Counts who listens at the moment. */
let listening = 0
type Subscribable = Record<string, (listener: never) => () => void>
/**
 * Wraps a subscribing method and still calls the real one with its owner as this. The count isn't
 * reset between tests, so compare it only within one.
 */
function count(owner: object, name: string): void {
  const subscribe = (owner as Subscribable)[name] as Subscribable[string]
  vi.spyOn(owner as Subscribable, name).mockImplementation((listener) => {
    const stop = subscribe.call(owner, listener)
    listening += 1
    return () => {
      listening -= 1
      stop()
    }
  })
}

beforeEach(async () => {
  localStorage.clear()
  window.history.replaceState(null, '', '/')
  // Saved as 'en' while the first test renders with 'vi', so the title reveals which settings are
  // in use.
  await (await openPreferences()).set('locale', 'en')
  for (const name of ['onLink', 'onSharedText', 'onForegroundChange', 'onBackButton']) count(phone, name)
  for (const name of ['onOpened', 'onTap']) count(phone.push, name)
  for (const owner of [signedInUser, passwordRecoveryPending, maintenancePeriods]) count(owner, 'subscribe')
})
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

it('starts everything anew after maintenance, and nothing of the old life listens on', async () => {
  render(<AppRoot settings={{ ...defaultAppSettings, locale: 'vi' }} />)
  expect(document.title).toBe('Quorvel 12 tester')
  const before = listening
  expect(before).toBeGreaterThan(5)
  act(() => maintenanceNotice.set({ message: 'Chờ nhé', messageEn: undefined }))
  expect(screen.getByText('Chờ nhé')).toBeDefined()
  expect(screen.queryByText('page')).toBeNull()

  // Two periods end in a row. The reload for period 1 finds that 2 is current and gives up, so
  // only one new life starts.
  await act(async () => {
    maintenanceNotice.set(undefined)
    maintenancePeriods.set(1)
    maintenancePeriods.set(2)
  })
  // One scope from the first life and one from the second; a third would mean that both periods
  // had started a life.
  await waitFor(() => expect(scopes.size).toBe(2))
  expect(screen.getByText('page')).toBeDefined()
  // The settings come from the phone again.
  expect(document.title).toBe('Quorvel 12 testers')
  // Equal counts mean that the new life subscribed as often as the old one and the old one let go
  // of everything counted.
  expect(listening).toBe(before)
})

it.each([
  ['at once for a member', { userId: 'u1', isAnonymous: false }, '/rules'],
  ['never for a guest: it was for the last member', { userId: 'u2', isAnonymous: true }, '/'],
])('opens the page of the message that started the application, %s', async (_, user, path) => {
  signedInUser.set(user)
  vi.spyOn(phone.push, 'launchMessage').mockResolvedValueOnce({ data: { route: '/rules' } })
  render(<AppRoot settings={defaultAppSettings} />)
  // An empty async act lets the pending promises, such as the launch message, settle before the
  // path is read.
  await act(async () => undefined)
  expect(window.location.pathname).toBe(path)
})
