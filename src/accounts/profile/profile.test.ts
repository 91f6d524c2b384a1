/*
 * Checks the ordering of credits, the chart's scale and bar heights, and which links count as
 * Facebook's, all with fixed inputs and without backend or screen.
 */
import { expect, it } from 'vitest'
import { barHeight, chartScale } from './chartScale.ts'
import { sortCredits } from './communityCredits.ts'
import { parseFacebookLink } from './communityPost.ts'

it('sorts credits by their letters, not as the phone would', () => {
  // Đ counts as a letter of its own after D: otherwise Đức would come before dung. Case doesn't
  // separate names, and a digit comes first.
  expect(sortCredits(['emma', 'Đức', 'Dzung', 'Ánh', 'dung', 'Anh', 'Zoe', '2Fast'])).toEqual(
    ['2Fast', 'Anh', 'Ánh', 'dung', 'Dzung', 'Đức', 'emma', 'Zoe'],
  )
})

it('makes every gain and loss visible in the chart, and room for losses only where there are some', () => {
  const day = (earned: number, lost: number) => ({ day: '2025-07-03', earned, lost, reports: 0 })
  expect(chartScale([day(0, 0)])).toEqual({ mostEarned: 1, mostLost: 0, lossHeight: 0 })
  expect(chartScale([day(200, -5), day(1, -50)])).toEqual({ mostEarned: 200, mostLost: 50, lossHeight: 36 })
  // One of 200 points would be only 0.45 high in proportion (1 / 200 × 90), yet 3 is expected, so
  // that it stands out from the 2 of an empty day.
  expect([0, 1, 100, 200].map((earned) => barHeight(earned, 200, 90, 2))).toEqual([2, 3, 45, 90])
  expect(barHeight(5, 50, 36, 0)).toBeCloseTo(3.6)
})

// Spaces around the link are accepted. The host must really be Facebook's: merely starting or
// ending with the same letters isn't enough, and neither is plain http.
it.each([
  [' https://www.facebook.com/groups/x/posts/1 ', true],
  ['https://fb.watch/abc', true],
  ['http://www.facebook.com/x', false],
  ['https://facebook.com.example.org/x', false],
  ['https://notfacebook.com/x', false],
  ['javascript:alert(1)', false],
  [null, false],
])('takes %s for a link to Facebook: %s', (link, isOne) => {
  expect(parseFacebookLink(link) !== undefined).toBe(isOne)
})
