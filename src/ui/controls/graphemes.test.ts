import { expect, it } from 'vitest'
import { initialOf } from './graphemes.ts'

it.each([['linh', 'L'], ['', '?'], [' ', '?'], ['👩🏽‍🚀 Mai', '👩🏽‍🚀'], ['đức', 'Đ']])('"%s" is shown as %s', (name, initial) =>
  expect(initialOf(name)).toBe(initial))
