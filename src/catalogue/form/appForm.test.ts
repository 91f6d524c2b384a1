import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { phone } from '#phone'
import { callProcedure } from '../../backend/client.ts'
import { createScope, type Scope } from '../../backend/scope.ts'
import { signedInUser } from '../../backend/session.ts'
import { uploadAppIcon } from '../../backend/uploads.ts'
import { NetworkError } from '../../core/backendErrors.ts'
import { openPreferences } from '../../platform/preferences.ts'
import { parseAppListing } from '../../records/appListing.ts'
import { type AppForm, createAppForm, type FormScreen } from './appForm.ts'
import { type AppFormState, appFormErrors, initAppFormState, prefillFromApp, upsertParameters } from './appFormState.ts'
import { startAppForm } from './formLife.ts'
import { finishIconUpload, pendingShareProvider, updatePendingShare } from './pendingShare.ts'
import { saveAppForm } from './saveAppForm.ts'
import { lookUpStorePage, onPackageChanged, onStoreLinkChanged } from './storeLookup.ts'

vi.mock('../../backend/uploads.ts')
vi.mock('../../backend/client.ts', async (original) => ({
  ...(await original<typeof import('../../backend/client.ts')>()), callProcedure: vi.fn(),
}))

const linkTo = (name: string) => `https://play.google.com/store/apps/details?id=com.example.${name}`
const icon = (name: string) => `https://icons.example/${name}.png`

let scope: Scope
let told: string[]
let startOver: (() => void) | undefined
let stops: (() => void)[]
/** Answers of the store that a test holds back. */
let answers: Map<string, (page: { status: number; html: string }) => void>

const screen: FormScreen = {
  tell: (_vi, en) => void told.push(en),
  tellFailure: (error) => void told.push(String(error)),
  tellSaveFailure: (error) => void told.push(`not saved: ${String(error)}`),
  tellRestored: (undo) => { startOver = undo },
  askToSignIn: () => void told.push('sign in'),
  confirmCroppedIcon: async () => true,
  askToPickScreenshot: async () => false,
  leave: (path) => void told.push(`left to ${path}`),
}

function openForm(appId?: string, initial: AppFormState = initAppFormState): AppForm & { close: () => void } {
  const form = createAppForm(scope, () => screen, appId, initial)
  const close = startAppForm(form)
  stops.push(close)
  return Object.assign(form, { close })
}

const pageOf = (name: string) => ({
  status: 200, html: `<meta property="og:title" content="${name}"><meta property="og:image" content="${icon(name)}">`,
})
const aMoment = () => vi.advanceTimersByTimeAsync(1)
const aPause = () => vi.advanceTimersByTimeAsync(600)

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date('2026-03-01T08:00:00Z') })
  signedInUser.set({ userId: 'u1', isAnonymous: false })
  scope = createScope()
  told = []
  startOver = undefined
  stops = []
  answers = new Map()
  vi.spyOn(phone, 'readStorePage').mockImplementation(({ packageName }) =>
    new Promise((resolve) => { answers.set(packageName.replace('com.example.', ''), resolve) }))
  vi.mocked(uploadAppIcon).mockResolvedValue({ key: 'k', url: icon('phone') })
  const preferences = await openPreferences()
  for (const key of preferences.keys()) await preferences.remove(key)
})

afterEach(() => {
  for (const stop of stops) stop()
  scope.close()
  vi.useRealTimers()
  vi.clearAllMocks()
})

describe('the name and icon found in the store', () => {
  test('are those of the app that the link names, however fast it changes', async () => {
    const form = openForm()
    onStoreLinkChanged(form, linkTo('a'))
    await aPause()
    onStoreLinkChanged(form, linkTo('b'))
    answers.get('a')?.(pageOf('Anna'))
    await aPause()
    expect(form.state.get()).toMatchObject({ name: '', packageName: 'com.example.b', lookupState: 'loading' })
    answers.get('b')?.(pageOf('Bert'))
    await aMoment()
    expect(form.state.get()).toMatchObject({ name: 'Bert', iconLink: icon('Bert'), lookupState: 'found' })

    // A link that is there only for a moment asks nothing; going back to an app that was replaced asks again.
    answers.clear()
    onStoreLinkChanged(form, linkTo('c'))
    onStoreLinkChanged(form, linkTo('b'))
    await aPause()
    expect([...answers.keys()]).toEqual([])
    onStoreLinkChanged(form, linkTo('a'))
    await aPause()
    onStoreLinkChanged(form, linkTo('b'))
    await aPause()
    expect([...answers.keys()]).toEqual(['a', 'b'])
  })

  test('stop counting when the link or the package no longer names the app', async () => {
    for (const change of [
      (form: AppForm) => onStoreLinkChanged(form, 'nothing'),
      (form: AppForm) => onPackageChanged(form, 'com.example.other'),
    ]) {
      const form = openForm()
      onStoreLinkChanged(form, linkTo('a'))
      await aPause()
      change(form)
      answers.get('a')?.(pageOf('Anna'))
      await aMoment()
      expect(form.state.get()).toMatchObject({ name: '', lookupState: 'idle' })
    }
  })

  test('replace what was found before, never what was typed', async () => {
    const form = openForm()
    form.change({ link: linkTo('a') })
    void lookUpStorePage(form, 'com.example.a')
    answers.get('a')?.(pageOf('Anna'))
    await aMoment()
    form.change({ name: 'My own name' })
    onStoreLinkChanged(form, linkTo('b'))
    await aPause()
    answers.get('b')?.(pageOf('Bert'))
    await aMoment()
    expect(form.state.get()).toMatchObject({ name: 'My own name', iconLink: icon('Bert') })
  })

  test('come from this phone when the store shows nothing or can’t be reached', async () => {
    window.simulatedPhone?.install('com.example.here')
    vi.spyOn(phone, 'callDevice').mockImplementation(async (_method, args) =>
      args?.package === 'com.example.here' ? { label: 'Here', icon: new Uint8Array([1]) } : undefined)
    const form = openForm()
    for (const [name, answer, expected] of [
      ['here', { status: 404, html: '' }, { lookupState: 'foundLocal', name: 'Here', iconLink: icon('phone') }],
      ['gone', { status: 404, html: '' }, { lookupState: 'notPublic', name: '', iconLink: '' }],
      ['down', { status: 500, html: '' }, { lookupState: 'error', name: '', iconLink: '' }],
    ] as const) {
      onStoreLinkChanged(form, linkTo(name))
      await aPause()
      answers.get(name)?.(answer)
      await aMoment()
      expect(form.state.get()).toMatchObject(expected)
    }
  })
})

test('a package name that is typed rewrites the link and asks nothing', async () => {
  const form = openForm()
  onPackageChanged(form, 'com.example.typed')
  await aPause()
  expect(form.state.get()).toMatchObject({ link: linkTo('typed'), lookupState: 'idle' })
  expect(answers.size).toBe(0)
})

describe('a share', () => {
  const held = () => scope.get(pendingShareProvider)

  test('fills the form of a new app once; its picture follows and opens nothing again', async () => {
    const iconUpload = Symbol()
    updatePendingShare(scope, { packageName: 'com.example.a', title: 'Anna', iconUpload })
    const edited = openForm('id1')
    expect(held()?.consumed).toBe(false)
    const form = openForm()
    expect(form.state.get()).toMatchObject({ name: 'Anna', link: linkTo('a'), iconWork: 'share' })
    expect(held()?.consumed).toBe(true)
    finishIconUpload(scope, iconUpload, { iconUrl: icon('cut'), iconSource: 'screenshot' })
    expect(held()?.consumed).toBe(true)
    expect(form.state.get()).toMatchObject({ iconLink: icon('cut'), screenshotIconLink: icon('cut'), iconWork: undefined })
    expect(edited.state.get()).toEqual(initAppFormState)
    form.close()
    await (await openPreferences()).remove('app_form_drafts')
    expect(openForm().state.get()).toEqual(initAppFormState)
  })

  test('begins anew after one that was taken or that is about another app, and else adds to it', () => {
    updatePendingShare(scope, { packageName: 'com.example.a', title: 'Anna' })
    updatePendingShare(scope, { iconUrl: icon('Anna') })
    expect(held()).toMatchObject({ title: 'Anna', iconUrl: icon('Anna') })
    updatePendingShare(scope, { packageName: 'com.example.b' })
    expect(held()).not.toHaveProperty('title')
    openForm().close()
    updatePendingShare(scope, { iconUrl: icon('new') })
    expect(held()).not.toHaveProperty('packageName')
  })

  test('takes no picture of an earlier one, and tells why its own failed', () => {
    const form = openForm()
    const [first, second] = [Symbol(), Symbol()]
    updatePendingShare(scope, { iconUpload: first })
    updatePendingShare(scope, { iconUpload: second })
    finishIconUpload(scope, first, { iconUrl: icon('first') })
    expect(form.state.get()).toMatchObject({ iconLink: '', iconWork: 'share' })
    finishIconUpload(scope, second, { iconError: new Error('broken') })
    expect(form.state.get()).toMatchObject({ iconLink: '', iconWork: undefined })
    expect(told.at(-1)).toBe('Error: broken')
  })
})

describe('a form that was left', () => {
  test('is there again for a quarter of an hour, for the same user and app', async () => {
    const form = openForm()
    form.change({ name: 'Half', notes: 'typed' })
    form.close()
    await aMoment()
    const others = [openForm('id1')]
    signedInUser.set({ userId: 'u2', isAnonymous: false })
    others.push(openForm())
    signedInUser.set({ userId: 'u1', isAnonymous: false })
    await vi.advanceTimersByTimeAsync(14 * 60_000)
    const again = openForm()
    await aMoment()
    expect(again.state.get()).toMatchObject({ name: 'Half', notes: 'typed' })
    expect(others.map(({ state }) => state.get().notes)).toEqual(['', ''])
    startOver?.()
    expect(again.state.get()).toEqual(initAppFormState)

    again.change({ notes: 'old' })
    again.close()
    await vi.advanceTimersByTimeAsync(16 * 60_000)
    const late = openForm()
    await aMoment()
    expect(late.state.get().notes).toBe('')
  })

  test('is forgotten once it is saved, and kept when saving fails', async () => {
    const form = openForm()
    form.change({ link: linkTo('a'), packageName: 'com.example.a', testUsername: ' tester ' })
    for (const _ of ['saving', 'asking again']) vi.mocked(callProcedure).mockRejectedValueOnce(new NetworkError('offline'))
    await saveAppForm(form)
    expect(told).toEqual(['not saved: NetworkError: offline'])
    expect(form.state.get()).toMatchObject({ link: linkTo('a'), isSaving: false })

    vi.mocked(callProcedure).mockResolvedValue({ id: 'id1' })
    await saveAppForm(form)
    expect(vi.mocked(callProcedure).mock.lastCall).toEqual([
      'set_app_test_account', { p_app: 'id1', p_username: 'tester', p_password: null },
    ])
    expect(told.at(-1)).toBe('left to /apps/id1')
    form.close()
    await aMoment()
    const next = openForm()
    await aMoment()
    expect(next.state.get()).toEqual(initAppFormState)
  })
})

describe('what is sent', () => {
  const app = parseAppListing({
    id: 'id1', name: 'COM.example.a', package_name: 'com.example.a', play_url: linkTo('a'), icon_url: icon('cut'),
    icon_source: 'screenshot', optin_url: 'https://play.google.com/apps/testing/COM.Example.A',
  })
  const state = prefillFromApp(app)

  test.each<[string, Partial<AppFormState>, object]>([
    ['a name that is only the package name is none', {}, { p_id: 'id1', p_name: null, p_icon_source: 'screenshot', p_optin_url: app.optinUrl }],
    ['another icon is the owner’s', { iconLink: icon('own') }, { p_icon_url: icon('own'), p_icon_source: 'user' }],
    ['no icon at all', { iconLink: ' ' }, { p_icon_url: null, p_icon_source: 'user' }],
    ['the test link of another package goes', { packageName: 'com.example.b' }, { p_optin_url: null }],
  ])('%s', (_, changes, expected) => expect(upsertParameters('id1', { ...state, ...changes })).toMatchObject(expected))

  test.each<[Partial<AppFormState>, string[]]>([
    [{}, []],
    [{ link: '' }, ['link']],
    [{ link: 'https://play.google.com/apps/testing/com.example.a' }, ['link']],
    [{ packageName: 'com', name: 'x', iconLink: 'http://icons.example/a.png' }, ['packageName', 'name', 'iconLink']],
  ])('%o is wrong in %o', (changes, wrong) => expect(Object.keys(appFormErrors({ ...state, ...changes }))).toEqual(wrong))
})
