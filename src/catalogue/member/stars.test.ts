/*
 * Checks the drawn stars inside the range and past both ends.
 */
import { expect, it } from 'vitest'
import { starsText } from './stars.ts'

it.each([[3, '★★★☆☆'], [0, '☆☆☆☆☆'], [7, '★★★★★'], [-2, '☆☆☆☆☆']])('draws %i stars as %s', (stars, text) => {
  expect(starsText(stars)).toBe(text)
})
