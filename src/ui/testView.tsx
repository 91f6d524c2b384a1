import type { SupabaseClient } from '@supabase/supabase-js'
import { act, cleanup, configure, fireEvent, getConfig, render, type RenderResult, screen, waitFor, within } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, type Mocked, vi } from 'vitest'
import * as backend from '../backend/client.ts'
import { clearDiskCache } from '../backend/diskCache.ts'
import { createScope, ScopeProvider, type Scope } from '../backend/scope.ts'
import { type SignedInUser, signedInUser } from '../backend/session.ts'
import { openPreferences } from '../platform/preferences.ts'
import { DialogHost } from './controls/dialogs.tsx'
import { shownToast } from './controls/toast.ts'
import { ToastHost } from './controls/ToastHost.tsx'
import { hideTooltip } from './controls/tooltip.ts'
import { type Navigation, NavigationContext } from './navigation.ts'
import { StringsProvider } from './strings.ts'

type Parameters = Record<string, unknown>
/** By procedure: what it answers, or a function that gives or throws it. They may change while the view is shown. */
export type Answers = Record<string, object | string | number | boolean | null | ((parameters: Parameters) => unknown)>

interface ViewOptions {
  answers?: Answers
  /** What the view uses of the backend client itself: files, tables. Without it such a call gets no answer. */
  client?: object
  /** Null: nobody is signed in. */
  user?: SignedInUser | null
  /** With state from before the view. */
  scope?: Scope
}

export interface ShownView extends RenderResult {
  scope: Scope
  /** The paths that the view opened. */
  opened: string[]
  navigation: Mocked<Navigation>
  /** The phone's button: the latest who asked for it, or `pop`. */
  goBack: () => void
}

const openScopes = new Set<Scope>()

const { asyncWrapper } = getConfig()
const afterEffects = globalThis.setImmediate
configure({
  // A machine that runs many tests at once needs longer than a second to load a dialog.
  asyncUtilTimeout: 5_000,
  // It may also show a view some time before that view's effects have run.
  asyncWrapper: (wait) => asyncWrapper(async () => {
    const found = await wait()
    await new Promise((resolve) => afterEffects(resolve))
    return found
  }),
})
beforeEach(async () => {
  localStorage.clear()
  await openPreferences()
  await clearDiskCache()
})
afterEach(() => {
  cleanup()
  for (const scope of openScopes) scope.close()
  openScopes.clear()
  shownToast.set(undefined)
  hideTooltip()
  vi.restoreAllMocks()
})

/** Shows a view as a page of the application does, in English, for a member; procedures without an answer give `{}`. */
export function showView(
  view: ReactNode,
  { answers = {}, client, user = { userId: 'me', isAnonymous: false }, scope = createScope() }: ViewOptions = {},
): ShownView {
  signedInUser.set(user ?? undefined)
  openScopes.add(scope)
  vi.spyOn(backend, 'backendClient').mockReturnValue(client ? Promise.resolve(client as SupabaseClient) : new Promise(() => undefined))
  vi.spyOn(backend, 'callProcedure').mockImplementation(async (name, parameters = {}) => {
    const answer = name in answers ? answers[name] : {}
    return typeof answer === 'function' ? answer(parameters) : answer
  })
  const opened: string[] = []
  const open = (path: string) => void opened.push(path)
  const backHandlers = new Set<() => void>()
  const navigation: Mocked<Navigation> = {
    push: vi.fn(async (path) => open(path)), go: vi.fn(open), replace: vi.fn(open), pop: vi.fn(), canPop: vi.fn(() => true),
    interceptBack: vi.fn((handler) => {
      const own = () => handler()
      backHandlers.add(own)
      return () => void backHandlers.delete(own)
    }),
  }
  const shown = render(view, {
    wrapper: ({ children }) => (
      <StringsProvider locale="en">
        <ScopeProvider scope={scope}>
          <NavigationContext value={navigation}><ToastHost><DialogHost>{children}</DialogHost></ToastHost></NavigationContext>
        </ScopeProvider>
      </StringsProvider>
    ),
  })
  const goBack = () => act(() => (Array.from(backHandlers).at(-1) ?? navigation.pop)())
  return { ...shown, scope, opened, navigation, goBack }
}

/** The parameters of every call of a procedure so far. */
export const callsOf = (name: string): Parameters[] =>
  vi.mocked(backend.callProcedure).mock.calls.flatMap(([called, parameters = {}]) => (called === name ? [parameters] : []))

/** Waits until the view says so; pieces of one text may stand in several elements. */
export const sees = (text: string) => expect.poll(() => document.body.textContent, { timeout: 5_000 }).toContain(text)

/** Lets everything run that is ready. Counted in turns: a busy machine lets time pass without running anything. */
export const settle = () => act(async () => {
  for (let turn = 0; turn < 20; turn++) await new Promise((resolve) => { setTimeout(resolve, 1) })
})

/** Waits until the button can be pressed; among several of that name, the one at this place. */
export async function press(name: string | RegExp, place = 0): Promise<void> {
  const button = await waitFor(() => {
    const found = screen.getAllByRole<HTMLButtonElement>('button', { name }).at(place)
    expect(found?.disabled).toBe(false)
    return found as HTMLButtonElement
  }, { timeout: 5_000 })
  fireEvent.click(button)
}

export const type = async (label: string | RegExp, value: string) =>
  fireEvent.change(await screen.findByLabelText(label), { target: { value } })

/** With one finger, by so many pixels. */
export function drag(element: Element, x: number, y: number): void {
  fireEvent.touchStart(element, { touches: [{ clientX: 0, clientY: 0 }] })
  fireEvent.touchMove(element, { touches: [{ clientX: x, clientY: y }] })
  fireEvent.touchEnd(element)
}

/** Presses a button of the dialog, and waits until that has gone: the next one isn't taken for it. */
export async function pressInDialog(name: string): Promise<void> {
  const dialog = await screen.findByRole('dialog')
  fireEvent.click(within(dialog).getByRole('button', { name }))
  await expect.poll(() => dialog.isConnected, { timeout: 5_000 }).toBe(false)
}
