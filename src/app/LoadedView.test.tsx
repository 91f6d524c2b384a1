/*
 * Lets a view's code fail to load once and checks that the panel's retry fetches it again.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { type Navigation, NavigationContext } from '../ui/navigation.ts'
import { StringsProvider } from '../ui/strings.ts'
import { LoadedView } from './LoadedView.tsx'

const navigation = { canPop: () => true } as Navigation

it('says in plain words that a view did not arrive, and tries again', async () => {
  // React logs errors caught by a boundary to the console; this keeps the expected one out of the
  // test output.
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  // Only the first call is rejected. A failed load is not kept, so the view mounted by the retry
  // calls `load` again.
  const load = vi.fn()
    .mockRejectedValueOnce(new Error('Unable to preload CSS for http://localhost/page.css'))
    .mockResolvedValue(() => <p>The view</p>)
  render(
    <StringsProvider locale="en">
      <NavigationContext value={navigation}><LoadedView load={load} /></NavigationContext>
    </StringsProvider>,
  )

  // The loader's technical message is wrapped in a `NetworkError`, whose plain text the panel
  // shows instead.
  expect((await screen.findByRole('alert')).textContent).toBe('No network connection')
  fireEvent.click(screen.getByRole('button', { name: 'Retry' }))
  expect(await screen.findByText('The view')).toBeDefined()
})
