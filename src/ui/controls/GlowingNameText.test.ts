/*
 * Checks how a name is split into its glowing part and the rest, and which initial stands for it,
 * with emoji of several code points among the names.
 */
import { expect, it } from 'vitest'
import { glowingShareOf } from './GlowingNameText.tsx'
import { initialOf } from './graphemes.ts'

// Blanks don't count: "Nguyen Van A" has ten other characters, so the 60 percent of rank 5 are six
// of them.
it.each([
  ['Nguyen Van A', 1, 'Nguyen Van A'],
  ['Nguyen Van A', 5, 'Nguyen'],
  ['Lan', 10, 'L'],
  ['👩🏽‍🚀👍🏽ab', 6, '👩🏽‍🚀👍🏽'],
  [' Mai', 10, ' M'],
  ['Lan', 0, ''],
  ['Lan', 11, ''],
  ['   ', 1, ''],
])('of "%s" at rank %d glows "%s"', (name, rank, glowing) =>
  expect(glowingShareOf(name, rank)).toEqual([glowing, name.slice(glowing.length)]))

it.each([['linh', 'L'], ['', '?'], [' ', '?'], ['👩🏽‍🚀 Mai', '👩🏽‍🚀'], ['đức', 'Đ']])('"%s" is shown as %s', (name, initial) =>
  expect(initialOf(name)).toBe(initial))
