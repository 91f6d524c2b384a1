/*
 * Tests the review screens of the administrators together with the texts behind them. Each screen
 * test renders a whole screen with prepared server answers, presses its buttons, and then checks
 * the toast and the exact arguments of the calls that went out. The texts on the group script and
 * on times are checked directly against a fixed moment. Calls are compared as full lists, so a
 * call too many fails as well as a wrong one.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react'
import { describe, expect, it, vi } from 'vitest'
import type { JsonObject } from '../core/json.ts'
import { shownToast } from '../ui/controls/toast.ts'
import { callsOf, press, pressInDialog, showView } from '../ui/testView.tsx'
import { AppGroupProofsScreen } from './AppGroupProofsScreen.tsx'
import { BlockedAppsScreen } from './BlockedAppsScreen.tsx'
import { CompletionProofsScreen } from './CompletionProofsScreen.tsx'
import { GroupCheckScreen } from './GroupCheckScreen.tsx'
import { extractPastedEmails, formatClockOrDayTime, formatTimeAgoViShort, groupSyncPanel } from './groupSync.ts'

/**
 * Waits, because the toast appears only after the answer to a call has been handled.
 */
const toast = (text: string) => waitFor(() => expect(shownToast.get()?.text).toBe(text))
/**
 * Has no status, which the parser reads as pending; the tests for certificates spread it and add
 * the fields they are about.
 */
const proof = { id: 'p', app_id: 'a', app_name: 'Notes', owner_name: 'An' }

it('blocked apps are cleared with the words that their state needs, and can be hidden only when they are open', async () => {
  // Bo gives no reason and a created_at that is a number instead of a text, so his line must fall
  // back for both.
  const reports = [{ reporter: 'Bo', same_device: true, created_at: 5 }, { reporter: 'Chi', reason: 'Not found' }]
  showView(<BlockedAppsScreen />, { answers: { admin_block_reports: [
    { id: 'a', name: 'Hidden one', status: 'hidden', reports }, { id: 'b', name: 'Open one', status: 'active', block_count: 1, reports }, { id: 'c', name: 'Paused one', status: 'draft' },
  ] } })
  await screen.findByText('1/5')
  // Two, because the hidden and the open app share the same reports and the paused one has none.
  expect(screen.getAllByText('• Bo (cùng máy owner — không tính): (không ghi lý do) · chưa bao giờ')).toHaveLength(2)
  await press('Xóa báo & mở lại')
  await screen.findByText('App "Hidden one" sẽ được mở lại (active) và owner nhận thông báo.')
  await pressInDialog('Xóa & mở lại')
  await toast('Đã xóa báo của "Hidden one"')
  // Of the three states only the open app has this button, so the press that follows can't hit
  // another app.
  expect(screen.getAllByRole('button', { name: 'Ẩn app' })).toHaveLength(1)
  await press('Ẩn app')
  await pressInDialog('Ẩn')
  await toast('Đã ẩn "Open one"')
  // Each action must reach its own procedure once: the hidden app is cleared and reopened, the
  // open one is hidden.
  expect([callsOf('admin_clear_blocks'), callsOf('admin_set_app_status')]).toEqual([[{ p_app: 'a', p_reactivate: true }], [{ p_id: 'b', p_status: 'hidden' }]])
})

// The award in the answer decides the words: points given, this step already rewarded earlier, or
// a device that was rewarded under another account. The approval itself goes through in all three.
it.each([
  ['awarded', 'Đã duyệt — An +15 điểm'], [null, 'Đã duyệt (đã nhận điểm bước này trước đó)'],
  ['device_used', 'Đã duyệt nhưng KHÔNG cộng điểm: thiết bị đã nhận onboarding ở tài khoản khác'],
])('a group proof that brings "%s" says so', async (award, text) => {
  showView(<AppGroupProofsScreen />, { answers: { admin_app_group_proofs: [proof], admin_review_app_group_proof: { award } } })
  await press('Duyệt (+15)')
  await toast(text)
})

describe('certificates', () => {
  // Votes left out count as 0 and the votes needed as 7, hence "4/7" from 3 yes and 1 no. The
  // second and third case differ in one vote against, which is enough to drop the time-out from
  // the text. The last two differ only in the administrator's check, which turns "Chờ kiểm tra"
  // into "Đã duyệt".
  it.each<[JsonObject, string[]]>([
    [{ council_state: 'voting', votes_yes: 3, votes_no: 1 }, ['Hội đồng đang bỏ phiếu: 3 đồng ý / 1 không (4/7 phiếu)', 'Hội đồng 4/7', 'Duyệt (+10)']],
    [{ council_state: 'escalated', escalate_reason: 'timeout', votes_yes: 2 }, ['Hội đồng chuyển admin: hết hạn, 2/7 đồng ý', 'Chờ admin']],
    [{ council_state: 'escalated', escalate_reason: 'timeout', votes_no: 1 }, ['Hội đồng chuyển admin: 1 không đồng ý / 0 đồng ý']],
    [{ status: 'approved', council_state: 'approved', votes_yes: 7, council_approved_at: '2026-01-01' }, ['Hội đồng 7/7 đồng ý → đã duyệt tự động', 'Chờ kiểm tra', 'Xác nhận OK']],
    [{ status: 'approved', council_state: 'approved', votes_yes: 7, council_approved_at: '2026-01-01', admin_checked_at: '2026-01-02' },
      ['Hội đồng 7/7 đồng ý → đã duyệt tự động · admin đã kiểm tra', 'Đã duyệt']],
  ])('%j', async (state, texts) => {
    showView(<CompletionProofsScreen />, { answers: { admin_completion_proofs: [{ ...proof, ...state }] } })
    await screen.findByText('Notes')
    // No expect is needed: getByText throws if the text is missing or appears more than once.
    for (const text of texts) screen.getByText(text)
  })

  it('are revoked with a reason, a blank one being none', async () => {
    showView(<CompletionProofsScreen />, { answers: {
      admin_completion_proofs: [{ ...proof, status: 'approved', council_approved_at: '2026-01-01' }], admin_review_completion_proof: { points: -10 },
    } })
    await press('Thu hồi')
    // The field is part of the dialog, which opens only after the press, so it has to be waited
    // for.
    fireEvent.change(await screen.findByLabelText('Lý do (owner sẽ thấy)'), { target: { value: '  ' } })
    await pressInDialog('Thu hồi')
    await toast('Đã thu hồi — An -10 điểm')
    // The two blanks typed as a reason must arrive as null, not as text.
    expect(callsOf('admin_review_completion_proof')).toEqual([{ p_proof: 'p', p_approve: false, p_note: null }])
  })
})

describe('the Google Group', () => {
  // Built from local parts, because the expected clock times are local too; the test then holds in
  // any time zone. Months count from 0, so this is 4 May.
  const now = new Date(2026, 4, 4, 12, 0)
  // Negative minutes lie ahead: before(-60) is 13:00.
  const before = (minutes: number, seconds = 0) => new Date(now.getTime() - minutes * 60_000 - seconds * 1000).toISOString()
  const result = { members: 40, matched: 2, awarded: 1, last_read_at: null }
  // The cases walk through the panel's ranks: not configured, never run, running, paused, stopped.
  // The third and the last stand on both sides of the limit, 20 minutes and 20 minutes with one
  // second. The blank error of the third must count as none, while " no " in the last must be
  // trimmed and shown below the title for a stopped script.
  it.each<[JsonObject, string, string[]]>([
    [{}, 'Đồng bộ tự động chưa cấu hình', ['Chạy `node tools/set-group-sync-config` rồi cài Apps Script theo docs/GROUP-SYNC.md.']],
    [{ configured: true, last_run: '' }, 'Đồng bộ tự động: chưa chạy lần nào', ['Đã có secret. Vào Apps Script chạy tay `syncGroupMembers` và thêm trigger 10 phút.']],
    [{ configured: true, last_run: before(20), last_result: { ...result, err: ' ', skip: 'no_pending' } }, 'Đồng bộ tự động đang chạy', [
      'Chạy lần cuối: 11:40 (20 phút trước) — Apps Script chạy mỗi 10 phút.', 'Không còn ai chờ xác nhận → không cần đọc nhóm (tiết kiệm quota).',
      'Lần cuối: 40 thành viên nhóm · khớp 2 · cộng điểm 1.',
    ]],
    [{ configured: true, last_run: before(5), last_result: { members: 40, matched: 0, awarded: 0, members_stale: true, pending: 3, quota_pause_until: before(-60), calls_24h: 0 } },
      'Đồng bộ tự động: tạm nghỉ đọc nhóm (hết quota)', [
        'Chạy lần cuối: 11:55 (5 phút trước) — Apps Script chạy mỗi 10 phút.', '(Apps Script bản cũ — dán lại tools/google-group-sync/Code để thấy giờ đọc nhóm.)',
        'Hết quota đọc Groups của Google → nghỉ tới 13:00. Trong lúc nghỉ vẫn xác nhận được người có trong danh sách đọc lần trước.',
        'Lần cuối: 40 thành viên nhóm (theo lần đọc trước) · khớp 0 · cộng điểm 0 · 3 email chưa xác nhận.', 'Đã gọi Google Groups 0 lượt trong 24 giờ qua.',
      ]],
    [{ configured: true, last_run: before(20, 1), last_result: { ...result, err: ' no ', next_read_at: before(-10), read_every_min: 30 } }, 'Đồng bộ tự động: NGỪNG chạy', [
      'Chạy lần cuối: 11:39 (20 phút trước) — Apps Script chạy mỗi 10 phút.', 'Đọc nhóm lần tới: khoảng 12:10 (mỗi 30 phút).',
      'Lần cuối: 40 thành viên nhóm · khớp 2 · cộng điểm 1.', 'Lỗi Apps Script: no', expect.stringMatching(/^Kiểm tra Apps Script → Executions \(đăng nhập .+@.+\)\.$/) as string,
    ]],
  ])('says how its script does: %j', (status, title, lines) => {
    // The state isn't compared here, only title and lines; the array of lines must match in length
    // too, so an extra line fails.
    expect(groupSyncPanel(status, now)).toMatchObject({ title, lines })
  })

  it('tells times to the minute', () => {
    // Pairs of minutes and seconds. They stand on the edges where the wording changes: 59 seconds,
    // the last minute before a full day, the full day, and a time 5 minutes ahead.
    const texts = [[0, 59], [61], [23 * 60 + 59], [24 * 60], [-5]].map(([minutes = 0, seconds]) => formatTimeAgoViShort(new Date(before(minutes, seconds)), now))
    expect(texts).toEqual(['vừa xong', '1 giờ 1 phút trước', '23 giờ 59 phút trước', '1 ngày trước', 'vừa xong'])
    expect([new Date(2026, 4, 4, 9, 5), new Date(2026, 4, 3, 23, 10)].map((time) => formatClockOrDayTime(time, now))).toEqual(['09:05', '23:10 03/05'])
  })

  it('takes every address out of a paste, and confirms a declared one by itself', async () => {
    // Ann appears twice in different letters and comes out once, at her first place; the group's
    // own address is left out.
    expect(extractPastedEmails('Ann@a.org,x\nben@b.org;ann@A.org quorvel-testers@googlegroups.com')).toEqual(['ann@a.org', 'ben@b.org'])
    // The last_run is a number, a type that reading the time refuses, so the status can't be shown
    // while claims and counts still are. Bo has no address at all.
    showView(<GroupCheckScreen />, { answers: {
      admin_group_sync_status: { configured: true, last_run: 5 }, admin_verify_group_members: { total: 1, matched: 0, awarded: 0, unmatched: ['an@a.org'] },
      admin_group_claims: [{ id: 'c', display_name: 'An', email: 'AN@a.org' }, { id: 'd', display_name: 'Bo' }],
      admin_group_claim_counts: { waiting: 205, verified: 7 },
    } })
    const [first, second] = await screen.findAllByRole('button', { name: 'Duyệt' })
    screen.getByText('205 chờ đối chiếu · 7 đã xác nhận')
    // Bo comes first on purpose: without an address the press must end in a toast and send
    // nothing, which the single call checked further down confirms.
    fireEvent.click(second as HTMLElement)
    await toast('Không tìm thấy email nào trong nội dung dán')
    fireEvent.click(first as HTMLElement)
    await screen.findByText('Không khớp tài khoản nào (1):')
    expect(callsOf('admin_verify_group_members')).toEqual([{ p_emails: ['an@a.org'] }])
    screen.getByText('Không đọc được dòng này')
  })

  it('asks for the declarations behind the first hundred', async () => {
    // Reports everything as visible the moment it is observed, so the list behaves as if its end
    // were already in sight and asks for the next page without any scrolling.
    vi.stubGlobal('IntersectionObserver', class {
      constructor(private readonly onSight: (entries: object[]) => void) {}
      observe() { this.onSight([{ isIntersecting: true }]) }
      disconnect() {}
    })
    // One more than the page size of 100, so that exactly one claim, c100, is left for a second
    // page.
    const claims = Array.from({ length: 101 }, (_, index) => ({ id: `c${index}`, display_name: `Claim ${index}` }))
    showView(<GroupCheckScreen />, { answers: {
      admin_group_claims: ({ p_after }: { p_after?: string }) => (p_after ? claims.slice(100) : claims.slice(0, 100)),
    } })
    await screen.findByText('Claim 100')
    // The first call has no cursor. The second starts after c99, the last claim of the first page,
    // which still waits because it has no verified_at. The short second page must not lead to a
    // third call.
    expect(callsOf('admin_group_claims')).toEqual([{}, { p_after: 'c99', p_waiting: true }])
    // Puts the real global back, so that later tests don't run with the stub.
    vi.unstubAllGlobals()
  })
})
