import { act, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { NetworkError } from '../../core/backendErrors.ts'
import * as activity from '../../ui/activity.ts'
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

it('opens with its whole show when only the answer got lost, and is an opened one from then on', async () => {
  const answers = [undefined, undefined, { just_opened: true }, { just_opened: true }]
  const open = (chestId: number) => showView(<GiftChestScreen chestId={chestId} onClose={vi.fn()} />, {
    answers: {
      open_gift_chest: () => {
        const answer = answers.shift()
        if (!answer) throw new NetworkError()
        return { status: 'opened', points: 20, ...answer }
      },
    },
  })
  const first = open(8)
  await pass(3000)
  expect(message()).toBe('No network connection')
  first.unmount()
  const second = open(8)
  await pass(3500)
  expect(screen.getByText('+20')).toBeDefined()
  await pass(2500)
  expect(message()).toBe('+20 points added to your account!')
  second.unmount()
  open(8)
  await pass(1000)
  expect(message()).toBe("You've already opened this chest (+20 points)")
})

it('takes its time where no motion is wanted, too', async () => {
  vi.spyOn(activity, 'useReducedMotion').mockReturnValue(true)
  show({ status: 'ok', points: 20 })
  await pass(1700)
  expect(message()).toBe('')
  await pass(200)
  expect(message()).toBe('+20 points added to your account!')
})
