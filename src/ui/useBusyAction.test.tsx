/*
 * Runs the hook through overlapping actions whose ends the test controls, and checks the busy keys
 * after each step and the answers at the end.
 */
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { StringsProvider } from './strings.ts'
import { useBusyAction } from './useBusyAction.ts'

afterEach(cleanup)

it('runs several keys side by side, each once at a time, and tells whether an action succeeded', async () => {
  const onError = vi.fn()
  const { result } = renderHook(() => useBusyAction(onError), {
    wrapper: ({ children }) => <StringsProvider locale="en">{children}</StringsProvider>,
  })
  // The undefined key asks whether anything runs, so the third value stays true until the last
  // action ends.
  const busy = () => ['a', 'b', undefined].map((key) => result.current.isBusy(key))
  let finish = () => {}
  let fail = (_error: Error) => {}
  // All three starts use this one `run` before any redraw, so the second 'a' is refused by the
  // ref, not by the drawn state.
  const { run } = result.current
  let answers: Promise<boolean>[] = []
  act(() => {
    answers = [
      run('a', () => new Promise<void>((resolve) => { finish = resolve })),
      run('b', () => new Promise((_resolve, reject) => { fail = reject })),
      run('a', () => Promise.resolve()),
    ]
  })
  expect(busy()).toEqual([true, true, true])
  await act(async () => finish())
  expect(busy()).toEqual([false, true, true])
  await act(async () => fail(new Error('refused')))
  expect(busy()).toEqual([false, false, false])
  expect(await Promise.all(answers)).toEqual([true, false, false])
  expect(onError).toHaveBeenCalledExactlyOnceWith(new Error('refused'))
  // A finished key is free again.
  expect(await act(() => run('a', () => Promise.resolve()))).toBe(true)
})
