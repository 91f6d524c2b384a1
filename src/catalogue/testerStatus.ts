import type { AppTester } from '../records/appRecords.ts'

const day = 24 * 3_600_000
const inactiveAfterDays = 4

/** Whole days since the last report, or since the installation when there is none. */
export const daysWithoutReport = (tester: AppTester, now = new Date()): number =>
  Math.floor((now.getTime() - (tester.lastReportAt ?? tester.installedAt).getTime()) / day)

export const isInactiveTester = (tester: AppTester, now?: Date): boolean =>
  !tester.testedToday && daysWithoutReport(tester, now) >= inactiveAfterDays
