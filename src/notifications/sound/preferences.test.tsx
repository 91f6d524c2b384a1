/*
 * Checks that Receive switches react at once while their saves run one after the other, and that a
 * failed save takes back no more than its own choice. The backend is played by held promises,
 * which each test settles in the order it needs.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react'
import { expect, it } from 'vitest'
import { BackendError } from '../../core/backendErrors.ts'
import { callsOf, sees, settle, showView } from '../../ui/testView.tsx'
import { NotificationTypeChoices } from './NotificationTypeChoices.tsx'

const receives = (name: string) => screen.getByRole<HTMLInputElement>('switch', { name: `${name}: Receive` })
const isOn = (name: string) => receives(name).checked

/** Each save waits until the test answers it. */
async function show() {
  const saves: { succeed: () => void; fail: () => void }[] = []
  showView(<NotificationTypeChoices />, { answers: {
    my_notification_prefs: { push_off: ['council'] },
    set_notification_push_off: ({ p_cats }) => new Promise((resolve, reject) => {
      saves.push({ succeed: () => resolve({ push_off: p_cats }), fail: () => reject(new BackendError({ message: 'busy' })) })
    }),
  } })
  // The switches are disabled and stand on until the stored choices are loaded; Council turning
  // off shows that taps count from here.
  await waitFor(() => expect(isOn('Council')).toBe(false))
  const answer = async (index: number, how: 'succeed' | 'fail') => {
    await waitFor(() => expect(saves.length).toBeGreaterThan(index))
    await act(async () => saves[index]?.[how]())
    await settle()
  }
  return answer
}
const sent = () => callsOf('set_notification_push_off').map(({ p_cats }) => p_cats)

it('ends in the last choice, however quickly it changes and whatever fails before', async () => {
  const answer = await show()
  // Off, on, off, all before the first request is built. That request therefore carries the third
  // choice already; the second save repeats it after the failure, and the third finds nothing left
  // to send.
  for (let tap = 0; tap < 3; tap++) fireEvent.click(receives('Apps'))
  expect(isOn('Apps')).toBe(false)
  await answer(0, 'fail')
  expect(isOn('Apps')).toBe(false)
  await answer(1, 'succeed')
  expect([isOn('Apps'), isOn('Council')]).toEqual([false, false])
  expect(sent().at(-1)).toEqual(['app', 'council'])
  expect(screen.queryByText(/Couldn't save/)).toBeNull()
})

it('undoes only the switch whose save failed, back to what the backend has', async () => {
  const answer = await show()
  fireEvent.click(receives('Apps'))
  // Lets the first request leave with Apps alone; without this both choices would travel in it.
  await settle()
  fireEvent.click(receives('Group mode'))
  await answer(0, 'fail')
  await sees("Couldn't save your choice")
  expect([isOn('Apps'), isOn('Group mode')]).toEqual([true, false])
  await answer(1, 'succeed')
  // The second request is built after the failure, from the saved council plus the group choice,
  // so app is missing from it.
  expect(sent()).toEqual([['app', 'council'], ['council', 'group']])
  expect([isOn('Apps'), isOn('Group mode'), isOn('Council')]).toEqual([true, false, false])
})
