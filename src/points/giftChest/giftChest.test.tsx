import { act, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { NetworkError } from '../../core/backendErrors.ts'
import { callsOf, showView } from '../../ui/testView.tsx'
import { GiftChestScreen } from './GiftChestScreen.tsx'

vi.mock('../../platform/audio.ts', () => ({ startSound: async () => () => undefined }))

beforeEach(() => { vi.useFakeTimers() })
afterEach(() => { vi.useRealTimers() })

const pass = (length: number) => act(() => vi.advanceTimersByTimeAsync(length))
const message = () => screen.getByRole('status').textContent
const tap = () => act(() => screen.getByRole('button', { name: 'Close' }).click())

function show(open_gift_chest: object | (() => unknown)) {
  const onClose = vi.fn()
  showView(<GiftChestScreen chestId={7} onClose={onClose} />, { answers: { open_gift_chest } })
  return onClose
}

it('shakes for a while before it springs open, and takes no tap until it has told what was in it', async () => {
  const onClose = show({ status: 'ok', points: 20 })
  await pass(1700)
  expect(screen.queryByText('+20')).toBeNull()
  await pass(1500)
  expect(screen.getByText('+20')).toBeDefined()
  tap()
  await pass(300)
  expect([message(), onClose.mock.calls.length]).toEqual(['', 0])
  await pass(2500)
  expect(message()).toBe('+20 points added to your account!')
  expect(callsOf('open_gift_chest')).toEqual([{ p_id: 7 }])
  await pass(10_000)
  expect(onClose).not.toHaveBeenCalled()
  tap()
  tap()
  await pass(300)
  expect(onClose).toHaveBeenCalledTimes(1)
})

it('shows at once one that was opened before', async () => {
  show({ status: 'opened', points: 20 })
  await pass(1000)
  expect(message()).toBe("You've already opened this chest (+20 points)")
})

it.each([
  ['it stays locked', { status: 'soon' }, "Can't open it"],
  ['the answer makes no sense', 5, "Can't open it"],
  ['there is no network', () => { throw new NetworkError() }, 'No network connection'],
] as const)('closes by itself, once, when %s', async (_case, answer, text) => {
  const onClose = show(answer as object)
  await pass(2800)
  expect(message()).toBe(text)
  tap()
  await pass(5000)
  expect(onClose).toHaveBeenCalledTimes(1)
})

it('is open when only the first answer got lost', async () => {
  let calls = 0
  show(() => {
    calls += 1
    if (calls === 1) throw new NetworkError()
    return { status: 'opened', points: 20 }
  })
  await pass(1000)
  expect(message()).toContain('(+20 points)')
})
