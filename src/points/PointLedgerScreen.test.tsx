import { act, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { callsOf, drag, showView } from '../ui/testView.tsx'
import { pointLedgerProvider } from './pointLedger.ts'
import { PointLedgerScreen } from './PointLedgerScreen.tsx'

it('begins anew with its latest rows when it is pulled down', async () => {
  vi.stubGlobal('IntersectionObserver', class { observe() {} disconnect() {} })
  let latest = 200
  const { scope } = showView(<PointLedgerScreen />, { answers: {
    my_ledger: ({ p_before }) => Array.from({ length: 50 }, (_, index) => (
      { id: Number(p_before ?? latest + 1) - 1 - index, delta: 1, reason: 'test_report' })),
  } })
  const [row] = await screen.findAllByText('Test report')
  await act(() => pointLedgerProvider.loadMore(scope))
  const held = () => scope.peek(pointLedgerProvider)?.map(({ id }) => id) ?? []
  expect(held()).toHaveLength(100)
  latest = 203
  drag(row as Element, 0, 200)
  await vi.waitFor(() => expect([held().at(0), held().at(-1)]).toEqual([203, 154]))
  expect(callsOf('my_ledger')).toHaveLength(3)
  vi.unstubAllGlobals()
})
