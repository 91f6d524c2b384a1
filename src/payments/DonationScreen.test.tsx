/*
 * Runs the whole donation screen against canned backend answers and checks that the order follows
 * the amount field, that PayPal opens only while the screen is still there, and that each donation
 * is thanked once. Slow phone calls are replaced by promises the test finishes by hand, so it can
 * act while a picture is read or a text is copied.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { phone } from '#phone'
import type { JsonObject } from '../core/json.ts'
import * as device from '../platform/device.ts'
import { shownToast } from '../ui/controls/toast.ts'
import { type Answers, callsOf, showView } from '../ui/testView.tsx'
import { DonationScreen } from './DonationScreen.tsx'
import { showPendingDonationThanks } from './donationThanks.tsx'

const summary: JsonObject = {
  enabled: true, chips: 3, vnd_per_chip: 1_000, min_vnd: 2_000, max_vnd: 500_000, bank: { code: 'VCB', account: '1', holder: 'HA' },
}
const order = ({ p_amount: amount }: Record<string, unknown>) => ({ id: 'o', code: 'QD1', transfer_content: 'QD1', amount })
const show = (answers: Answers = {}) => showView(<DonationScreen />, { answers: { my_donate: summary, donate_start: order, ...answers } })
const amounts = () => callsOf('donate_start').map(({ p_amount: amount }) => amount)
const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }))

it('orders what stays in the field, also what was typed while something else was under way', async () => {
  let finish: () => void = () => undefined
  vi.spyOn(phone, 'readPicture').mockReturnValue(new Promise((resolve) => { finish = () => resolve(new Uint8Array([1])) }))
  const save = vi.spyOn(device, 'saveImageToGallery').mockResolvedValue(false)
  show()
  await waitFor(() => expect(amounts()).toEqual([2_000]))
  const field = screen.getByLabelText<HTMLInputElement>('Amount')
  // Ten times max_vnd. Typing leaves it as it is, and leaving the field clamps it to 500.000, so
  // 5.000.000 is never ordered.
  fireEvent.change(field, { target: { value: '5000000' } })
  expect(field.value).toBe('5.000.000 đ')
  fireEvent.blur(field)
  expect(field.value).toBe('500.000 đ')
  await waitFor(() => expect(amounts()).toEqual([2_000, 500_000]))

  // Reading the picture doesn't end until finish is called, which keeps the shared action busy.
  // The 7.000 typed meanwhile must wait: after 700 ms there are still two orders, and the third
  // follows once the action is over.
  await press('Save QR code to phone')
  fireEvent.change(field, { target: { value: '7000' } })
  await act(() => new Promise((resolve) => setTimeout(resolve, 700)))
  expect(amounts()).toHaveLength(2)
  await act(async () => finish())
  await waitFor(() => expect(amounts()).toEqual([2_000, 500_000, 7_000]))
  // Only what is saved is said to be.
  expect(save).toHaveBeenCalledOnce()
  expect(shownToast.get()?.text).toMatch(/^Could not save the image/)
})

it('opens PayPal only for who is still there', async () => {
  let finish: () => void = () => undefined
  vi.spyOn(phone, 'copyText').mockReturnValue(new Promise((resolve) => { finish = resolve }))
  const open = vi.spyOn(phone, 'openExternally').mockResolvedValue(true)
  const { unmount } = show({ my_status: { has_profile: true, id: 'u1', display_name: 'An', email: 'an@example.com' } })
  await screen.findByText('An')
  // Two buttons have this name, the logo in the header and the outlined one; both call the same
  // function.
  const donate = () => fireEvent.click(screen.getAllByRole('button', { name: 'Donate via PayPal' })[0] as HTMLElement)
  donate()
  await act(async () => finish())
  expect(open).toHaveBeenCalledOnce()
  // copyText returns the same promise again, resolved by now, yet the code after its await runs in
  // a later microtask. The unmount comes before that, so the link isn't opened a second time.
  donate()
  unmount()
  await act(async () => finish())
  expect(open).toHaveBeenCalledOnce()
})

it('thanks once for each donation, also for one that arrives during the thanks', async () => {
  const thanks = [{ id: 'a', amount: 5_000, chips: 5 }]
  // Plays the backend's memory: a donation counts as thanked once donate_thanked was called with
  // its id, and my_donate then leaves it out.
  const thanked = (id: unknown) => callsOf('donate_thanked').some(({ p_id: other }) => other === id)
  const { scope } = show({ my_donate: () => ({ ...summary, thanks: thanks.filter(({ id }) => !thanked(id)) }) })
  await within(await screen.findByRole('dialog')).findByText('Received 5.000 đ · +5 chips')
  // The inbox hears of both.
  const dialogs = { open: vi.fn(async () => undefined) }
  await showPendingDonationThanks(scope, dialogs as never, () => true)
  expect(dialogs.open).not.toHaveBeenCalled()
  // The answer function reads this array, so the next load of my_donate includes b, though the
  // dialog for a is still up.
  thanks.push({ id: 'b', amount: 2_000, chips: 2 })
  await press('Happy quorveling!')
  await screen.findByText('Received 2.000 đ · +2 chips')
  await press('Happy quorveling!')
  await waitFor(() => expect(callsOf('donate_thanked')).toEqual([{ p_id: 'a' }, { p_id: 'b' }]))
})
