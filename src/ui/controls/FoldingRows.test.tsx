/*
 * Checks how `FoldingRows` moves from one list to the next, on fake timers: which rows are still
 * in the document, which unfold, and whether `data-settling` marks the list as moving.
 */
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { FoldingRows } from './FoldingRows.tsx'

beforeEach(() => { vi.useFakeTimers() })
// Unmounts first, while the fake timers are still installed.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

/**
 * Each letter becomes a row with itself as the key, so a string stands for a list and its letters
 * must differ.
 */
const List = ({ names }: { names: string }) => (
  <div data-testid="list"><FoldingRows>{Array.from(names, (name) => <p key={name}>{name}</p>)}</FoldingRows></div>
)
const shown = () => screen.getByTestId('list').textContent
const takesTaps = () => !screen.getByTestId('list').firstElementChild?.hasAttribute('data-settling')
const pass = (milliseconds: number) => act(() => vi.advanceTimersByTime(milliseconds))

it('keeps a row in its place while it folds away, and takes no taps until the list has come to rest', () => {
  const { rerender } = render(<List names="abcd" />)
  expect(takesTaps()).toBe(true)

  rerender(<List names="acd" />)
  expect([shown(), takesTaps()]).toEqual(['abcd', false])
  pass(250)
  // The next decision comes while the list still moves, along with a new row.
  rerender(<List names="adn" />)
  expect([shown(), takesTaps()]).toEqual(['abcdn', false])
  // This is 550 ms after the first change but only 300 after the second, so the rest is counted
  // from the latest change.
  pass(300)
  expect(takesTaps()).toBe(false)
  pass(100)
  expect([shown(), takesTaps()]).toEqual(['adn', true])

  // Two changes with no time between: `n` leaves and returns, and must appear once, in its old
  // place.
  rerender(<List names="" />)
  rerender(<List names="n" />)
  expect(shown()).toBe('adn')
  pass(400)
  expect([shown(), takesTaps()]).toEqual(['n', true])
})

it('makes room for a row that comes among others, while one that joins the end is just there', () => {
  const { rerender, container } = render(<List names="ab" />)
  const unfolding = () => Array.from(container.querySelectorAll('[data-unfolding]'), (row) => row.textContent).join('')
  rerender(<List names="abc" />)
  expect([unfolding(), takesTaps()]).toEqual(['', true])
  rerender(<List names="axbc" />)
  expect([unfolding(), takesTaps()]).toEqual(['x', false])
  pass(400)
  expect([unfolding(), takesTaps()]).toEqual(['', true])
  // The last row gives its place to another.
  rerender(<List names="axbd" />)
  // `d` is last, yet it unfolds, because `c` is folding away at the same time and keeps its place
  // before it.
  expect([shown(), unfolding(), takesTaps()]).toEqual(['axbcd', 'd', false])
})
