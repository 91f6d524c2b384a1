/*
 * Checks what two animations do when the reduced motion setting changes while they run. One
 * stubbed media query stands behind both tests: flipping its `matches` and sending `change` drives
 * the code under test, while fake timers decide how much time has passed.
 */
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'

// The setting is asked for once, when the application starts.
const setting = vi.hoisted(() => {
  // Hoisted above the imports, so `matchMedia` is already replaced when the imported modules are
  // evaluated.
  const changes = new EventTarget()
  const query = Object.assign(changes, { matches: false })
  vi.stubGlobal('matchMedia', () => query)
  return query
})

import { type Progress, useLoopingProgress } from './progress.ts'
import { VouchAmbient } from './VouchAmbient.tsx'

const reduceMotion = (wanted: boolean) => act(() => {
  setting.matches = wanted
  setting.dispatchEvent(new Event('change'))
})

beforeEach(() => { vi.useFakeTimers() })
afterEach(() => {
  cleanup()
  setting.matches = false
  vi.useRealTimers()
})

it('leaves a loop where it is, and lets it go on from there', () => {
  let loop: Progress | undefined
  const Loop = () => {
    loop = useLoopingProgress(1000)
    return null
  }
  render(<Loop />)
  vi.advanceTimersByTime(300)
  reduceMotion(true)
  vi.advanceTimersByTime(300)
  // The 300 ms spent under reduced motion don't count: 0.3 stays 0.3, and the next 300 ms of the
  // 1000 ms loop lead to 0.6.
  expect(loop?.get()).toBeCloseTo(0.3)
  reduceMotion(false)
  vi.advanceTimersByTime(300)
  expect(loop?.get()).toBeCloseTo(0.6)
})

it('shows the chained lock at once, and drops nothing later', () => {
  const { container } = render(<VouchAmbient animate />)
  const isDropping = () => container.querySelector('[data-animate="true"]') !== null
  expect(isDropping()).toBe(true)
  reduceMotion(true)
  expect(isDropping()).toBe(false)
  reduceMotion(false)
  expect(isDropping()).toBe(false)
})
