/*
 * Drives the admin screens through their visible texts and buttons while the server's procedures
 * are answered from a map by name. showView renders a screen with such answers, press and
 * pressInDialog operate it, and callsOf gives the parameters that were sent, so the tests check
 * both what is shown and what was asked for. An answer is either a plain value or a function of
 * the parameters that may throw or return a promise; refusals and calls still under way are played
 * that way. The expected texts are the screens' own wording, so rewording a screen means changing
 * them here too.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { describe, expect, it } from 'vitest'
import { BackendError, NetworkError } from '../core/backendErrors.ts'
import { shownToast } from '../ui/controls/toast.ts'
import { type Answers, callsOf, press, pressInDialog, showView } from '../ui/testView.tsx'
import { AdminAuditLogScreen } from './AdminAuditLogScreen.tsx'
import { AdminDashboardScreen } from './AdminDashboardScreen.tsx'
import { AdminUserScreen } from './AdminUserScreen.tsx'
import { AdminUsersScreen } from './AdminUsersScreen.tsx'
import { GlowReviewScreen } from './GlowReviewScreen.tsx'
import { ServerSettingsScreen } from './ServerSettingsScreen.tsx'

/**
 * Reads the toast from its store instead of the page, and waits because it appears after the call
 * has been answered. The text has to match in full.
 */
const toast = (text: string) => waitFor(() => expect(shownToast.get()?.text).toBe(text))
/**
 * Limits the queries to the open dialog, since the screen behind it may carry the same labels.
 */
const inDialog = async () => within(await screen.findByRole('dialog'))
/**
 * Throws as a refused call does; the screens turn this into "You are not allowed to do this".
 */
const refuse = () => { throw new BackendError({ message: 'forbidden', hint: 'forbidden' }) }

/**
 * The least a dashboard needs to load. Tests spread it first and put their own answers after it,
 * because the later key wins.
 */
const lists: Answers = { admin_daily_runs: [], admin_bug_reports: [], admin_glow_pending_count: 0, server_info: 'here', my_status: { has_profile: true, id: 'me' } }

describe('the dashboard', () => {
  it('shows what is missing as nothing, and lets a wrong value fail alone', async () => {
    showView(<AdminDashboardScreen />, { answers: {
      ...lists, admin_stats: { group_queue: 'many', points_total: 1200, points_today: -5, play_cookie_status: 'expired:2020-01-02T08:00:00Z', dupe_devices: 3 },
      admin_daily_runs: [{ day: '2026-01-02', runs: 2, stats: { users: 4, points_cut: 9 } }, { day: 5 }, { day: '2026-01-01', stats: {} }],
    } })
    // Finds a figure by its label: the last child of the div around the label holds the value.
    const figure = async (label: string) => (await screen.findByText(label)).closest('div')?.lastElementChild?.textContent
    // One figure for each kind of input: a string where a number belongs gives "?", a missing
    // count gives 0, a missing date gives a dash, and the rest are formatted.
    expect([await figure('Hàng đợi nhóm'), await figure('App active'), await figure('Tổng điểm / hôm nay'), await figure('Chốt ngày gần nhất'), await figure('Bot Play (cookie)')])
      .toEqual(['?', '0', '1200 / -5', '—', 'HẾT HẠN · 02/01/2020'])
    await screen.findByText('3 trùng máy · Tìm, khóa/mở, chỉnh điểm, thiết bị, vai trò')
    // Two runs add the suffix to the title, and of the known figures just the two that are present
    // are shown.
    expect((await screen.findByText('Ngày 2026-01-02 (chạy 2 lần)')).parentElement?.textContent).toContain('4 user · −9 điểm')
    // Empty stats hold no known figure, so the raw text takes their place.
    expect(screen.getByText('Ngày 2026-01-01').parentElement?.textContent).toContain('{}')
    // Comes from the run whose day is the number 5. getByText fails on several matches as well as
    // on none, so this also proves that the other two runs were readable.
    screen.getByText('Không đọc được dòng này')
  })

  it('tells everybody else that they are not allowed, with no counts', async () => {
    showView(<AdminDashboardScreen />, { answers: Object.fromEntries(
      ['admin_stats', 'admin_daily_runs', 'admin_bug_reports', 'admin_glow_pending_count', 'server_info', 'admin_group_tick'].map((name) => [name, refuse])) })
    // Exactly two places report the refusal; the other refused counts stay silent instead of
    // repeating it.
    await waitFor(() => expect(screen.getAllByText('You are not allowed to do this')).toHaveLength(2))
    await screen.findByText(/Dữ liệu ở \?/)
    await press('group_tick ngay')
    await toast('You are not allowed to do this')
  })

  it('runs each job once at a time, side by side with the others, and cuts what it answers', async () => {
    // Takes over the resolve function of the pending tick, so the test decides when that job ends.
    // The empty function merely fills the variable until the call is made.
    let finish: (answer: unknown) => void = () => undefined
    showView(<AdminDashboardScreen />, { answers: {
      ...lists, admin_group_tick: () => new Promise((resolve) => { finish = resolve }), admin_form_group: { group: 7, names: ['a', 'b'] }, admin_ledger_audit: { mismatches: [{ display_name: 'An', diff: 4 }] },
    } })
    await press('group_tick ngay')
    await press('Ghép nhóm từ hàng đợi')
    await toast('Ghép nhóm: {group: 7, names: [a, b]}')
    // The tick is still unanswered here, and its button can no longer be found by name, so it
    // cannot be started twice. The other job has finished in the meantime.
    expect(screen.queryByRole('button', { name: 'group_tick ngay' })).toBeNull()
    await press('Kiểm tra sổ điểm')
    await toast('Sổ điểm: LỆCH 1 user: An (4)')
    // 161 characters are one more than fits, the smallest answer that gets cut. act lets React
    // apply the updates that follow before the test goes on.
    await act(async () => finish('x'.repeat(161)))
    await toast(`group_tick: ${'x'.repeat(160)}…`)
    await press('Chốt ngày hôm qua')
    await pressInDialog('Hủy')
    // The cancelled dialog must leave the daily settlement uncalled.
    expect([callsOf('admin_group_tick').length, callsOf('admin_run_daily_settlement').length]).toEqual([1, 0])
  })
})

it('the log says what was done in words, each row by itself', async () => {
  // The rows vary in what they lack: a name, an empty name, a target, or data altogether. The last
  // one carries a delta of the wrong type and must become unreadable without harming the others.
  const { opened } = showView(<AdminAuditLogScreen />, { answers: { admin_audit_log: [
    { action: 'ban', target_table: 'profiles', target_id: 'u1', target_name: 'An', admin_name: 'Hà', data: { days: 7 } },
    { action: 'adjust_points', target_id: 'u2', data: { delta: -20, note: 'x', balance: 80 } },
    { action: 'adjust_points', target_name: '', data: {} },
    { action: 'update_settings', data: { changed: { daily_quota: 12, debug: false } } },
    { action: 'clear_blocks', target_table: 'apps', target_id: 'a1', data: { deleted: 4, reactivate: true } },
    { action: 'unban' }, { action: 'broadcast', data: { message: 'Hi', reached: 3 } }, { action: 'adjust_points', data: { delta: 'much' } },
  ] } })
  await screen.findByText('Khóa tài khoản · An')
  for (const text of ['7 ngày', '-20 — x (còn 80)', '+null — null (còn null)', 'daily_quota = 12, debug = false', 'xóa 4 báo, mở lại', '{}', '{message: Hi, reached: 3}']) {
    // The wanted text is followed by a line break and more text in the same element, hence the
    // match on its beginning. Elements with children are passed over, because an ancestor has the
    // same text content and would count as a second match.
    screen.getByText((_, element) => element?.children.length === 0 && (element.textContent ?? '').startsWith(`${text}\n`))
  }
  screen.getByText('Không đọc được dòng này')
  await press('Khóa tài khoản · An')
  await press('Xóa báo không tải được · a1')
  // The table of the target decides where a row leads: profiles to the member, apps to the app.
  expect(opened).toEqual(['/admin/users/u1', '/apps/a1'])
})

describe('members', () => {
  it('are looked for once the typing pauses, and by a filter at once', async () => {
    const row = { id: 'u', display_name: 'An', points: 5, rules_accepted: true }
    // Plays the server's limit: 100 rows as a rule, 99 for administrators and a single one for
    // locked members. That puts one list right at the limit and another just below it, where the
    // notice has to disappear.
    showView(<AdminUsersScreen />, { answers: { admin_users: ({ p_filter }) => (p_filter === 'banned'
      ? [{ ...row, banned: true, device_owner: false, device_accounts: 2 }]
      : Array.from({ length: p_filter === 'admin' ? 99 : 100 }, (_, index) => ({ ...row, id: String(index), device_owner: true, device_accounts: 2 }))) } })
    await screen.findByText(/Chỉ hiện 100 kết quả đầu/)
    expect(screen.getAllByText('+2 cùng máy')).toHaveLength(100)
    // Three quick changes that come down to the same word once trimmed, so they may cause no more
    // than one further call.
    for (const value of [' a', ' an', ' an ']) fireEvent.change(screen.getByRole('searchbox'), { target: { value } })
    await waitFor(() => expect(callsOf('admin_users')).toHaveLength(2))
    await press('Admin')
    await waitFor(() => expect(screen.queryByText(/Chỉ hiện 100/)).toBeNull())
    await press('Bị khóa')
    await screen.findByText('tài khoản phụ')
    expect(screen.queryByText('+2 cùng máy')).toBeNull()
    // An empty search goes out as null, and the word that was searched for is kept when the filter
    // changes.
    expect(callsOf('admin_users').map(({ p_query, p_filter }) => [p_query, p_filter])).toEqual([[null, 'all'], ['an', 'all'], ['an', 'admin'], ['an', 'banned']])
  })

  const user = { id: 'u', display_name: 'An', points: 25 }
  // undefined stands for input that must be refused. The first case uses the typographic minus,
  // which has to count like a hyphen; 0 would change nothing, and thirty nines are more than a
  // number can hold exactly.
  it.each([['−15', -15], [' -15 ', -15], ['+5', 5], ['0', undefined], ['', undefined], ['4.5', undefined], ['abc', undefined], ['9'.repeat(30), undefined]])(
    'are corrected by "%s" points', async (typed, delta) => {
      // The played server adds the correction to the balance of 25, so -15 is answered with 10 and
      // the toast reads "-15 → An còn 10 điểm".
      showView(<AdminUserScreen userId="u" />, { answers: { admin_user_detail: user, admin_adjust_points: ({ p_delta }) => 25 + Number(p_delta) } })
      await press('Chỉnh điểm')
      const dialog = await inDialog()
      fireEvent.change(dialog.getByLabelText('Số điểm (+ cộng, − trừ)'), { target: { value: typed } })
      fireEvent.click(dialog.getByRole('button', { name: 'Ghi' }))
      await toast(delta === undefined ? 'Số điểm không hợp lệ' : `${delta > 0 ? '+' : ''}${delta} → An còn ${25 + delta} điểm`)
      // Refused input must not reach the server at all. The untouched note is sent as an empty
      // string.
      expect(callsOf('admin_adjust_points')).toEqual(delta === undefined ? [] : [{ p_user: 'u', p_delta: delta, p_note: '' }])
    })

  it('are read again when nobody knows whether a correction arrived', async () => {
    // A NetworkError leaves open whether the lock was set. setUserBan goes through
    // callTwiceAtMost, so the same request is sent a second time before the failure is reported.
    showView(<AdminUserScreen userId="u" />, { answers: { admin_user_detail: user, admin_set_ban: () => { throw new NetworkError('cut') } } })
    await press('Khóa')
    await pressInDialog('Khóa vô thời hạn')
    await toast('No network connection')
    // The second reading is the point: after an unknown outcome the screen has to ask the server
    // for the member's true state.
    await waitFor(() => expect(callsOf('admin_user_detail')).toHaveLength(2))
    // The dialog answers 0 for a lock without end, which must arrive at the server as null.
    const sent = { p_user: 'u', p_banned: true, p_days: null }
    expect(callsOf('admin_set_ban')).toEqual([sent, sent])
  })

  it('can neither lock themselves nor change their own role', async () => {
    // my_status has the same id as the member on the screen, so the administrator is looking at
    // their own account.
    showView(<AdminUserScreen userId="u" />, { answers: { admin_user_detail: { ...user, role: 'admin', gold_streaks: 5, gold_bonus: 1 }, my_status: { has_profile: true, id: 'u' } } })
    await waitFor(() => expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Khóa' }).disabled).toBe(true))
    const isDisabled = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name }).disabled
    // Just the role is out of reach besides the lock; points and gold can still be changed on
    // one's own account.
    expect([isDisabled('Bỏ admin'), isDisabled('Chỉnh điểm'), isDisabled('Thu thỏi vàng')]).toEqual([true, false, false])
    screen.getByText('3 trong ví')
    screen.getByText('0/5 cảnh báo (chi tiết + gỡ: web admin)')
  })
})

describe('settings', () => {
  // debug is the string 'true' on purpose: it must show as off, since a flag needs the literal
  // true.
  const answers: Answers = { admin_settings: { daily_quota: 12, debug: 'true', min_build: 0 }, admin_update_settings: {} }
  // Opens the prompt of one setting, replaces its text and confirms. The label is a pattern
  // because the button's name also contains the key and the value.
  const edit = async (label: RegExp, value: string) => {
    await press(label)
    fireEvent.change((await inDialog()).getByRole('textbox'), { target: { value } })
    await pressInDialog('Lưu')
  }

  it('go out one at a time, as whole numbers, whatever the bounds', async () => {
    showView(<ServerSettingsScreen />, { answers })
    await edit(/^Số app phải test/, '4.5')
    await toast('Phải là số nguyên')
    await edit(/^Số app phải test/, ' 45 ')
    await toast('Đã lưu daily_quota = 45')
    // The row shows the raw key as its subtitle, and the switch is found through the label element
    // around it.
    const debug = screen.getByText('debug').closest('label')?.querySelector('input') as HTMLInputElement
    expect(debug.checked).toBe(false)
    fireEvent.click(debug)
    await toast('Đã lưu debug = true')
    // Two calls in all, each with a single key: the refused "4.5" sent nothing, and 45 went out as
    // a number.
    expect(callsOf('admin_update_settings')).toEqual([{ p_patch: { daily_quota: 45 } }, { p_patch: { debug: true } }])
  })

  it('ask first when they would lock the administrator out', async () => {
    showView(<ServerSettingsScreen />, { answers })
    // The value lies above the build of this phone, or that build is unknown; either way the
    // question has to come up before anything is saved.
    await edit(/^Bắt buộc cập nhật/, '999999')
    await pressInDialog('Vẫn lưu')
    await toast('Đã lưu min_build = 999999')
  })
})

it('names glow by weeks: only the active one is decided, and a decision stays with its week', async () => {
  // Replaced once the review is requested, so the decision stays open until the test calls it.
  let decided: () => void = () => undefined
  const row = { user_id: 'u', display_name: 'An', points: 900, eff_rank: 1, raw_rank: 2, in_top: true, banned: true, reports_rejected: 2 }
  showView(<GlowReviewScreen />, { answers: {
    // Here a week counts as active just when none was named, so coming back to the present has to
    // ask with null again and not with a date.
    admin_glow_list: ({ p_week }) => ({ week_start: p_week ?? '2026-03-30', active_week: '2026-03-30', is_active: p_week === null, pending: 1, rows: [row] }),
    admin_glow_pending_count: 1, admin_glow_review: () => new Promise((resolve) => { decided = () => resolve({}) }),
  } })
  await screen.findByText('Xếp hạng tuần 30/03 – 05/04')
  // Effective rank 1 in the top gives 110 − 10 = 100%.
  screen.getByText('900 điểm · sáng 100% · Chờ duyệt')
  screen.getByText('⚠ đang bị khóa, 2 báo cáo bị từ chối')
  // The review remains unanswered while the test leaves for the week before and comes back.
  await press('Duyệt')
  await press('Tuần trước')
  await screen.findByText('Tuần cũ — chỉ xem, không duyệt được nữa.')
  expect(screen.queryByRole('button', { name: 'Loại' })).toBeNull()
  await press('Tuần sau')
  await screen.findByText('Xếp hạng tuần 30/03 – 05/04')
  await act(async () => decided())
  await toast('Đã duyệt An')
  // In order: the first load, the week before, the way back, and the reading again after the
  // decision.
  expect(callsOf('admin_glow_list').map(({ p_week }) => p_week)).toEqual([null, '2026-03-23', null, null])
  // The decision carries the week that was on the screen when the button was pressed, although the
  // answer came after other weeks had been opened.
  expect(callsOf('admin_glow_review')).toEqual([{ p_week: '2026-03-30', p_user: 'u', p_status: 'approved' }])
})
