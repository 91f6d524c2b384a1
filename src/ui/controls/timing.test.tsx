/*
 * Tests views whose behaviour depends on time: toasts, a banner, a delayed page switch and a
 * countdown. A fake clock stands still until `wait` moves it, so the moments just before and after
 * a change can be checked exactly. Cleanup unmounts the views while the fake timers are still in
 * place, so their effects clear the timers they started.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useEffect } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { MdCheckCircle } from 'react-icons/md'
import { NetworkError } from '../../core/backendErrors.ts'
import { postBannerMessage } from '../bannerMessage.ts'
import { SlideInBanner } from '../SlideInBanner.tsx'
import { StringsProvider } from '../strings.ts'
import { CrossFadeStackSwitcher } from './CrossFadeStackSwitcher.tsx'
import { CountdownBuilder } from './timers.tsx'
import { type Toasts, useToast } from './toast.ts'
import { ToastHost } from './ToastHost.tsx'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

/**
 * `act` lets React apply the updates that the timers caused before the next check.
 */
const wait = (milliseconds: number) => act(() => vi.advanceTimersByTime(milliseconds))

it('shows one toast at a time, for as long as it may stay, and none for a view that is gone', () => {
  // Holds on to the caller's functions, so that they can still be called after it has unmounted.
  let toasts: Toasts | undefined
  const Caller = () => {
    const found = useToast()
    useEffect(() => { toasts = found }, [found])
    return null
  }
  const view = (withCaller: boolean) => (
    <StringsProvider locale="en"><ToastHost>{withCaller && <Caller />}</ToastHost></StringsProvider>
  )
  const { rerender } = render(view(true))
  const onAction = vi.fn()
  const show = (...options: Parameters<Toasts['showToast']>) => act(() => toasts?.showToast(...options))

  show('First')
  show('Second', { action: 'Undo', onAction })
  expect(screen.queryByText('First')).toBeNull()
  // A toast with an action is still up after 5.9 seconds, while the one without it below is gone
  // after 4.
  wait(5900)
  fireEvent.click(screen.getByRole('button', { name: 'Undo' }))
  expect(onAction).toHaveBeenCalledOnce()
  expect(screen.queryByText('Second')).toBeNull()

  act(() => toasts?.showErrorToast(new NetworkError()))
  expect(screen.getByText('No network connection')).toBeTruthy()
  // Unmounting the caller clears its `mounted` flag. The next `showToast` does nothing, and the
  // error toast already up stays.
  rerender(view(false))
  show('From nowhere')
  expect(screen.getByText('No network connection')).toBeTruthy()
  wait(4000)
  expect(screen.queryByText('No network connection')).toBeNull()
})

it('keeps a banner until its reader is back from another app', () => {
  const phone = window.simulatedPhone
  phone?.install('com.memo')
  act(() => void phone?.launch('com.memo'))
  render(<SlideInBanner>{null}</SlideInBanner>)
  act(() => postBannerMessage({ title: 'Report submitted', icon: MdCheckCircle }))
  // A full minute passes with the other app in front, and the banner must still be there.
  wait(60_000)
  expect(screen.getByText('Report submitted')).toBeTruthy()
  act(() => phone?.back())
  // Two separate waits let React render what the first one changed before the clock moves on.
  wait(2600)
  wait(400)
  expect(screen.queryByText('Report submitted')).toBeNull()
})

it('waits before it fades to another page, and forgets a change that was taken back', () => {
  const switcher = (index: number) => <CrossFadeStackSwitcher index={index} delay={700} pages={['One', 'Two', 'Three']} />
  const shown = () => document.querySelector('[data-shown]')?.textContent
  const { rerender } = render(switcher(0))
  rerender(switcher(1))
  wait(500)
  // The change to the third page starts the delay of 700 again: 500 later the first page still
  // shows, and after 200 more the third appears without the second in between.
  rerender(switcher(2))
  wait(500)
  expect(shown()).toBe('One')
  wait(200)
  expect(shown()).toBe('Three')
  rerender(switcher(0))
  wait(500)
  // Going back to the shown page within the delay cancels the pending fade.
  rerender(switcher(2))
  wait(5000)
  expect(shown()).toBe('Three')
})

it('counts down to the first tick after the deadline, then rests', () => {
  const draw = vi.fn((now: number) => String(now))
  const start = Date.now()
  const countdown = (deadline: number | undefined) => <CountdownBuilder deadline={deadline}>{draw}</CountdownBuilder>
  const { rerender } = render(countdown(start + 600))
  wait(10_000)
  // Ticks come at 250, 500 and 750. The last is the first one at or past 600, so it is drawn and
  // then clears the interval.
  expect(draw.mock.lastCall).toEqual([start + 750])
  expect(vi.getTimerCount()).toBe(0)
  // Another deadline is another key, so a new countdown mounts with its own interval.
  rerender(countdown(start + 20_000))
  expect(vi.getTimerCount()).toBe(1)
  rerender(countdown(undefined))
  expect(vi.getTimerCount()).toBe(0)
})
