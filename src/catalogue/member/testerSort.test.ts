/*
 * Checks the order of four testers under each sort.
 */
import { expect, it } from 'vitest'
import type { TesterSort } from '../../core/kinds.ts'
import { parseAppTester } from '../../records/appRecords.ts'
import { sortTesters } from './testerSort.ts'

/**
 * An and Ánh have no reports, so their installation dates decide between them: An, installed a day
 * later, comes first. Chi and bo tie at 2 reports, and Chi's later report wins.
 */
const testers = [
  { display_name: 'bo', installed_at: '2025-01-03', last_report_at: '2025-01-04', reports_total: 2, streak_day: 1, pending_count: 1 },
  { display_name: 'Ánh', installed_at: '2025-01-01' },
  { display_name: 'An', installed_at: '2025-01-02' },
  { display_name: 'Chi', installed_at: '2025-01-01', last_report_at: '2025-01-05', reports_total: 2, streak_day: 3 },
].map(parseAppTester)

it.each<[TesterSort, string]>([
  ['recent', 'Chi bo An Ánh'],
  ['reports', 'Chi bo An Ánh'],
  ['streak', 'Chi bo An Ánh'],
  ['pending', 'bo Chi An Ánh'],
  // Case doesn't count, accents do.
  ['name', 'An bo Chi Ánh'],
])('sorts testers by %s', (sort, names) => {
  expect(sortTesters(sort, testers).map(({ displayName }) => displayName).join(' ')).toBe(names)
})
