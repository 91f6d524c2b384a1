/*
 * Checks who is redirected where, which screen a path opens, and how the stack of pages behaves.
 * The two tables call plain functions; the stack tests run against the window's history, which
 * changes a moment later than the stack, so they wait before they read the address or go back.
 * Each stack listens to the shared sign-in and recovery values, so a test changes those to make
 * the stack judge its pages again, and the stack has to be disposed before the next test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { passwordRecoveryPending, signedInUser } from '../backend/session.ts'
import { parseLocation } from './location.ts'
import { createPageStack, type Page, type PageStack } from './pageStack.ts'
import { signInRedirect } from './redirect.ts'
import { matchRoute } from './routes.ts'

const member = { userId: 'u1', isAnonymous: false }
const guest = { userId: 'g1', isAnonymous: true }

it.each([
  // path, signed out, guest, member, member with a new password to choose
  ['/', undefined, undefined, undefined, '/reset-password'],
  ['/rules', undefined, undefined, undefined, '/reset-password'],
  ['/reset-password', undefined, undefined, undefined, undefined],
  ['/apps/x', undefined, undefined, undefined, '/reset-password'],
  ['/apps/new', undefined, undefined, undefined, '/reset-password'],
  ['/apps/x/report', '/login', undefined, undefined, '/reset-password'],
  ['/apps/x/edit', '/login', '/login', undefined, '/reset-password'],
  ['/profile', '/login', '/login', undefined, '/reset-password'],
  ['/no/such/page', '/login', '/login', undefined, '/reset-password'],
  ['/login', undefined, undefined, '/', '/reset-password'],
  ['/register', undefined, undefined, '/', '/reset-password'],
  ['/Login', '/login', '/login', undefined, '/reset-password'],
])('%s leads a visitor to %s, a guest to %s, a member to %s and one in recovery to %s', (path, ...expected) => {
  // The visitor and the guest are asked with a pending recovery too, and their columns still hold
  // the ordinary answers: the flag counts for members only.
  expect([
    signInRedirect(path, undefined, true), signInRedirect(path, guest, true),
    signInRedirect(path, member, false), signInRedirect(path, member, true),
  ]).toEqual(expected)
})

// A fixed path wins only as a whole: '/apps/new' has its own screen, but in '/apps/new/edit' the
// word is read as an app id. Values that don't fit fall back: 'FAQ' in capitals gives the 'rules'
// tab, and 'abc' gives a count of 0. An empty id, as in '/apps/', matches nothing.
it.each<[string, string | undefined, object]>([
  ['/apps/new', '/apps/new', {}],
  ['/apps/new/edit', '/apps/:id/edit', { appId: 'new' }],
  ['/apps/a%20b?x=1', '/apps/:id', { appId: 'a b' }],
  ['/rules?tab=faq', '/rules', { initialTab: 'faq' }],
  ['/rules?tab=FAQ#faq', '/rules', { initialTab: 'rules' }],
  ['/reports/r/add-images?app=a&have=3&name=Notes', '/reports/:id/add-images', { reportId: 'r', appId: 'a', have: 3, appName: 'Notes' }],
  ['/reports/r/add-images?have=abc', '/reports/:id/add-images', { appId: '', have: 0, appName: '' }],
  ['/apps/a/testers/t', '/apps/:id/testers/:tester', { mode: 'app', testerId: 't', testerName: undefined }],
  ['/apps/', undefined, {}],
  ['/nowhere', undefined, {}],
])('%s opens the screen of %s', (location, pattern, props) => {
  const matched = matchRoute(parseLocation(location), undefined)
  expect(matched?.route.pattern).toBe(pattern)
  // An unmatched path has no props, so an empty object stands in for them. Props beyond the listed
  // ones are accepted.
  expect(matched?.props ?? {}).toMatchObject(props)
})

describe('the page stack', () => {
  let stack: PageStack
  const shown = () => stack.pages.get().map(({ location }) => location.full)
  const address = () => window.location.pathname + window.location.search
  /** The browser's history follows a moment later. */
  const follows = (path: string) => vi.waitFor(() => expect(address()).toBe(path))
  const start = (location?: string) => { stack = createPageStack(location) }

  // Both have to be set before a stack is created: it judges its first pages by the signed-in
  // user, and without a given location it can read the window's address.
  beforeEach(() => {
    signedInUser.set(member)
    window.history.replaceState(null, '', '/')
  })
  afterEach(() => {
    // Disposed first, so that clearing the recovery flag doesn't make this stack judge its pages
    // again.
    stack.dispose()
    passwordRecoveryPending.set(false)
  })

  it('puts what is opened alone on the home page, and keeps that page when somebody returns to it', () => {
    start('/missions/m/escrow?new=1')
    expect(shown()).toEqual(['/', '/missions/m/escrow?new=1'])
    const [home] = stack.pages.get()
    stack.go('/hub')
    expect(shown()).toEqual(['/', '/hub'])
    stack.go('/')
    // The comparison includes the page's key, so a newly made home page would fail here even with
    // the same path.
    expect(stack.pages.get()).toEqual([home])
    // Onboarding stands alone, so no home page is put beneath it.
    stack.go('/onboarding')
    expect(shown()).toEqual(['/onboarding'])
  })

  it('goes back with the browser, one page at a time, and tells the opener the result', async () => {
    start()
    const results: unknown[] = []
    void stack.push('/hub').then((result) => results.push(result))
    // The results are listed in the order of closing. '/ledger' closes first through the browser
    // and gives undefined; '/hub' then closes with 'done'.
    void stack.push('/ledger').then((result) => results.push(result))
    // A second tap.
    await stack.push('/ledger')
    // The repeated push has resolved at once because '/ledger' was already on top. Had it opened
    // another page, the await before this line would hang until that page closed.
    await follows('/ledger')
    window.history.back()
    await vi.waitFor(() => expect(shown()).toEqual(['/', '/hub']))
    stack.pop('done')
    await follows('/')
    expect(results).toEqual([undefined, 'done'])
    // Only the home page is left, so the system's back button has nothing to close.
    expect(stack.back()).toBe(false)
  })

  it('puts a page in the place of the top one, so that "back" never finds that one again', async () => {
    start('/apps/x')
    const closed = vi.fn()
    void stack.push('/apps/x/missions/new').then(closed)
    await follows('/apps/x/missions/new')
    const [home, app] = stack.pages.get()
    stack.replace('/missions/m', { isNew: true })
    await follows('/missions/m')
    // The replaced page is closed without a result, so its opener isn't left waiting.
    expect(closed).toHaveBeenCalledWith(undefined)
    expect(stack.pages.get().at(-1)?.extra).toEqual({ isNew: true })
    window.history.back()
    await vi.waitFor(() => expect(stack.pages.get()).toEqual([home, app]))

    stack.go('/')
    // The top page is now the base itself. Replacing it goes the way of `go`, which keeps the home
    // page beneath: '/hub' lands on '/', not in its place.
    stack.replace('/hub')
    expect(shown()).toEqual(['/', '/hub'])
    // Signing out already drops '/hub'; asking for it again then leads to the sign-in page.
    signedInUser.set(undefined)
    stack.replace('/hub')
    expect(shown().at(-1)).toBe('/login')
  })

  it('closes and replaces the page that asked for it, whatever the user has opened or closed since', async () => {
    start()
    const closed = vi.fn()
    void stack.push('/groups/custom/new').then(closed)
    // Bound to the page at index 1, not to whatever is on top later.
    const form = stack.navigationOf(stack.pages.get()[1] as Page)
    void stack.push('/notifications')
    form.replace('/group/g')
    expect(shown()).toEqual(['/', '/group/g', '/notifications'])
    // The form left the stack when it was replaced, so its place is now -1: `pop` and `replace` do
    // nothing, and `canPop` is false.
    form.pop()
    form.replace('/hub')
    expect([shown(), form.canPop()]).toEqual([['/', '/group/g', '/notifications'], false])
    const group = stack.navigationOf(stack.pages.get()[1] as Page)
    expect(group.canPop()).toBe(true)
    // Takes out the middle page and leaves '/notifications' on top of '/'.
    group.pop()
    await follows('/notifications')
    window.history.back()
    await vi.waitFor(() => expect(shown()).toEqual(['/']))
    expect(closed).toHaveBeenCalledOnce()
  })

  it('lets a view take "back", and stays on the page', async () => {
    start()
    void stack.push('/hub')
    // `stop` is assigned on the next line, which works because the handler reads it only when
    // called. By removing itself it lets the following "back" reach the page.
    const handler = vi.fn(() => stop())
    const stop = stack.interceptBack(handler)
    await follows('/hub')
    // A handler counts as one more step in the browser's depth, 3 here for two pages. The timer
    // gives queued work a turn before the step back.
    await new Promise((resolve) => { setTimeout(resolve) })
    window.history.back()
    await vi.waitFor(() => expect(handler).toHaveBeenCalledTimes(1))
    expect(shown()).toEqual(['/', '/hub'])
    // With the handler gone, this closes '/hub'; the handler's count stays at 1.
    expect(stack.back()).toBe(true)
    await follows('/')
    expect(handler).toHaveBeenCalledTimes(1)
  })

  it('finds the pages again after a reload, unless they are no longer allowed', async () => {
    start()
    void stack.push('/hub')
    await follows('/hub')
    // Disposing leaves the pages unclosed, as a reload would, and the next stack picks them up
    // because it is started without a location.
    stack.dispose()
    start()
    expect(shown()).toEqual(['/', '/hub'])
    stack.dispose()
    // No stack is listening now, so the check happens at the next start. '/hub' is no longer
    // allowed, so the earlier list is dropped as a whole and the address is opened afresh, which
    // leads to the sign-in page alone.
    signedInUser.set(undefined)
    start()
    expect(shown()).toEqual(['/login'])
  })

  it('judges the base page when somebody signs in or out, and drops what is no longer allowed on top', () => {
    signedInUser.set(undefined)
    start('/apps/x')
    void stack.push('/profile')
    expect(shown()).toEqual(['/', '/apps/x', '/login'])
    // '/hub' would be redirected to '/login' as well, and that is already on top, so no second
    // sign-in page is opened.
    void stack.push('/hub')
    expect(shown()).toEqual(['/', '/apps/x', '/login'])
    signedInUser.set(guest)
    expect(shown()).toEqual(['/', '/apps/x', '/login'])
    // A member is sent away from '/login'. On top of others such a page is dropped, not replaced
    // by its target.
    signedInUser.set(member)
    expect(shown()).toEqual(['/', '/apps/x'])

    void stack.push('/rules')
    void stack.push('/profile')
    signedInUser.set(undefined)
    expect(shown()).toEqual(['/', '/apps/x', '/rules'])

    stack.go('/login')
    void stack.push('/register')
    // Here the base itself, '/login', is no longer allowed. It is rebuilt from its redirect, '/',
    // and '/register' on top goes with it.
    signedInUser.set(member)
    expect(shown()).toEqual(['/'])
  })

  it('holds a member on the new password until it is changed', () => {
    start('/hub')
    passwordRecoveryPending.set(true)
    expect(shown()).toEqual(['/reset-password'])
    // Both paths turn into '/reset-password': the push finds it already on top and opens nothing,
    // while `go` puts a new copy in its place.
    void stack.push('/rules')
    stack.go('/')
    expect(shown()).toEqual(['/reset-password'])
    // The reset page remains allowed without the flag, so the stack doesn't leave it by itself;
    // the `go` after this does.
    passwordRecoveryPending.set(false)
    stack.go('/')
    expect(shown()).toEqual(['/'])
  })
})
