/*
 * Renders a photo without an address and expects the given error view to be its whole text.
 */
import { expect, test } from 'vitest'
import { showView } from '../testView.tsx'
import { NetworkPhoto } from './NetworkPhoto.tsx'

test('a picture without an address is a missing one, not one that loads forever', () => {
  expect(showView(<NetworkPhoto address="" errorView="Missing" />).container.textContent).toBe('Missing')
})
