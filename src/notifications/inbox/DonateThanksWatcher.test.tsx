/*
 * Checks that a failed look for donation thanks is repeated when the inbox changes, by letting the
 * backend call throw and counting how often it is made.
 */
import { act } from '@testing-library/react'
import { expect, it } from 'vitest'
import { NetworkError } from '../../core/backendErrors.ts'
// Loaded before the test looks at the clock.
import '../../payments/donationThanks.tsx'
import { callsOf, showView } from '../../ui/testView.tsx'
import { parseNotification } from '../notification.ts'
import { DonateThanksWatcher } from './DonateThanksWatcher.tsx'
import { isInboxLoadedProvider, notificationsProvider } from './notifications.ts'

it('looks for thanks again with the next change of the inbox when that failed', async () => {
  const { scope } = showView(<DonateThanksWatcher />, { answers: { my_donate: () => { throw new NetworkError('gone') } } })
  act(() => scope.set(isInboxLoadedProvider, true))
  // Ids fall along the list, as the newest stands first. The thanks therefore has id 1 in both
  // lists below, while the gift gets 2: the second look is for the same notification, not for a
  // new one.
  const show = (...kinds: string[]) =>
    act(async () => scope.update(notificationsProvider, () => kinds.map((kind, index) => parseNotification({ id: kinds.length - index, kind }))))
  const looks = (times: number) => expect.poll(() => callsOf('my_donate'), { timeout: 5_000 }).toHaveLength(times)
  await show('donate_thanks')
  await looks(1)
  await show('gift', 'donate_thanks')
  await looks(2)
})
