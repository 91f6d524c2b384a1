/*
 * Checks when a picture's signed address is reused and when a new one is requested, by counting
 * the calls for it.
 */
import { screen, waitFor } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { press, showView } from '../../ui/testView.tsx'
import { BugImageThumbnail } from './BugImageThumbnail.tsx'

afterEach(() => vi.useRealTimers())

it('asks for another address once the last may have run out, for a new view and for the whole picture', async () => {
  // Only Date is faked; real timers keep running, which waitFor relies on.
  vi.useFakeTimers({ toFake: ['Date'] })
  // A call is recorded before its body runs, so the first address ends in 1.
  const createSignedUrl = vi.fn(async () => ({ data: { signedUrl: `https://a.example/${createSignedUrl.mock.calls.length}` }, error: null }))
  const picture = <BugImageThumbnail path="me/bug_1_0.jpg" size={120} />
  const { rerender } = showView(picture, { client: { storage: { from: () => ({ createSignedUrl }) } } })
  const shown = () => screen.getAllByRole('button', { name: 'View image' })
  await waitFor(shown)
  rerender(<>{picture}{picture}</>)
  await waitFor(() => expect(shown()).toHaveLength(2))
  expect(createSignedUrl).toHaveBeenCalledTimes(1)
  // An hour is past the 50 minutes that an address is kept.
  vi.setSystemTime(Date.now() + 3_600_000)
  rerender(<>{picture}{picture}{picture}</>)
  await waitFor(() => expect(createSignedUrl).toHaveBeenCalledTimes(2))
  vi.setSystemTime(Date.now() + 3_600_000)
  await press('View image')
  await screen.findByRole('button', { name: 'Rotate photo' })
  expect(createSignedUrl).toHaveBeenCalledTimes(3)
})
