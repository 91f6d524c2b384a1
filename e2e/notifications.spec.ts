/*
 * Checks how news reaches members: as a message on the phone, live in the open inbox, with a
 * sound, and as the trail of a bug report between member and administrator. `tell` writes a
 * notification straight into the database, so a test decides when one arrives. Waits for a
 * response, request or socket are set up before the step that causes them and awaited afterwards,
 * since the event could otherwise slip by. Where delivery goes through the background, the checks
 * poll or have longer timeouts.
 */
import type { Page } from '@playwright/test'
import { newClient } from '../server/testClients.ts'
import { pickNewest } from './reporting.ts'
import { expect, openPhone, signIn, test, type World } from './world.ts'

/**
 * Gives undefined for an unknown member, which then reaches the query as a missing value.
 */
const idOf = async ({ backend }: World, who: string) =>
  (await backend.sql<{ id: string }>('select id from profiles where email = $1', [`${who}@demo.example`]))[0]?.id
/**
 * Uses the title as the text too ($3 twice) and makes /hub the target of a tap. The answer is what
 * notify_user returns, which is false for a kind the member has switched off.
 */
const tell = async (world: World, who: string, kind: string, title: string) =>
  (await world.backend.sql<{ told: boolean }>(`select notify_user($1, $2, $3, $3, null, null, '{"route": "/hub"}') as told`,
    [await idOf(world, who), kind, title]))[0]?.told
/**
 * Resolves once a frame confirms the subscription to notifications. It must be called before the
 * page opens its socket, as waitForEvent does not see earlier ones. A message told before that
 * frame might not arrive live.
 */
const inboxJoined = (page: Page) => page.waitForEvent('websocket').then((socket) =>
  socket.waitForEvent('framereceived', ({ payload }) => payload.includes('notifications') && payload.includes('Subscribed to PostgreSQL')))

/** In the page itself: the phone's message, which slides in above it, says the same. */
const inPage = (page: Page, text: string) => page.getByRole('main').getByText(text)

test('a tester hears of a rejection while the app under test is in front, and a tap leads to the reports', async ({ page, world }) => {
  const registered = page.waitForResponse(/register_push_token/)
  await signIn(page, 'nhi')
  // The phone's token has to be stored before the rejection, or there would be nowhere to send the
  // message.
  await registered
  // A second token of the same member, for a phone that no longer exists. The last check expects
  // it to be removed once a message has been sent.
  await world.backend.sql(`insert into push_tokens (token, user_id, platform, lang) values ('lost phone', $1, 'android', 'vi')`, [await idOf(world, 'nhi')])
  // Puts another app in front, so the rejection has to show up as a message on the phone and not
  // in the page.
  await page.evaluate(() => {
    window.simulatedPhone?.install('com.example.invoice_pad')
    window.simulatedPhone?.launch('com.example.invoice_pad')
  })
  const owner = newClient(world.backend)
  await owner.auth.signInWithPassword({ email: 'minh@demo.example', password: 'quorvel12' })
  const [report] = await world.backend.sql<{ id: string }>(`select r.id from reports r join apps a on a.id = r.app_id
    where tester_id = $1 and a.name = 'Invoice Pad' and r.status = 'pending'`, [await idOf(world, 'nhi')])
  // The owner acts through a client of his own, which leaves the page on the app under test.
  await owner.rpc('review_report', { p_report: report?.id, p_accept: false, p_reason: 'This is another app' }).throwOnError()
  await page.frameLocator('iframe[title="Simulated phone"]').getByText(/rejected/i).first().click()
  await expect(page).toHaveURL('/reports/mine')
  // Polls, because the removal of the token is not tied to anything the page shows.
  await expect.poll(() => world.backend.sql(`select token from push_tokens where token = 'lost phone'`)).toEqual([])
})

/** Lets the network close the page's connections: the answer does it. */
async function holdConnections(page: Page): Promise<() => Promise<unknown>> {
  // An init script runs before the page's own scripts, so this must be set up before the first
  // navigation. Sockets opened earlier would not be in the list.
  await page.addInitScript(() => {
    const connections: WebSocket[] = []
    // The extends clause is evaluated before the assignment, so the class builds on the browser's
    // WebSocket and not on itself.
    window.WebSocket = class extends WebSocket {
      constructor(...address: ConstructorParameters<typeof WebSocket>) {
        super(...address)
        connections.push(this)
      }
    }
    // Closing a socket that is closed already does nothing, so old entries may stay in the list.
    Object.assign(window, { cutConnections: () => connections.forEach((connection) => connection.close()) })
  })
  return () => page.evaluate('cutConnections()')
}

test('the inbox fills while it is open, and what is read here is read on another phone', async ({ page, browser, world }) => {
  const cutConnections = await holdConnections(page)
  const joined = inboxJoined(page)
  await signIn(page, 'mai')
  // Proves that the live connection stood before it is cut.
  await joined
  await page.getByRole('button', { name: 'Notifications' }).click()
  await expect(page.getByText(/^Pinned · /)).toBeVisible()
  await cutConnections()
  // Written just after the cut. The page must fetch it on coming back, without a reload, which is
  // why the check has 20 seconds.
  await tell(world, 'mai', 'gift', 'Written meanwhile')
  await expect(inPage(page, 'Written meanwhile')).toBeVisible({ timeout: 20_000 })
  // The sound file being requested stands for the sound being played.
  const sounded = page.waitForRequest(/notification_en.*\.m4a/)
  await tell(world, 'mai', 'gift', 'Fresh news')
  await sounded
  await inPage(page, 'Fresh news').click()
  await expect(page).toHaveURL('/hub')
  const read = page.waitForResponse(/mark_notifications_read/)
  // The first step returns from /hub to the inbox and the second leaves it. The call that marks
  // things as read is expected along the way.
  await page.goBack()
  await page.goBack()
  await read

  const other = await openPhone(browser, world)
  await signIn(other, 'mai')
  await other.getByRole('button', { name: 'Notifications' }).click()
  await expect(inPage(other, 'Fresh news')).toBeVisible({ timeout: 20_000 })
  await other.getByRole('button', { name: 'Mark all read' }).click()
  await expect(other.getByRole('button', { name: 'Mark all read' })).toHaveCount(0)
  const mai = await idOf(world, 'mai')
  // The database has the last word: the button may vanish on the page before the change is stored.
  await expect.poll(() => world.backend.sql(`select count(*)::int as unread from notifications where user_id = $1 and read_at is null`, [mai]))
    .toEqual([{ unread: 0 }])
})

test('a kind that is switched off writes nothing until it is wanted again', async ({ page, world }) => {
  await signIn(page, 'linh')
  await page.goto('/notifications')
  await page.getByRole('button', { name: 'Notification volume' }).click()
  const receive = page.getByRole('switch', { name: 'Apps: Receive' })
  // Flips the switch and waits for the server's answer. The tell that follows asks the database
  // directly and would otherwise meet the old setting.
  const choose = async () => {
    const saved = page.waitForResponse(/set_notification_push_off/)
    await receive.click()
    await saved
  }
  await choose()
  await expect(page.getByRole('switch', { name: 'Apps: Sound' })).toBeDisabled()
  // One kind is refused while another still gets through, so the switch does not silence the rest.
  expect([await tell(world, 'linh', 'app_new', 'New app'), await tell(world, 'linh', 'gift', 'A gift')]).toEqual([false, true])
  await choose()
  expect(await tell(world, 'linh', 'app_new', 'Another app')).toBe(true)
})

test('a gift chest opens over the home', async ({ page }) => {
  await signIn(page, 'linh')
  await page.goto('/notifications')
  await page.getByRole('button', { name: 'Open gift chest' }).click()
  await expect(page).toHaveURL('/')
  // The amount is left open, as the test does not fix what the chest holds.
  await expect(page.getByText(/^\+\d+ points added to your account!$/)).toBeVisible({ timeout: 20_000 })
})

test('a bug report goes to and fro until it is rewarded and closed', async ({ page, browser, world }) => {
  test.slow()
  await signIn(page, 'nam')
  // Two pictures for the gallery, both of which are attached to the report below.
  await page.evaluate(async () => { for (const _ of [1, 2]) await window.simulatedPhone?.screenshot() })
  await page.getByRole('button', { name: 'Report a bug / idea to admin' }).click()
  await page.getByRole('textbox').fill('The list jumps while I scroll')
  await pickNewest(page, 2, 'Choose from gallery')
  await expect(page.getByText('Images (2/5)')).toBeVisible()
  // A detour to the list and back. The text and pictures are not entered again, so the form has to
  // keep them.
  await page.getByRole('button', { name: 'My reports' }).click()
  await expect(page.getByText("You haven't sent any bug reports or ideas yet.")).toBeVisible()
  await page.getByRole('button', { name: 'Back' }).click()
  // The report arrives, and its answer gets lost.
  await page.route('**/rpc/submit_bug_report', async (route) => {
    // Lets the request reach the server and then drops the answer. The page cannot tell this from
    // a lost request and must try again; with `times: 1` the second attempt gets through.
    await route.fetch()
    await route.abort()
  }, { times: 1 })
  await page.getByRole('button', { name: 'Send report +3 points' }).click()
  await expect(page.getByText('Sent — you got +3 points, thank you!')).toBeVisible({ timeout: 30_000 })

  const admin = await openPhone(browser, world)
  await signIn(admin, 'ha')
  await admin.goto('/notifications')
  await admin.getByRole('button', { name: 'A new bug report or idea' }).first().click()
  await admin.getByPlaceholder('Write a reply…').fill('Which tab?')
  await admin.getByRole('button', { name: 'Send reply' }).click()
  await expect(admin.getByText(/Đã hỏi thêm/)).toBeVisible()

  await page.getByRole('button', { name: 'My reports' }).click()
  await page.getByRole('button', { name: 'The list jumps while I scroll' }).click()
  await expect(page.getByText('Which tab?')).toBeVisible()
  await page.getByPlaceholder('Write a reply…').fill('The last one')
  await pickNewest(page, 1, 'Choose from gallery')
  await page.getByRole('button', { name: 'Send reply' }).click()
  // The administrator's page is not reloaded, so the reply has to appear there by itself.
  await expect(inPage(admin, 'The last one')).toBeVisible({ timeout: 30_000 })
  // Two pictures from the report and one from the reply.
  await expect(admin.getByRole('button', { name: 'View image' })).toHaveCount(3)

  await admin.getByRole('button', { name: 'Thưởng / trừ điểm' }).click()
  // Picks the amount, which then stands in the name of the button that gives the reward.
  await admin.getByRole('button', { name: '+20' }).click()
  await admin.getByLabel('Lý do (người báo sẽ đọc)').fill('Found a real fault')
  await admin.getByRole('button', { name: 'Thưởng 20 điểm' }).click()
  await expect(admin.getByText('Đã thưởng +20 điểm — đã báo người báo')).toBeVisible()
  await admin.getByRole('button', { name: 'Đã xử lý' }).click()
  await admin.getByRole('dialog').getByRole('textbox').fill('Mended')
  await admin.getByRole('button', { name: 'Xong' }).click()

  await page.goto('/ledger')
  await expect(page.getByText(/Found a real fault/)).toBeVisible()
  // The ledger line leads back to the report, where both the bonus and the closing words must be
  // found.
  await page.getByRole('button', { name: 'Bug report / idea: admin bonus' }).click()
  await expect(page).toHaveURL(/\/bug-reports\//)
  await expect(page.getByText('+20 bonus points')).toBeVisible()
  await expect(page.getByText('Mended')).toBeVisible()
})

test('a locked member can still write to the administrator', async ({ page, world }) => {
  // Set before signing in, so the member is locked from the first page on.
  await world.backend.sql(`update profiles set banned = true where email = 'nam@demo.example'`)
  await signIn(page, 'nam')
  await page.goto('/bug-report')
  await page.getByRole('textbox').fill('Why am I locked?')
  await page.getByRole('button', { name: 'Send report +3 points' }).click()
  // These thanks name no points, although the button offers 3.
  await expect(page.getByText('Bug report sent — thank you!')).toBeVisible()
})
