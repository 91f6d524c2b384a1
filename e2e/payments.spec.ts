import type { Page } from '@playwright/test'
import { moneySums } from '../server/moneySums.ts'
import { call, expect, openPhone, signIn, test, type World } from './world.ts'

const phoneOf = (page: Page) => page.frameLocator('iframe[title="Simulated phone"]')
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).click()
const answer = (page: Page, name: string | RegExp) => page.getByRole('dialog').getByRole('button', { name }).click()
const says = (page: Page, text: string | RegExp) => expect(page.getByText(text).first()).toBeVisible({ timeout: 30_000 })

/** The one picture on a new phone: what a banking application shows. */
const pickBankCode = (page: Page) => phoneOf(page).getByRole('button', { name: /A bank's QR code/ }).click()

const idOf = async (world: World, query: string): Promise<string> => (await world.backend.sql<{ id: string }>(query))[0]?.id ?? ''
const missionId = (world: World, title: string) => idOf(world, `select id from missions where title = '${title}'`)

const codeOf = async (world: World, mission: string) =>
  (await world.backend.sql<{ code: string }>('select code from paid_missions where mission_id = $1', [mission]))[0]?.code ?? ''
/** The bank tells of a transfer. */
const arrives = (world: World, message: string, amount: number) =>
  world.backend.sql('select receive_transfer(gen_random_uuid()::text, $1, $2)', [`chuyen tien ${message.toLowerCase()}`, amount])

// Several people take their time, and a busy machine adds to it.
test.beforeEach(() => test.slow())

/** Right to the dong, whatever has happened. */
test.afterEach(async ({ world }) => {
  for (const [wrong, query] of Object.entries(moneySums)) expect(await world.backend.sql(query), wrong).toEqual([])
})

test('an owner deposits, a tester is paid by code and confirms, and the rest secures the next mission', async ({ page, browser, world }) => {
  await signIn(page, 'mai')
  const app = await idOf(world, `select id from apps where name = 'Vườn Ban Công'`)
  await page.goto(`/apps/${app}/missions/new`)
  await press(page, /Paid mission/)
  await page.getByLabel('Mission title').fill('Plan a balcony')
  await page.getByRole('group', { name: 'Stake gem' }).getByRole('button', { name: 'More' }).click()
  await page.getByLabel(/any dispute/).check()
  // What is wrong comes into view, also when it was folded away.
  const hearts = page.getByLabel('Hearts', { exact: true })
  await press(page, /Tester requirements/)
  await hearts.fill('100001')
  await press(page, /Tester requirements/)
  await expect(hearts).toBeHidden()
  await press(page, 'Send for approval')
  await expect(hearts).toBeFocused()
  await expect(hearts).toBeInViewport()
  await hearts.fill('')
  await press(page, 'Send for approval')
  await answer(page, 'Send for approval')
  await says(page, 'Received 0 đ / 11.000 đ')
  const mission = await missionId(world, 'Plan a balcony')
  await arrives(world, await codeOf(world, mission), 5_000)
  await says(page, 'Received 5.000 đ')
  await arrives(world, await codeOf(world, mission), 6_000)
  await says(page, 'Escrow received in full 🎉')
  await world.backend.sql('select desk_decide_mission($1)', [mission])

  const tester = await openPhone(browser, world)
  await signIn(tester, 'duc')
  await tester.goto(`/missions/${mission}`)
  await press(tester, 'Join')
  await tester.getByLabel(/any dispute/).check()
  await answer(tester, 'Join')
  await says(tester, 'Joined — 2 gems staked')
  const duc = await idOf(world, `select id from profiles where email = 'duc@demo.example'`)
  await call(world, 'duc', 'submit_mission_report', {
    p_mission: mission, p_comment: 'All fine', p_images: [{ url: `${world.backend.url}/storage/v1/object/public/proofs/${duc}/1.jpg`, path: '1' }],
  })
  const work = await idOf(world, `select id from mission_reports where mission_id = '${mission}'`)
  await call(world, 'mai', 'review_mission_report', { p_id: work, p_accept: true })

  await tester.goto('/payout-account')
  await tester.getByLabel('Bank', { exact: true }).selectOption('MB Bank')
  await tester.getByLabel('Account number').fill('0123 456 789')
  await tester.getByLabel('Account holder').fill('Dang Anh Duc')
  await tester.getByLabel('Phone number').fill('+84 912 345 678')
  await press(tester, 'Save')
  await says(tester, 'Payout account saved')
  await world.moveClock('7 days 1 hour')

  await page.goto('/vnd?tab=owe')
  await says(page, 'DANG ANH DUC')
  // The first answer gets lost on its way.
  await page.route('**/rpc/vnd_owner_mark_paid', async (route) => {
    await route.fetch()
    await route.abort()
  }, { times: 1 })
  await press(page, 'Upload · paid 5.000 đ')
  await pickBankCode(page)
  await answer(page, 'Yes, send')
  await says(page, /Đức Anh has been notified/)

  await tester.goto('/vnd')
  await press(tester, 'Received')
  await answer(tester, 'Received')
  await says(tester, 'Confirmed. Thank you!')

  await page.goto('/vnd?tab=escrow')
  await press(page, 'Keep')
  await answer(page, 'Keep')
  await says(page, '10.000 đ moved to your balance')
  const next = await call(world, 'mai', 'create_vnd_mission', {
    p_app: app, p_kind: 'rating', p_title: 'Write about it', p_description: '', p_max_participants: 1, p_days: 1, p_reward_vnd: 5_000,
    p_min_screens: 1, p_min_words: 0, p_streak_days: null, p_terms: true, p_gem_deposit: 1,
  })
  await page.goto(`/missions/${next.id}/escrow`)
  await press(page, 'Use 5.500 đ for this mission')
  await says(page, 'Escrow received in full 🎉')
})

test('the administrator pays from his desk, rejects a mission, and a blocked owner is told why', async ({ page, browser, world }) => {
  await signIn(page, 'quan')
  await page.goto(`/apps/${await idOf(world, `select id from apps where name = 'Tháp Vàng Idle'`)}/missions/new-vnd`)
  await says(page, /You can't create paid missions\. Reason: A tester was not paid\. Contact/)
  await page.getByLabel(/any dispute/).check()
  await expect(page.getByRole('button', { name: 'Send for approval' })).toBeDisabled()

  const desk = await openPhone(browser, world)
  const work = (title: string | RegExp) => desk.locator('section').filter({ hasText: title })
  await desk.goto(`${world.backend.url}/desk`)
  await work('overdue: 10.000 đ to Nhi Tím').getByRole('button', { name: 'Paid by me' }).click()
  await says(desk, /Done: .*VPBank/)
  await work('Approve: Nghe thử giọng nhắc mới').getByPlaceholder('reject reason').fill('Which voices?')
  await work('Approve: Nghe thử giọng nhắc mới').getByRole('button', { name: 'Reject' }).click()
  await says(desk, 'Done.')
  // Other pages can't press these buttons.
  const foreign = await page.request.post(`${world.backend.url}/desk`, { form: { call: 'desk_work', values: '{}' }, headers: { origin: 'https://example.com' } })
  expect(foreign.status()).toBe(403)

  const tester = await openPhone(browser, world)
  await signIn(tester, 'nhi')
  await tester.goto('/vnd')
  await says(tester, 'The owner did not pay — the admin paid you from escrow.')
  const owner = await openPhone(browser, world)
  await signIn(owner, 'minh')
  await owner.goto(`/missions/${await missionId(world, 'Nghe thử giọng nhắc mới')}/escrow`)
  await says(owner, /Rejected by admin: Which voices\?/)
  await says(owner, /The escrow paid \(22\.000 đ\) will be refunded/)
  await expect(call(world, 'minh', 'delete_my_account')).rejects.toMatchObject({ message: 'vnd_delete_blocked' })
})

test('an account comes from a photo of a code; what was due waits again, and a transfer under way still counts', async ({ page, browser, world }) => {
  const owner = await openPhone(browser, world)
  await signIn(owner, 'hoa')
  await owner.goto('/vnd')
  await says(owner, 'TRAN THUY LINH')

  await signIn(page, 'linh')
  await page.goto('/payout-account')
  await press(page, 'Pick QR image')
  await pickBankCode(page)
  await says(page, 'Filled from the QR, check it and tap Save')
  await expect(page.getByLabel('Account number')).toHaveValue('19033446688')
  await press(page, 'Save')
  await answer(page, 'Change anyway')
  await says(page, 'Saved. 1 due payment goes back to waiting for a stable account.')

  await press(owner, 'Upload · paid 12.000 đ')
  await pickBankCode(owner)
  await answer(owner, 'Yes, send')
  await says(owner, /Linh Trần has been notified/)
  await page.goto('/vnd')
  await says(page, /^Pending · 27\.000 đ$/)
  await expect(page.getByText('Owner says paid')).toHaveCount(2)

  // One of the two screenshots is false.
  await page.getByRole('button', { name: 'Not received', exact: true }).first().click()
  await page.getByLabel('Reason').fill('My account shows nothing')
  await answer(page, 'Send to admin')
  await says(page, 'Admins notified. They will check the screenshot and decide.')
  await says(page, 'You reported not receiving it: My account shows nothing. An admin is reviewing it.')
  await world.backend.sql(`select desk_decide_payout(id, 'failed', 'The bank knows of no transfer') from payouts where tester_note = 'My account shows nothing'`)
  await page.reload()
  await says(page, 'Admin: The bank knows of no transfer')

  await page.goto('/missions/nonsense/escrow')
  await says(page, 'Nothing found. The link may be wrong.')
})

test('a donation brings thanks wherever the member is, and chips that can be hidden', async ({ page, world }) => {
  await signIn(page, 'linh')
  await page.goto('/donate')
  await press(page, 'Add 3.000 đ')
  await expect(page.getByText('5.000 đ', { exact: true }).first()).toBeVisible()
  const code = async () => (await world.backend.sql<{ code: string }>(
    `select code from donation_orders o join profiles p on p.id = user_id and email = 'linh@demo.example' where amount = 5000 and closed_at is null`))[0]?.code
  await expect.poll(code).toBeTruthy()
  const message = await code() ?? ''
  await press(page, 'I have transferred')
  await arrives(world, message, 5_000)
  await says(page, 'Received 5.000 đ · +5 chips')
  await press(page, 'Happy quorveling!')
  await says(page, '5 chips')
  await press(page, 'Hide')
  await expect.poll(async () => (await world.backend.sql(`select donate_show from profiles where email = 'linh@demo.example'`))[0]?.donate_show).toBe('off')

  await page.goto('/')
  await expect(page.getByRole('navigation', { name: 'Home' })).toBeVisible()
  await arrives(world, message, 2_000)
  await says(page, 'Received 2.000 đ · +2 chips')
  await press(page, 'Happy quorveling!')
  await expect.poll(async () => (await world.backend.sql('select count(*)::int as n from donations where thanked_at is null'))[0]?.n).toBe(0)
})
