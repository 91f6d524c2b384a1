/*
 * Tests the cards and notices around an app by what a member sees and can press. Most cases start
 * from JSON as the server sends it and go through the real parsers, so they cover parsing and
 * drawing together. Answers of the phone and the browser's history are mocked where a view depends
 * on them. The last group sends touches to check when a sideways drag leaves the page.
 */
import { cleanup, fireEvent, screen } from '@testing-library/react'
import type { ReactNode } from 'react'
import { describe, expect, it, vi } from 'vitest'
import { phone } from '#phone'
import { BackendError } from '../core/backendErrors.ts'
import { parsePerkSlotQuota } from '../core/balances.ts'
import type { JsonObject } from '../core/json.ts'
import { parseAppListing } from '../records/appListing.ts'
import { parseAppTester } from '../records/appRecords.ts'
import { parseCleanupAppList } from '../records/cleanup.ts'
import { EdgeSwipeBack } from '../ui/controls/EdgeSwipeBack.tsx'
import { shownToast } from '../ui/controls/toast.ts'
import { showView } from '../ui/testView.tsx'
import { AppHeaderCard } from './AppHeaderCard.tsx'
import { CleanupAppCard } from './CleanupAppCard.tsx'
import { iconSyncTriedApps, needsDeviceIconSync } from './deviceIconCheck.ts'
import { InactivePauseNotice } from './InactivePauseNotice.tsx'
import { usePerkLimitError } from './perkLimits.tsx'
import { SlotUsageBanner } from './SlotUsageBanner.tsx'
import { TesterRow } from './TesterRow.tsx'

const show = (view: ReactNode) => showView(view).container

/**
 * The fields of a case override these defaults, so each case names only what matters to it.
 */
const app = (json: JsonObject = {}) => parseAppListing({ id: 'a', name: 'Recipes', status: 'active', ...json })
/**
 * Buttons with only an icon are known by their label, the others by their text.
 */
const buttons = () => screen.queryAllByRole('button').map((button) => button.getAttribute('aria-label') ?? button.textContent)

describe('the header of an app', () => {
  // The patterns end in $ to show that nothing follows the state. A group with a number reads
  // 'Group #7', one without it 'Group mode'.
  it.each<[JsonObject, RegExp | string]>([
    [{ rating_avg: 4 }, /rating4\.0$/],
    [{}, /–/],
    [{ status: 'draft', group_id: 'g', mode: 'group', group_seq: 7 }, /PausedGroup #7$/],
    [{ group_id: 'g', mode: 'group' }, /Group mode$/],
    [{ status: 'frozen' }, /frozen$/],
  ])('%j', (json, text) => expect(show(<AppHeaderCard app={app(json)} />).textContent).toMatch(text))

  it('names no state of an app that everybody tests, and shows its letter without an icon', () => {
    // A group id alone doesn't make it a group app; the mode has to be 'group' as well.
    const { textContent } = show(<AppHeaderCard app={app({ group_id: 'g' })} />)
    expect(textContent).toMatch(/^R/)
    expect(textContent).not.toMatch(/Testing|Group/)
  })
})

describe('a tester', () => {
  // Part days keep the cases off the edge of a day: 1.5 is expected to show as 1 day and 4.1 as 4.
  const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString()
  // The second case has no last report time, so its days count from the installation; its streak
  // of 1 gives no chip. The last case reported nine days ago by its time, but having tested today
  // wins: no missed days, no last day and no fading.
  it.each<[JsonObject, RegExp, boolean]>([
    [{}, /Installed \d\d\/\d\d · no reports yet$/, false],
    [{ installed_at: daysAgo(1.5), reports_total: 1, streak_day: 1 }, /1 report1 day without reports$/, false],
    [{ last_report_at: daysAgo(4.1), last_report_day: '2025-07-03' }, /last 03\/074 days without reports$/, true],
    [{ last_report_at: daysAgo(9), tested_today: true, last_report_day: '2025-07-03', streak_day: 2, pending_count: 3 },
      /no reports yetTested today2-day streak3 pending review$/, false],
  ])('%j', (json, text, fades) => {
    const row = show(<TesterRow tester={parseAppTester({ display_name: 'An', ...json })} onTap={vi.fn()} />)
    expect(row.textContent).toMatch(text)
    expect(row.querySelector('[class*=inactive]') !== null).toBe(fades)
  })
})

describe('an app to remove', () => {
  const row = (json: JsonObject) => {
    const [item] = parseCleanupAppList({ items: [{ id: 'a', name: 'Recipes', days_paused: 1, ...json }] }).items
    // Fails with a clear message if the parser drops the item, and lets the type checker rely on
    // it below.
    if (!item) throw new Error('no item')
    return item
  }
  const actions = { onUninstall: vi.fn(), onReopen: vi.fn(), onDeleteMyApp: vi.fn(), onAdminDelete: vi.fn() }
  // After the name come the JSON, whether an administrator looks, what the phone answers about the
  // app, the buttons and the text. The server says installed in the first two cases; only a plain
  // false from the phone takes 'Uninstall' away, while undefined leaves the server's word
  // standing.
  it.each<[string, JsonObject, boolean, boolean | undefined, string[], RegExp]>([
    ['a tester', { installed_by_me: true }, false, undefined, ['Uninstall'], /paused 1 day.*Installed/],
    ['a tester without it', { installed_by_me: true, package_name: 'p' }, false, false, [], /Removed/],
    ['the owner', { installed_by_me: true, is_owner: true }, false, undefined,
      ['Recipes', 'Uninstall', 'Resume accepting testers', 'Delete my app'], /Recipes/],
    ['an administrator', { active_missions: 2 }, true, undefined, ['Recipes', 'Xóa khỏi hệ thống'], /2 nhiệm vụ chưa kết thúc/],
  ])('offers %s what they can do', async (_, json, adminView, installed, expected, text) => {
    vi.spyOn(phone, 'callDevice').mockResolvedValue(installed)
    const card = show(<CleanupAppCard row={row(json)} busy={false} adminView={adminView} {...actions} />)
    // The phone answers through a promise, so the buttons may change after the first drawing.
    await vi.waitFor(() => expect(buttons()).toEqual(expected))
    expect(card.textContent).toMatch(text)
  })
})

it('offers an inactive owner to reopen only when that can work', () => {
  const resume = vi.fn()
  show(<InactivePauseNotice canReopen onResume={resume} busy={false} />)
  fireEvent.click(screen.getByText('Resume accepting testers'))
  expect(resume).toHaveBeenCalledOnce()
  // Takes the first notice away, so that the second is the only one searched.
  cleanup()
  // Nothing is passed to resume with here, so the notice must offer another way on, to the front
  // page.
  const { navigation } = showView(<InactivePauseNotice canReopen busy={false} />)
  fireEvent.click(screen.getByText('Test other apps'))
  expect(navigation.go).toHaveBeenCalledWith('/')
})

describe('slots and gems', () => {
  // Without a limit there is no banner. With 12 reports and 15 needed, the full banner asks for 3
  // more. The space at the end of a text is the one before the help button, which adds no text
  // itself.
  it.each<[JsonObject, string]>([
    [{ used: 1 }, ''],
    [{ used: 1, slots: 2 }, 'Slots in use: 1/2. '],
    [{ used: 2, slots: 2, reports: 12, need_for_next: 15 },
      'No free slot: you can’t post another app — send 3 more test reports to unlock 1 more slot. '],
  ])('of %j', (quota, text) =>
    expect(show(<SlotUsageBanner quota={parsePerkSlotQuota(quota)} use="app" />).textContent).toBe(text))

  const Refused = ({ error }: { error: unknown }) => {
    const showPerkLimitError = usePerkLimitError()
    return <button type="button" onClick={() => showPerkLimitError(error, 'bonus')}>try</button>
  }
  // The details carry the numbers for the message, split by '|': in '12|5|2|15' the 12 reports, 2
  // slots in use and 15 needed give 'send 3 more'. With the last part absent, the error's own
  // message is shown and no explanation is offered.
  it.each([
    ['no_gem', '40|10|4|10', /^No \uE000 left: send 10 more test reports/, /You have 0 .*Send 10 more reports/s],
    ['perk_slots_full', '12|5|2|15', /turn on another bonus — send 3 more/, /You have 12 reports and use 2 slots/],
    ['perk_slots_full', '12|5|2', /^refused$/, undefined],
  ])('a refusal %s with %s is explained', async (hint, details, text, explanation) => {
    show(<Refused error={new BackendError({ message: 'refused', hint, details })} />)
    fireEvent.click(screen.getByText('try'))
    const toast = shownToast.get()
    expect(toast?.text).toMatch(text)
    expect(toast?.action).toBe(explanation && 'ⓘ')
    // Does what a tap on the toast's button would do, which should open the explanation as a
    // dialog.
    toast?.onAction?.()
    if (explanation) expect((await screen.findByRole('dialog')).textContent).toMatch(explanation)
  })
})

it('looks for a better icon or name on a phone that has the app, once', () => {
  const shown = { name: ' COM.a ', package_name: 'com.a', icon_url: 'i', installed_by_me: true }
  const needs = (json: JsonObject) => needsDeviceIconSync(app(json))
  // In order: the name is just the package name apart from case and spaces; name and icon are both
  // good; the icon is from a screenshot; the app isn't on this phone; an owner has no icon.
  expect([
    needs(shown), needs({ ...shown, name: 'A' }), needs({ ...shown, name: 'A', icon_source: 'screenshot' }),
    needs({ ...shown, installed_by_me: false }), needs({ name: 'A', is_owner: true }),
  ]).toEqual([true, false, true, false, true])
  // The same app that needed a sync above is now left alone, since one try per start is enough.
  iconSyncTriedApps.add('a')
  expect(needs(shown)).toBe(false)
  // The set belongs to the module and outlives this test, so the id must not stay in it.
  iconSyncTriedApps.clear()
})

describe('a drag over pages that turn sideways', () => {
  // Each row has how far the pager is scrolled, the points the finger passes and how often the
  // page may close. Three moves of one drag close it once, a drag of 60 across and 90 down counts
  // as scrolling, and at 300 the pager still has a page to turn back to.
  it.each([
    ['to the right on the first page', 0, [[60, 0]], 1],
    ['further and further', 0, [[30, 0], [60, 0], [200, 0]], 1],
    ['downwards', 0, [[60, 90]], 0],
    ['from a later page', 300, [[200, 0]], 0],
  ])('%s', (_, scrollLeft, steps, closed) => {
    const back = vi.spyOn(window.history, 'back').mockReturnValue()
    show(<EdgeSwipeBack><div data-testid="pager" style={{ overflowX: 'auto' }}>page</div></EdgeSwipeBack>)
    const pager = screen.getByTestId('pager')
    // Sizes are set by hand: content of 900 in a window of 300 makes three pages side by side.
    Object.defineProperties(pager, { scrollWidth: { value: 900 }, clientWidth: { value: 300 }, scrollLeft: { value: scrollLeft } })
    fireEvent.touchStart(pager, { touches: [{ clientX: 0, clientY: 0 }] })
    for (const [clientX, clientY] of steps) fireEvent.touchMove(pager, { touches: [{ clientX, clientY }] })
    expect(back).toHaveBeenCalledTimes(closed)
  })

  // The outer box may scroll but has nothing more to show, so the drag closes the page. The row
  // inside it does have more, and keeps the drag for itself even at its start.
  it.each([['a page that is the only one', 'page', 1], ['a row of pictures on it', 'row', 0]])('on %s', (_, name, closed) => {
    const back = vi.spyOn(window.history, 'back').mockReturnValue()
    show(
      <EdgeSwipeBack>
        <div style={{ overflowX: 'auto' }}><p data-testid="page">page</p><div data-testid="row" style={{ overflowX: 'auto' }}>row</div></div>
      </EdgeSwipeBack>,
    )
    Object.defineProperties(screen.getByTestId('row'), { scrollWidth: { value: 900 }, clientWidth: { value: 300 } })
    fireEvent.touchStart(screen.getByTestId(name), { touches: [{ clientX: 0, clientY: 0 }] })
    fireEvent.touchMove(screen.getByTestId(name), { touches: [{ clientX: 200, clientY: 0 }] })
    expect(back).toHaveBeenCalledTimes(closed)
  })
})
