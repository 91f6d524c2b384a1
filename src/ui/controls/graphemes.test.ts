/*
 * Runs `initialOf` over blank names, plain letters, combining marks and emoji built from several
 * code points.
 */
import { expect, it } from 'vitest'
import { initialOf } from './graphemes.ts'

it.each([['linh', 'L'], ['', '?'], [' ', '?'], ['👩🏽‍🚀 Mai', '👩🏽‍🚀'], ['đức', 'Đ'], ['e\u0301a', 'E\u0301'], ['1\ufe0f\u20e3', '1\ufe0f\u20e3']])('"%s" is shown as %s', (name, initial) =>
  expect(initialOf(name)).toBe(initial))
