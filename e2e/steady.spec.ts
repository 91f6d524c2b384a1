/*
 * Checks that the interface holds still for whoever uses it: a hurried second tap hits nothing
 * new, fields don't jump while something grows around them, and the focus returns to where it was.
 * To catch short moments, the tests stop or step the page's clock, slow down animations and hold
 * back answers of the server. Taps go to fixed points on the screen, measured beforehand, as a
 * finger would do.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, signIn, test } from './world.ts'

/**
 * The upper edge in whole pixels. An element without a box gives NaN, which fails the comparisons
 * by size below, where a 0 could pass.
 */
const topOf = async (element: Locator) => Math.round((await element.boundingBox())?.y ?? Number.NaN)

test('a second tap on "Accept" answers nothing that nobody has seen', async ({ page }) => {
  await page.clock.install()
  await signIn(page, 'minh')
  await page.goto('/reports/inbox')
  let answered = 0
  // Counts the requests as they leave, whatever their answer.
  page.on('request', (request) => { if (request.url().endsWith('/rpc/review_report')) answered++ })
  const reports = page.getByRole('article')
  const accept = reports.first().getByRole('button', { name: 'Accept' })
  // The box is measured relative to the window, so scrolling has to be over by then.
  await accept.scrollIntoViewIfNeeded()
  const next = await reports.nth(1).getAttribute('aria-label')
  const { x, y, width, height } = await accept.boundingBox() ?? { x: 0, y: 0, width: 0, height: 0 }
  // A click through the locator would wait for the button and follow it. This one hits the same
  // point whatever lies there by now: x 300 and width 80 give 340.
  const tap = () => page.mouse.click(x + width / 2, y + height / 2)

  // From here on time goes in steps, and stands still once the report leaves.
  await page.clock.pauseAt(Date.now() + 60_000)
  await tap()
  // Moves the page's time on by 20 ms per attempt until the report is marked as leaving. The clock
  // then stands still, which stretches that short moment for the taps below.
  await expect(async () => {
    await page.clock.runFor(20)
    await expect(page.locator('[data-settling]')).toHaveCount(1, { timeout: 100 })
  }).toPass()
  // All three land where the button was, and must not answer the report that moves up.
  for (const _ of [1, 2, 3]) await tap()
  expect(answered).toBe(1)

  // Enough time for the report to be gone and for the next one to take its place.
  await page.clock.runFor(500)
  await expect(reports.first()).toHaveAccessibleName(next ?? '')
  await page.clock.resume()
  // The protection has to end: the next report can be answered once it has settled.
  await reports.first().getByRole('button', { name: 'Accept' }).click()
  await expect.poll(() => answered).toBe(2)
})

/**
 * One round per decision. `list` is the call that loads the list, which the test holds back, and
 * `confirmation` is given where a dialog asks first. The glow list comes twice because it offers
 * two decisions.
 */
const adminDecisions = [
  { path: '/admin/completion-proofs', list: 'admin_completion_proofs', button: 'Duyệt (+10)' },
  { path: '/admin/app-proofs', list: 'admin_app_group_proofs', button: 'Duyệt (+15)' },
  { path: '/admin/glow', list: 'admin_glow_list', button: 'Duyệt' },
  { path: '/admin/glow', list: 'admin_glow_list', button: 'Bỏ quyết định' },
  { path: '/admin/bug-reports', list: 'admin_bug_reports', button: 'Đã xử lý', confirmation: 'Xong' },
  { path: '/admin/blocks', list: 'admin_block_reports', button: 'Xóa báo & mở lại', confirmation: 'Xóa & mở lại' },
]

test('what an administrator has decided offers nothing more, and makes room without a jump', async ({ page }) => {
  test.slow()
  // Asks for full motion, as the movement of the list is what is being tested.
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  await page.clock.install()
  await signIn(page, 'ha')
  let writes = 0
  // Matches calls that decide something, not those that load a list: `admin_glow_review` counts,
  // `admin_glow_list` doesn't.
  page.on('request', (request) => { if (/\/rpc\/admin_(review|glow_review|set|clear)/.test(request.url())) writes++ })
  for (const { path, list, button, confirmation } of adminDecisions) {
    await test.step(`${path}: ${button}`, async () => {
      writes = 0
      await page.goto(path)
      // `exact` matters here, since "Duyệt" is also the beginning of "Duyệt (+10)".
      const decision = page.getByRole('main').getByRole('button', { name: button, exact: true }).first()
      await decision.scrollIntoViewIfNeeded()
      // Climbs from the button to the element whose parent is laid out with `display: contents`,
      // takes that as the row, and keeps the one after it. A handle stays with this very element
      // when the list changes, where a locator would search again.
      const next = await decision.evaluateHandle((element) => {
        let row: Element | null = element
        while (row?.parentElement && getComputedStyle(row.parentElement).display !== 'contents') row = row.parentElement
        return row?.nextElementSibling
      })
      // Null if no row follows; the comparison below then has null on both sides.
      const topOfNext = () => next.evaluate((row) => row && Math.round(row.getBoundingClientRect().top))
      const { x, y, width, height } = await decision.boundingBox() ?? { x: 0, y: 0, width: 0, height: 0 }
      const tap = () => page.mouse.click(x + width / 2, y + height / 2)
      const dialog = page.getByRole('dialog')
      const expectNothingMore = async () => {
        await expect(dialog).toHaveCount(0)
        for (const _ of [1, 2]) {
          await tap()
          // `count` looks once, right after the tap. An expectation that waits would also pass if
          // a dialog opened and closed again.
          expect(await dialog.count()).toBe(0)
        }
        expect(writes).toBe(1)
      }

      let release = () => {}
      // The function given to the promise runs at once, so `release` already is the real one when
      // the route is set up.
      const isReleased = new Promise<void>((done) => { release = done })
      // Set up after the list was first loaded, so it holds back the reload that follows the
      // decision. Until `release`, the page has to manage with the old list.
      await page.route(`**/rpc/${list}`, async (route) => {
        await isReleased
        await route.continue()
      })
      await tap()
      if (confirmation !== undefined) await dialog.getByRole('button', { name: confirmation, exact: true }).click()
      // The message shows that the decision went through, while the fresh list is still waiting.
      await expect(page.locator('[data-toasts]')).toContainText(/^Đã /)
      await expectNothingMore()

      // From here on time stands still, for the list's own movement too.
      const before = await topOfNext()
      // Reads the page's own clock, because earlier rounds have moved it ahead of the test's.
      await page.clock.pauseAt(await page.evaluate(() => Date.now() + 1000))
      // The page's clock doesn't govern CSS animations, so they are paused separately.
      await page.addStyleTag({ content: '* { animation-play-state: paused !important }' })
      release()
      await expect(async () => {
        await page.clock.runFor(20)
        await expect(page.locator('[data-settling]').first()).toBeAttached({ timeout: 100 })
      }).toPass()
      // At the start of its way out, the decided row still takes up its full space.
      expect(await topOfNext()).toBe(before)
      await expectNothingMore()
      await page.clock.resume()
      await page.unroute(`**/rpc/${list}`)
    })
  }
})

/** Except what turns for good. */
const nothingMoves = (page: Page) => expect.poll(() => page.evaluate(() =>
  document.getAnimations().every(({ playState, effect }) => playState !== 'running' || effect?.getTiming().iterations === Infinity))).toBe(true)

test('a field stays where it is while the form grows above it, and above the keyboard', async ({ page }) => {
  await signIn(page, 'linh')
  for (const reducedMotion of ['no-preference', 'reduce'] as const) {
    await page.emulateMedia({ reducedMotion })
    let answer = (): void => undefined
    // Holds the store lookup until `answer` is called, so the form can be measured before it
    // grows.
    await page.route('**/store/com.example.unknown_app', (route) => { answer = () => void route.continue() })
    await page.goto('/apps/new')
    await page.getByLabel('Play Store link').fill('https://play.google.com/store/apps/details?id=com.example.unknown_app')
    const name = page.getByLabel('App name (optional)')
    // Begins to listen before the click, which may send the request at once by taking the focus
    // from the link field.
    const isAsked = page.waitForRequest('**/store/com.example.unknown_app')
    await name.click()
    await isAsked
    await expect(page.getByRole('button', { name: 'Open Chrome' })).toHaveCount(0)
    await nothingMoves(page)
    const before = await topOf(name)
    answer()
    await expect(page.getByRole('button', { name: 'Open Chrome' })).toBeVisible()
    await nothingMoves(page)
    // Both positions are rounded, so a difference of one pixel is let through.
    expect(Math.abs(await topOf(name) - before)).toBeLessThanOrEqual(1)
    await page.unroute('**/store/com.example.unknown_app')
  }

  const name = page.getByLabel('App name (optional)')
  // The lower window stands for an open keyboard. The upper edge must end at 393 or above, as 393
  // + 56 is still below 450.
  await page.setViewportSize({ width: 412, height: 450 })
  await expect.poll(async () => (await topOf(name)) + 56).toBeLessThan(450)
})

test('a field in a dialog stays in view above the keyboard while its text grows', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 640 })
  await signIn(page, 'minh')
  await page.goto('/reports/inbox')
  await page.getByRole('button', { name: 'Reject' }).first().click()
  const reason = page.getByLabel('Reason (required)')
  await reason.click()
  await page.setViewportSize({ width: 360, height: 270 })
  // The field starts with one line and each Enter adds another, so the numbers name the line just
  // begun.
  for (const line of [2, 3, 4]) {
    await reason.press('Enter')
    await page.waitForTimeout(100)
    // Finds the nearest scrolling ancestor and measures how far the field reaches below its lower
    // edge. A field ending at 260 in a scroller ending at 250 gives 10, which passes; from 24 on
    // it fails.
    const hidden = await reason.evaluate((field) => {
      let scroller = field.parentElement
      while (scroller && getComputedStyle(scroller).overflowY !== 'auto') scroller = scroller.parentElement
      return field.getBoundingClientRect().bottom - (scroller?.getBoundingClientRect().bottom ?? 0)
    })
    expect(hidden, `below line ${line}`).toBeLessThan(24)
  }
})

test('a second tap reaches nothing that has just come', async ({ page }) => {
  await signIn(page, 'linh')
  const bell = page.getByRole('button', { name: /Notifications/ })
  await bell.waitFor()
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Animation.enable')
  // At a rate of 0.001 an animation of 200 ms takes 200 seconds, long enough to look at its
  // beginning.
  const moveAt = (playbackRate: number) => devtools.send('Animation.setPlaybackRate', { playbackRate })
  // Asks which element lies at the middle of the target. A child of the target counts as well; a
  // layer on top doesn't.
  const takesTaps = (target: Locator) => target.evaluate((element) => {
    const { x, y, width, height } = element.getBoundingClientRect()
    return element.contains(document.elementFromPoint(x + width / 2, y + height / 2))
  })
  /** What an action brings takes no taps as long as time stands still for it. */
  const expectToSettle = async (target: Locator, action: () => Promise<void>) => {
    await moveAt(0.001)
    await action()
    await target.waitFor()
    // Looks once without waiting, since the slowed animation holds this state.
    expect(await takesTaps(target)).toBe(false)
    await moveAt(1)
    await expect.poll(() => takesTaps(target)).toBe(true)
  }
  const volume = page.getByRole('button', { name: 'Notification volume' })
  // Three arrivals in turn: a page, a dialog over it, and the page again as the dialog closes. The
  // order matters, as each step starts from what the last one opened.
  await expectToSettle(volume, () => bell.click())
  await expectToSettle(page.getByRole('dialog').getByRole('heading').first(), () => volume.click())
  await expectToSettle(volume, () => page.keyboard.press('Escape'))
})

test('the focus begins at a page’s title and comes back to what opened the page', async ({ page }) => {
  const focused = (of: Page) => of.locator(':focus')
  await page.goto('/login')
  await expect(focused(page)).toHaveRole('heading')
  await signIn(page, 'linh')
  const notifications = page.getByRole('button', { name: /^Notifications/ })
  // Uses the keyboard, so the focus is on the button when the page opens and has a place to return
  // to.
  await notifications.press('Enter')
  await expect(focused(page)).toHaveRole('heading')
  await page.goBack()
  await expect(notifications).toBeFocused()

  // The button goes with its bar; the second time the tab is there already.
  const profile = page.getByRole('banner').getByRole('button', { name: 'Profile' })
  for (const _ of [1, 2]) {
    await profile.press('Enter')
    await expect(focused(page)).toHaveRole('heading')
    // The button must be gone before going back, or the next round could press the old one.
    await expect(profile).toHaveCount(0)
    await page.goBack()
  }

  // A tab leaves an entry in the history too, so going back leads to "Today" and not out of the
  // home.
  await page.getByRole('button', { name: 'Ranking' }).click()
  await page.goBack()
  await expect(page.getByRole('button', { name: 'Today', exact: true }).first()).toBeVisible()
  await expect(page.getByRole('heading', { name: 'Apps to test' })).toBeVisible()
})
