/*
 * Runs the payment screens against made-up backend answers and checks what the member sees and
 * what is sent. Each test shows one screen with its own answers, acts on it by labels and roles,
 * and then reads the toast, the navigation or the recorded calls. Answers that are functions run
 * anew for each call, which lets a test lose an answer, or change the data between two reloads.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { describe, expect, it, vi } from 'vitest'
import * as compression from '../backend/compression.ts'
import * as serverSettings from '../backend/serverSettings.ts'
import * as uploads from '../backend/uploads.ts'
import { BackendError, NetworkError } from '../core/backendErrors.ts'
import type { JsonObject } from '../core/json.ts'
import { buildVietQrPayload } from '../core/vietQr.ts'
import { phone } from '#phone'
import { missionDetailProvider } from '../missions/missionSources.ts'
import { shownToast } from '../ui/controls/toast.ts'
import { type Answers, callsOf, drag, showView } from '../ui/testView.tsx'
import { EscrowScreen } from './EscrowScreen.tsx'
import { PaidMissionFormScreen } from './PaidMissionFormScreen.tsx'
import { PayoutAccountScreen } from './PayoutAccountScreen.tsx'
import { VndPaymentsScreen } from './VndPaymentsScreen.tsx'
import { myVndProvider } from './vndSources.ts'

/**
 * Waits until the button is there, since the screens show it only after their first answers.
 */
const button = (name: string | RegExp) => screen.findByRole<HTMLButtonElement>('button', { name })
const press = async (name: string | RegExp) => fireEvent.click(await button(name))
/**
 * Looks inside the dialog only, because its button often has the same name as the one on the page
 * that opened it.
 */
const pressInDialog = async (name: string | RegExp) =>
  fireEvent.click(await within(await screen.findByRole('dialog')).findByRole('button', { name }))
/**
 * Replaces the whole value in one change, not key by key.
 */
const type = (label: string | RegExp, value: string) => fireEvent.change(screen.getByLabelText(label), { target: { value } })
/**
 * A function, so that waitFor reads the current toast on each try.
 */
const toast = () => shownToast.get()?.text
const picture = () => vi.spyOn(phone, 'pickPictures').mockResolvedValue([{ name: 'a.png', bytes: new Uint8Array([1]) }])

/**
 * An account that is stable already, so that no test is held up by a missing one unless it
 * replaces this.
 */
const account = { exists: true, stable: true, stable_days: 7, bank_name: 'MB Bank', account_no: '0123456789' }
/**
 * The digit given becomes the start of the id: '1' makes 10000000-0000. The tester is An unless
 * the changes, which are spread last, name another.
 */
const payout = (id: string, changes: JsonObject = {}): JsonObject => ({
  id: `${id}0000000-0000`, mission_id: 'm', mission_title: `Mission ${id}`, amount: 10_000, tester_id: 'an', tester_name: 'An', owner_name: 'Bo', ...changes,
})

describe('the form of a paid mission', () => {
  // The answers and the settings row given by a test win over the defaults, since they are spread
  // last.
  const show = (answers: Answers = {}, row: JsonObject = {}) => {
    vi.spyOn(serverSettings, 'fetchSettingsRow').mockResolvedValue({ vnd_mission_enabled: true, vnd_fee_percent: 10, ...row })
    return showView(<PaidMissionFormScreen appId="a" earlier={undefined} />, {
      answers: { my_vnd: { account }, create_vnd_mission: { id: 'new', currency: 'vnd' }, ...answers },
    })
  }

  it('sends what was chosen, once, also when the first answer got lost', async () => {
    const { navigation } = show({ create_vnd_mission: () => {
      // The running call is recorded already, so a length of 1 means the first attempt.
      if (callsOf('create_vnd_mission').length === 1) throw new NetworkError('cut')
      return { id: 'new', currency: 'vnd' }
    } })
    const send = await button('Send for approval')
    // The terms aren't ticked yet.
    expect(send.disabled).toBe(true)
    expect(screen.getByLabelText<HTMLInputElement>('Mission title').value).toBe('Deep-test the main features')
    fireEvent.click(screen.getByLabelText(/any dispute/))
    // Not a multiple of 1000, so the reward isn't allowed and the button stays disabled although
    // the terms are ticked.
    type('Reward / person', '12500')
    expect(send.disabled).toBe(true)
    type('Reward / person', '')
    // An emptied field is expected to go back to the lowest reward.
    expect(screen.getByLabelText<HTMLInputElement>('Reward / person').value).toBe('5000')
    fireEvent.click(screen.getByLabelText('Streak'))
    type('Reward / person / day', '20000')
    fireEvent.click(send)
    // A streak pays by the day: 20.000 for 3 days makes 60.000 for one tester.
    expect((await screen.findByRole('dialog')).textContent).toContain('Up to 60.000 đ per person · 2 people.')
    await pressInDialog('Send for approval')
    await waitFor(() => expect(navigation.replace).toHaveBeenCalledWith('/missions/new/escrow?new=1'))
    const [first, second] = callsOf('create_vnd_mission')
    // The title follows the kind, as nobody typed one. No requirement is in the call because all
    // are 0.
    expect(second).toEqual({
      p_app: 'a', p_kind: 'streak', p_title: 'Continuous multi-day test', p_description: '', p_max_participants: 2, p_days: 3,
      p_reward_vnd: 20_000, p_min_screens: 1, p_min_words: 0, p_streak_days: 3, p_terms: true, p_gem_deposit: 1,
      p_form: expect.stringMatching(/^[0-9a-f]{32}$/),
    })
    // The form id has to be the same in both attempts; a new one would make the repeat look like
    // another mission.
    expect(first).toEqual(second)
  })

  it('says which amounts it was sent with, when they changed after an answer that got lost', async () => {
    // What the backend kept from the attempt whose answer got lost: 2 testers at 5.000 and a fee
    // of 10 percent make 11.000.
    const made: JsonObject = { id: 'new', currency: 'vnd', reward_vnd_per_person: 5_000, escrow_total: 11_000 }
    let isOffline = true
    const { navigation } = show({ create_vnd_mission: () => {
      // Fails for as long as the flag is set, so the automatic repeat can't rescue the first
      // sending.
      if (isOffline) throw new NetworkError('cut')
      return made
    } })
    fireEvent.click(await screen.findByLabelText(/any dispute/))
    const send = async () => {
      await press('Send for approval')
      await pressInDialog('Send for approval')
    }
    await send()
    await waitFor(() => expect(toast()).toContain('network'))
    isOffline = false
    type('Reward / person', '20000')
    await send()
    await waitFor(() => expect(navigation.replace).toHaveBeenCalled())
    // The amounts come from the answer, not from the 20.000 that the form holds by now.
    expect(toast()).toBe('Sent, but with up to 5.000 đ per person and a full escrow of 11.000 đ')
  })

  it('shows what keeps it from being sent, however often its owner folds that away', async () => {
    show()
    fireEvent.click(await screen.findByLabelText(/any dispute/))
    // Finds the card only in the given state and throws otherwise, so a call whose result isn't
    // used is a check as well.
    const card = (expanded: boolean) => screen.getByRole('button', { name: /Tester requirements/, expanded })
    fireEvent.click(card(false))
    // One more than the limit of 100.000.
    type('Hearts', '100001')
    // Twice, because a card that opens by itself only the first time would pass a single round.
    for (const _ of [1, 2]) {
      fireEvent.click(card(true))
      card(false)
      await press('Send for approval')
      card(true)
      expect(document.activeElement).toBe(screen.getByLabelText('Hearts'))
    }
    // Once the value is allowed, the card stays open and the same button leads to the dialog.
    type('Hearts', '100')
    card(true)
    await press('Send for approval')
    await screen.findByRole('dialog')
  })

  it('speaks of no gems while they are switched off', async () => {
    const { container } = show({ my_status: { has_profile: true, id: 'u1', gems: { reports: 5, per_gem: 0, spent: 0, missing: 0 } } })
    await button('Send for approval')
    // Waits because the status that switches gems off may arrive after the first rendering.
    await waitFor(() => expect(container.textContent).not.toMatch(/\bgems?\b/i))
    expect(screen.queryByLabelText('Stake gem')).toBeNull()
  })

  it('is closed to a blocked owner, and while paid missions are off', async () => {
    // The switch is 1 and not true, and is expected to count as off.
    const { opened } = show({ my_vnd: { account, blocked: { reason: 'late', at: '2025-07-03T10:00:00Z' } } }, { vnd_mission_enabled: 1 })
    await screen.findByText('Paid missions are temporarily off')
    await screen.findByText(/Reason: late\./)
    // With the terms ticked, they can't be the reason why the button is disabled.
    fireEvent.click(screen.getByLabelText(/any dispute/))
    expect((await button('Send for approval')).disabled).toBe(true)
    await press('Contact admin')
    expect(opened[0]).toContain('/bug-report?from=vnd&text=I+am+blocked')
  })
})

describe('the deposit of a mission', () => {
  // The total of 110.000 is the escrow of 100.000 and the fee of 10.000; only when all of it has
  // arrived is the deposit full.
  const mission = (received: number, changes: JsonObject = {}): JsonObject => ({
    id: 'm', title: 'Test it', status: 'open', is_owner: true, currency: 'vnd', escrow_total: 110_000, escrow_required: 100_000, fee_vnd: 10_000,
    escrow_received: received, escrow_full: received >= 110_000, escrow_code: 'QM1', transfer_content: 'QM1', bank: { code: '970436', account: '1', holder: 'HA' },
    ...changes,
  })

  it('tells of each amount that arrives, also after a reload that failed', async () => {
    // A negative amount stands for a reload that fails.
    let received = 0
    const { scope } = showView(<EscrowScreen missionId="m" justCreated />, {
      answers: {
        mission_detail: () => { if (received < 0) throw new BackendError({ message: 'boom', code: 'P0001' }); return mission(received) },
        my_vnd: { account, wallet: { balance: 30_000 } },
      },
    })
    await screen.findByText('Received 0 đ / 110.000 đ')
    // The balance of 30.000 is taken off the total of 110.000, which leaves 80.000 to transfer.
    await screen.findByText('Uses your whole balance; transfer the remaining 80.000 đ as shown below.')
    const reload = async (amount: number, text: string) => {
      received = amount
      await act(() => scope.refresh(missionDetailProvider('m')))
      await waitFor(() => expect(toast()).toBe(text))
    }
    await reload(60_000, 'Received 60.000 đ')
    // The failed reload must not replace the toast, nor keep the next one from telling of the
    // rest.
    await reload(-1, 'Received 60.000 đ')
    await reload(110_000, 'Escrow received in full 🎉')
    await button('View mission')
  })

  it('is for the owner alone; a cancelled one says what happens to the money', async () => {
    // The mission still says that it is the owner's: the missing code alone closes the page.
    const { unmount } = showView(<EscrowScreen missionId="m" justCreated={false} />, { answers: { mission_detail: mission(0, { escrow_code: null }) } })
    await screen.findByText('Only the app owner can see escrow details')
    // Without this, the queries below would also find the first view.
    unmount()
    showView(<EscrowScreen missionId="m" justCreated={false} />, {
      answers: { mission_detail: mission(50_000, { status: 'cancelled', reject_reason: 'Unclear', escrow_held: 30_000 }) },
    })
    // The refund names the 30.000 that are still held, not the 50.000 that were received.
    await screen.findByText(/Rejected by admin: Unclear\s+The escrow paid \(30\.000 đ\) will be refunded/)
    expect(screen.queryByText('Upload transfer screenshot')).toBeNull()
  })
})

describe('the payments', () => {
  const due = { status: 'due', can_mark_paid: true, account: { bank_code: '970422', account_no: '0123456789', holder: 'AN' } }
  // The prepared image has other bytes than the picked one, so a test can tell that the prepared
  // one is uploaded.
  const storesProofs = () => {
    picture()
    vi.spyOn(compression, 'prepareProofImage').mockResolvedValue(new Uint8Array([2]))
    return vi.spyOn(uploads, 'uploadTransferProof').mockResolvedValue('payments/me/1.jpg')
  }

  it('open where something waits', async () => {
    const tabAfter = async (summary: JsonObject, tab?: string) => {
      const { unmount } = showView(<VndPaymentsScreen tab={tab} />, { answers: { my_vnd: { account, ...summary } } })
      // The text of a tab includes its count: 'To pay1' is the tab 'To pay' with a 1.
      const selected = (await screen.findByRole('tab', { selected: true })).textContent
      unmount()
      return selected
    }
    expect(await tabAfter({})).toBe('To receive')
    // The escrow tab is asked for, but without a wallet the page falls back to what is to be paid.
    expect(await tabAfter({}, 'escrow')).toBe('To pay')
    expect(await tabAfter({ wallet: { paid_in: 1 } }, 'escrow')).toBe('Escrow')
    // The payout to receive has no status that asks for a confirmation, so the one to pay decides.
    expect(await tabAfter({ owe: [payout('1', { can_mark_paid: true })], receive: [payout('2')] })).toBe('To pay1')
    // Now both wait, and confirming what was received goes first.
    expect(await tabAfter({ owe: [payout('1', { can_mark_paid: true })], receive: [payout('2', { status: 'owner_paid' })] })).toBe('To receive1')
  })

  it('are reported with one screenshot for all that was chosen', async () => {
    const upload = storesProofs()
    // The first and the third are both for An, 10.000 and 5.000, and are expected as one group of
    // 15.000; Bo has his own.
    const owe = [payout('1', due), payout('2', { ...due, tester_id: 'bo', tester_name: 'Bo' }), payout('3', { ...due, amount: 5_000 })]
    showView(<VndPaymentsScreen tab="owe" />, { answers: { my_vnd: { account, owe }, vnd_owner_mark_paid: null } })
    await screen.findByRole('heading', { name: 'Bo' })
    fireEvent.click(screen.getAllByRole('button', { name: 'Account details' })[0] as HTMLElement)
    await screen.findByText('TT10000000 TT30000000')
    await press('Upload · paid 15.000 đ')
    await pressInDialog('Yes, send')
    await waitFor(() => expect(toast()).toBe('An has been notified. Waiting for confirmation.'))
    // The screenshot is stored under the id of the first payout in the group.
    expect(upload).toHaveBeenCalledWith('ownerPay', '10000000-0000', new Uint8Array([2]))
    expect(callsOf('vnd_owner_mark_paid')).toEqual([{ p_payout_ids: ['10000000-0000', '30000000-0000'], p_proof_key: 'payments/me/1.jpg' }])
  })

  it('can be reported by an owner who saw them due, until he refreshes the page himself', async () => {
    storesProofs()
    // The answer below is built from these states at each reload, so changing them changes what
    // the backend says next.
    const states: Record<string, JsonObject> = { An: due, Bo: due, Chi: due }
    const { scope } = showView(<VndPaymentsScreen tab="owe" />, { answers: {
      my_vnd: () => ({ account, owe: Object.entries(states).map(([name, state], place) => payout(`${place}`, { tester_id: name, tester_name: name, ...state })) }),
      vnd_owner_mark_paid: () => { states.An = { status: 'owner_paid' }; return null },
    } })
    // An open dialog hides the page behind it from queries by role, so hidden headings are
    // included.
    const toPay = () => screen.queryAllByRole('heading', { level: 3, hidden: true }).map(({ textContent }) => textContent)
    const change = async (changes: Record<string, JsonObject>) => {
      // Replaces the whole state of a name: An loses the account and the right to mark as paid
      // along with the status.
      Object.assign(states, changes)
      await act(() => scope.refresh(myVndProvider))
    }
    await waitFor(() => expect(toPay()).toEqual(['An', 'Bo', 'Chi']))
    // Neither An nor Bo can be paid any longer, yet both stay listed, as the owner may have
    // transferred already.
    await change({ An: { status: 'waiting_account' }, Bo: { status: 'overdue' } })
    await screen.findByText(/Overdue — do not transfer/)
    expect(toPay()).toEqual(['An', 'Bo', 'Chi'])
    expect(screen.getAllByText(/to the account above/), 'only for whom is still due').toHaveLength(1)

    fireEvent.click(screen.getAllByRole('button', { name: /^Upload/ })[0] as HTMLElement)
    await screen.findByRole('dialog')
    // An leaves the list while the dialog for that payout is open; the report must go out all the
    // same.
    await change({ An: { status: 'cancelled' } })
    await waitFor(() => expect(toPay()).toEqual(['Bo', 'Chi']))
    await pressInDialog('Yes, send')
    await waitFor(() => expect(callsOf('vnd_owner_mark_paid')).toMatchObject([{ p_payout_ids: ['00000000-0000'] }]))

    // Pulling the page down is the owner's own refresh, and it drops what isn't due any more.
    drag(await screen.findByRole('heading', { name: 'Bo' }), 0, 200)
    await waitFor(() => expect(toPay()).toEqual(['Chi']))
  })

  it('are confirmed or disputed by the tester, whatever happens to the answer', async () => {
    const receive = [payout('1', { status: 'owner_paid', can_confirm: true, can_dispute: true })]
    showView(<VndPaymentsScreen tab="receive" />, { answers: { my_vnd: { account, receive }, vnd_tester_confirm: () => {
      // The first answer gets lost, and the member should see only the success of the repeat.
      if (callsOf('vnd_tester_confirm').length === 1) throw new NetworkError('cut')
      return null
    } } })
    await press('Received')
    await pressInDialog('Received')
    await waitFor(() => expect(toast()).toBe('Confirmed. Thank you!'))
    await press('Not received')
    const send = await within(await screen.findByRole('dialog')).findByRole<HTMLButtonElement>('button', { name: 'Send to admin' })
    // Spaces alone are no reason.
    type('Reason', '   ')
    expect(send.disabled).toBe(true)
    type('Reason', ' No money ')
    fireEvent.click(send)
    // The last call is taken because the confirmation above used the same procedure; the note
    // arrives trimmed.
    await waitFor(() => expect(callsOf('vnd_tester_confirm').at(-1)).toEqual({ p_payout_id: '10000000-0000', p_received: false, p_note: 'No money' }))
  })
})

describe('the payout account', () => {
  it('is filled in from the second of two codes, and asks before it changes', async () => {
    picture()
    // The first code is an ordinary link, which has to be passed over for the payment code after
    // it.
    vi.spyOn(compression, 'scanQrCodes').mockResolvedValue(['https://example.com', buildVietQrPayload('970436', '5550001', 0, '') ?? ''])
    // Another bank and number than in the scanned code, so the fields show whether the scan
    // replaced them.
    const saved = { ...account, bank_code: '970422', holder: 'NGUYEN VAN A', phone: '0912345678' }
    const { navigation } = showView(<PayoutAccountScreen />, { answers: { my_payout_account: saved, set_payout_account: { ...saved, payouts_reset: 1 } } })
    await press('Pick QR image')
    await waitFor(() => expect(toast()).toBe('Filled from the QR, check it and tap Save'))
    expect([screen.getByLabelText<HTMLSelectElement>('Bank').value, screen.getByLabelText<HTMLInputElement>('Account number').value]).toEqual(['970436', '5550001'])
    // Too short, so saving stops with a message and no call is made.
    type('Phone number', '12')
    await press('Save')
    await screen.findByText(/Vietnamese phone number/)
    type('Phone number', '+84 912 345 678')
    await press('Save')
    // Asked because the new account differs from the saved one.
    await pressInDialog('Change anyway')
    await waitFor(() => expect(navigation.pop).toHaveBeenCalled())
    expect(toast()).toBe('Saved. 1 due payment goes back to waiting for a stable account.')
    // The whole list is compared, which also proves that the refused attempt sent nothing. The
    // holder is kept from the saved account, and the phone number loses its spaces.
    expect(callsOf('set_payout_account')).toEqual([{
      p_bank_code: '970436', p_bank_name: 'Vietcombank', p_account_no: '5550001', p_holder: 'NGUYEN VAN A', p_phone: '+84912345678',
    }])
  })

  it('stays as it was when a photo holds no code, or there is none', async () => {
    vi.spyOn(compression, 'scanQrCodes').mockRejectedValue(new Error('broken'))
    showView(<PayoutAccountScreen />, { answers: { my_payout_account: { exists: false, stable_days: 7 } } })
    // Rejects once, before any picture exists; the message of the error itself is shown.
    vi.spyOn(phone, 'pickPictures').mockRejectedValueOnce(new Error('The camera is busy'))
    await press('Scan QR')
    await waitFor(() => expect(toast()).toBe('The camera is busy'))
    picture()
    await press('Scan QR')
    // A scan that throws is told like a picture without a code, so the member isn't shown the
    // inner error.
    await waitFor(() => expect(toast()).toBe('No VietQR payment code found in the image'))
    // Neither attempt filled anything in, and there is no saved account to fall back on.
    expect((await button('Save')).disabled).toBe(true)
  })
})
