import type { Page } from '@playwright/test'
import { screenshot } from '../server/sqlHarness.ts'
import { newClient, newMember } from '../server/testClients.ts'
import { expect, openPhone, signIn, test, type World } from './world.ts'

type Member = Awaited<ReturnType<typeof newMember>>

const ask = async ({ client }: Pick<Member, 'client'>, procedure: string, values: object = {}) =>
  (await client.rpc(procedure, values).throwOnError()).data as Record<string, unknown>
/** Time that passes, and what it brings. */
async function pass(world: World, interval: string): Promise<void> {
  await world.moveClock(interval)
  await world.backend.sql('select settle_due()')
}
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).first().click()
const confirm = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true }).click()
const kindsOf = async ({ backend }: World, user: string) =>
  (await backend.sql<{ kind: string }>('select kind from notifications where user_id = $1', [user])).map(({ kind }) => kind)

async function demoMember({ backend }: World, who: string): Promise<Member> {
  const client = newClient(backend)
  const { data } = await client.auth.signInWithPassword({ email: `${who}@demo.example`, password: 'quorvel12' })
  return { client, id: data.user?.id ?? '', email: `${who}@demo.example` }
}

test('a phone is given to its new owner and back, a lock ends by itself, points are corrected, and the log has all of it', async ({ page, world }) => {
  test.slow()
  const [owner, other] = [await newMember(world.backend), await newMember(world.backend)]
  for (const member of [owner, other]) await ask(member, 'register_device', { p_device_id: 'shared-phone', p_is_emulator: false, p_model: 'Old phone' })
  const mayOnlyLook = async () => [(await ask(owner, 'my_status')).device_blocked, (await ask(other, 'my_status')).device_blocked]
  expect(await mayOnlyLook()).toEqual([false, true])

  await signIn(page, 'ha')
  await page.goto('/admin/users')
  await page.getByRole('searchbox').fill(other.email)
  await expect(page.getByText('tài khoản phụ')).toHaveCount(1)
  await page.getByRole('main').getByRole('button').first().click()
  await press(page, 'Gán thiết bị cho người này')
  await confirm(page, 'Gán')
  await expect(page.getByText('Đã gán thiết bị')).toBeVisible()
  expect(await mayOnlyLook()).toEqual([true, false])
  await page.goto(`/admin/users/${owner.id}`)
  await press(page, 'Gán thiết bị cho người này')
  await confirm(page, 'Gán')
  await expect(page.getByText('chính người này')).toBeVisible()
  expect(await mayOnlyLook()).toEqual([false, true])

  // With an open app, a day without tests costs points.
  const [app] = await world.backend.sql<{ id: string }>(
    `insert into apps (owner_id, name, package_name) values ($1, 'Mine', 'com.example.mine') returning id`, [owner.id])
  await world.backend.sql(`update apps set status = 'active' where id = $1`, [app?.id])
  await world.backend.sql(`select book_points($1, 500, 'gift_chest')`, [owner.id])
  await pass(world, '24 hours')
  await press(page, 'Khóa')
  await confirm(page, 'Khóa 1 ngày')
  await expect(page.getByText(/^khóa tới /)).toBeVisible()
  const { error } = await owner.client.rpc('submit_report', { p_app: app?.id, p_images: [screenshot(1)] })
  expect(error?.message).toMatch(/locked|khóa/)
  const before = await world.backend.sql('select points from profiles where id = $1', [owner.id])
  await pass(world, '25 hours')
  await world.backend.sql('select refresh_leaderboards()')
  expect(await world.backend.sql('select points from profiles where id = $1', [owner.id])).toEqual(before)
  expect(await ask(owner, 'leaderboard', { p_period: 'all' })).toMatchObject({ my_rank: expect.any(Number) })

  await press(page, 'Tải lại')
  await press(page, 'Chỉnh điểm')
  await page.getByLabel(/^Số điểm/).fill('−10')
  await page.getByLabel(/^Lý do/).fill('Sent twice')
  await confirm(page, 'Ghi')
  await expect(page.getByText(/^-10 → Member \d+ còn \d+ điểm$/)).toBeVisible()
  expect(await ask(owner, 'my_ledger', { p_limit: 1, p_before: null })).toMatchObject([{ delta: -10, reason: 'admin_adjust', note: 'Sent twice' }])
  expect(await kindsOf(world, owner.id)).toContain('admin_adjust')

  await page.goto('/admin/audit')
  const log = page.getByRole('region', { name: 'Nhật ký' })
  await expect(log).toContainText(/Chỉnh điểm · Member[^]*Khóa tài khoản · Member[^]*1 ngày[^]*Gán thiết bị · Member[^]*Gán thiết bị · Member/, { timeout: 30_000 })
})

test('an app that nobody can download opens again, and a declared address is approved without shutting out the next newcomer', async ({ page, world }) => {
  const [app] = await world.backend.sql<{ id: string; owner_id: string }>(`select id, owner_id from apps where name = 'Platform Seven'`)
  for (const reason of ['Item not found', 'Wrong country']) await ask(await newMember(world.backend), 'report_block', { p_app: app?.id, p_reason: reason })
  await signIn(page, 'ha')
  await page.goto('/admin')
  await press(page, /app bị ẩn$/)
  const card = page.getByRole('listitem').filter({ hasText: 'Wrong country' }).locator('xpath=../..')
  await expect(card).toContainText('Platform Seven')
  await card.getByRole('button', { name: 'Xóa báo & mở lại' }).click()
  await confirm(page, 'Xóa & mở lại')
  await expect(page.getByText('Đã xóa báo của "Platform Seven"')).toBeVisible()
  expect(await world.backend.sql('select status from apps where id = $1', [app?.id])).toEqual([{ status: 'active' }])
  expect(await kindsOf(world, app?.owner_id ?? '')).toEqual(expect.arrayContaining(['app_hidden', 'block_cleared']))

  const [first, next] = [await newMember(world.backend), await newMember(world.backend)]
  await ask(first, 'claim_group_joined', { p_email: 'other@example.org' })
  // Nobody believes it by itself meanwhile.
  await world.backend.sql(`update profiles set group_join_claimed_at = app_time() + interval '1 hour' where id = $1`, [first.id])
  await page.goto('/admin/group-check')
  await press(page, 'Duyệt')
  await expect(page.getByText('Tổng 1 · khớp 1 · cộng điểm 1')).toBeVisible()
  expect((await ask(first, 'my_status')).points).toBe(25)
  await ask(next, 'claim_group_joined', { p_email: null })
  await pass(world, '1 minute')
  expect((await ask(next, 'my_status')).points).toBe(25)
})

test('proofs pay once, and the votes on a certificate follow what the administrator decides', async ({ page, world }) => {
  test.slow()
  const owner = await newMember(world.backend)
  const [app] = await world.backend.sql<{ id: string }>(
    `insert into apps (owner_id, name, package_name) values ($1, 'Mine', 'com.example.mine') returning id`, [owner.id])
  await world.backend.sql(`insert into app_proofs (app_id, kind, image_url, public_id, manual_review) values ($1, 'group', '', '', true)`, [app?.id])
  await signIn(page, 'ha')
  await page.goto('/admin/app-proofs')
  await press(page, 'Duyệt (+15)')
  await expect(page.getByText(/^Đã duyệt — Member \d+ \+15 điểm$/)).toBeVisible()
  expect((await ask(owner, 'my_status')).points).toBe(15)

  const pointsOf = async (...names: string[]) => Promise.all(names.map(async (who) =>
    Number((await world.backend.sql<{ points: number }>('select points from profiles where email = $1', [`${who}@demo.example`]))[0]?.points)))
  const before = await pointsOf('tuan', 'emma')
  await page.goto('/admin/completion-proofs')
  await press(page, 'Duyệt (+10)')
  await expect(page.getByText('Đã duyệt — Tuấn_dev +10 điểm')).toBeVisible()
  const [tuan = 0, emma = 0] = await pointsOf('tuan', 'emma')
  expect([tuan - (before[0] ?? 0), emma < (before[1] ?? 0)]).toEqual([10, true])

  await world.backend.sql('update app_settings set quota_gate = false')
  // Two more votes, and the council approves the other one.
  const [{ id } = { id: '' }] = await world.backend.sql<{ id: string }>(`select c.id from council_cases c join apps a on a.id = c.app_id where a.name = 'Paper Planes'`)
  const start = await pointsOf('sofia', 'linh')
  for (const who of ['duc', 'emma']) await ask(await demoMember(world, who), 'cast_council_vote', { p_case: id, p_duplicate: false })
  const approved = await pointsOf('sofia', 'linh')
  expect(approved.map((points, index) => points > (start[index] ?? 0))).toEqual([true, true])
  await press(page, 'Tải lại')
  await press(page, 'Thu hồi')
  await page.getByLabel('Lý do (owner sẽ thấy)').fill('Another screen')
  await confirm(page, 'Thu hồi')
  await expect(page.getByText('Đã thu hồi — Sofia M. -10 điểm')).toBeVisible()
  const [sofia = 0, linh = 0] = await pointsOf('sofia', 'linh')
  expect([sofia, linh < (start[1] ?? 0)]).toEqual([start[0], true])
})

test('on Monday the best names glow once they are approved, and only these', async ({ page, browser, world }) => {
  test.slow()
  const [monday] = await world.backend.sql<{ wait: string }>(
    `select (day_start(date_trunc('week', quota_day())::date + 7) - app_time() + interval '1 minute')::text as wait`)
  await world.moveClock(monday?.wait ?? '')
  await signIn(page, 'ha')
  await page.goto('/admin/glow')
  await press(page, /^Duyệt tất cả còn chờ \(10\)$/)
  await expect(page.getByText('Đã duyệt 10 người')).toBeVisible()
  await page.getByRole('button', { name: 'Loại', exact: true }).nth(2).click()
  await confirm(page, 'Loại')
  await expect(page.getByText(/— người dưới dồn lên$/)).toBeVisible()
  // The first reserve is among them now, and waits.
  await expect(page.getByRole('button', { name: 'Duyệt tất cả còn chờ (1)' })).toBeVisible()

  const standing = await world.backend.sql<{ name: string; place: string }>(`select display_name as name, place from glow_standing(last_week()) g
    join profiles p on p.id = g.user_id where g.status = 'approved' and place <= 10 order by place`)
  expect(standing).toHaveLength(9)
  const visitor = await openPhone(browser, world)
  await signIn(visitor, 'linh')
  await visitor.getByRole('navigation', { name: 'Home' }).getByRole('button', { name: 'Ranking' }).click()
  for (const { name, place } of standing.slice(0, 3)) {
    await expect(visitor.getByText(`Top ${place} last week 🔥`).last().locator('..')).toContainText(name)
  }
  await expect(visitor.getByText('Top 10 last week 🔥')).toHaveCount(0)
})

test('a new rule holds at once, a day is closed once, and a broadcast arrives once', async ({ page, browser, world }) => {
  const linh = await demoMember(world, 'linh')
  await signIn(page, 'ha')
  await page.goto('/admin/settings')
  await press(page, 'Số app phải test mỗi ngày')
  await page.getByRole('dialog').getByRole('textbox').fill('3')
  await confirm(page, 'Lưu')
  await expect(page.getByText('Đã lưu daily_quota = 3')).toBeVisible()
  // Five tests were too few for the day until now.
  const tester = await openPhone(browser, world)
  await signIn(tester, 'linh')
  await expect(tester.getByText(/^Awesome!!! Keep testing/).first()).toBeVisible()
  expect(await ask(linh, 'my_today_progress')).toMatchObject({ quota: 3 })

  await world.moveClock('1 day')
  await page.goto('/admin')
  for (const _ of [1, 2]) {
    await press(page, 'Chốt ngày hôm qua')
    const closed = page.waitForResponse(/admin_run_daily_settlement/)
    await confirm(page, 'Chạy')
    expect((await closed).ok()).toBe(true)
  }
  expect(await world.backend.sql(`select user_id from point_ledger where reason = 'quota_penalty' and note is null
    group by user_id, day_at(created_at) having count(*) > 1`)).toEqual([])

  const send = async () => {
    await press(page, 'Gửi thông báo cho mọi người')
    await page.getByRole('dialog').getByRole('textbox').fill('Good morning')
    await confirm(page, 'Tiếp tục')
    await confirm(page, 'Gửi ngay')
  }
  // It arrives, and its answer doesn't.
  await page.route('**/rpc/admin_broadcast', async (route) => {
    await route.fetch()
    await route.abort()
  }, { times: 1 })
  await send()
  await expect(page.getByText('No network connection')).toBeVisible()
  await send()
  await expect(page.getByText(/^Đã gửi cho \d+ người dùng$/)).toBeVisible()
  await world.backend.sql('select settle_due()')
  expect((await kindsOf(world, linh.id)).filter((kind) => kind === 'broadcast')).toHaveLength(1)
})

test('members are refused in the console and tidy their phones; the administrator removes what was left', async ({ page, browser, world }) => {
  test.slow()
  await signIn(page, 'minh')
  for (const path of ['', '/users', '/users/nonsense', '/settings', '/audit', '/blocks', '/glow', '/app-proofs', '/completion-proofs', '/group-check', '/bug-reports']) {
    await page.goto(`/admin${path}`)
    await expect(page.getByText('You are not allowed to do this').first()).toBeVisible({ timeout: 30_000 })
  }

  await page.evaluate(() => ['com.example.habit_dots', 'com.example.sticker_chat'].forEach((name) => window.simulatedPhone?.install(name)))
  await page.goto('/cleanup')
  await press(page, 'Uninstall')
  await page.frameLocator('iframe[title="Simulated phone"]').getByRole('button', { name: 'OK' }).click()
  await expect(page.getByText('Removed', { exact: true })).toHaveCount(1)

  await world.backend.sql(`insert into missions (app_id, owner_id, kind, title, max_participants, days, reward, status, opens_at, paused_at)
    select id, owner_id, 'daily', 'x', 2, 1, 0, 'paused', app_time(), app_time() from apps where name = 'Habit Dots'`)
  await world.backend.sql('update app_settings set inactive_delete_days = 3')
  const admin = await openPhone(browser, world)
  await signIn(admin, 'ha')
  await admin.goto('/cleanup')
  await press(admin, /^Xóa tất cả app dừng ≥ 3 ngày/)
  await confirm(admin, 'Xóa 3 app')
  await expect(admin.getByText(/^Đã xóa 2 app · bỏ qua 1: Habit Dots \(.+\)$/)).toBeVisible()
  await expect(admin.getByRole('button', { name: 'Habit Dots' })).toBeVisible()
})
