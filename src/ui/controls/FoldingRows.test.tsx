import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { FoldingRows } from './FoldingRows.tsx'

beforeEach(() => { vi.useFakeTimers() })
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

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
  pass(300)
  expect(takesTaps()).toBe(false)
  pass(100)
  expect([shown(), takesTaps()]).toEqual(['adn', true])

  rerender(<List names="" />)
  rerender(<List names="n" />)
  expect(shown()).toBe('adn')
  pass(400)
  expect([shown(), takesTaps()]).toEqual(['n', true])
})
