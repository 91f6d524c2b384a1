/*
 * Orders an app's testers by a chosen sort and names that sort in the user's language. Both
 * lookups are Records over TesterSort, so a new sort doesn't compile until it has a comparison and
 * a label.
 */
import type { TesterSort } from '../../core/kinds.ts'
import type { AppTester } from '../../records/appRecords.ts'
import type { Translate } from '../../ui/strings.ts'

type Compare = (x: AppTester, y: AppTester) => number

/** The latest report first, then those who never reported; equals by their installation, the latest first. */
const compareTestersByRecent: Compare = (x, y) =>
  (y.lastReportAt?.getTime() ?? 0) - (x.lastReportAt?.getTime() ?? 0) || y.installedAt.getTime() - x.installedAt.getTime()

const lowerCasedName = ({ displayName }: AppTester) => displayName.toLowerCase()

/**
 * The counts run from high to low, names from low to high by character code, which puts "ánh"
 * after "chi".
 */
const comparisons: Record<TesterSort, Compare> = {
  recent: compareTestersByRecent,
  reports: (x, y) => y.reportsTotal - x.reportsTotal,
  streak: (x, y) => y.streakDay - x.streakDay,
  pending: (x, y) => y.pendingCount - x.pendingCount,
  name: (x, y) => Number(lowerCasedName(x) > lowerCasedName(y)) - Number(lowerCasedName(x) < lowerCasedName(y)),
}

/**
 * Sorts a copy, as sort changes its array in place. A comparison of 0 falls through to the recent
 * order.
 */
export const sortTesters = (sort: TesterSort, testers: readonly AppTester[]): AppTester[] =>
  [...testers].sort((x, y) => comparisons[sort](x, y) || compareTestersByRecent(x, y))

const labels: Record<TesterSort, readonly [vi: string, en: string]> = {
  recent: ['Hoạt động gần nhất', 'Recent activity'],
  reports: ['Nhiều báo cáo nhất', 'Most reports'],
  streak: ['Chuỗi ngày dài nhất', 'Longest streak'],
  pending: ['Còn chờ duyệt trước', 'Pending review first'],
  name: ['Tên A→Z', 'Name A→Z'],
}

export const testerSortLabel = (sort: TesterSort, t: Translate): string => t(...labels[sort])
