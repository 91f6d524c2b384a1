/*
 * Turns a flat list of reports into the rows of a lazy list: the reports themselves, with day
 * headings, tester headings or none between them. The server's order is kept throughout, except
 * that reports awaiting review can be moved to the front. Day headings are found by comparing
 * neighbours, so reports of one day must arrive next to each other, or a heading and its key would
 * repeat.
 */
import { isAwaitingReview, type TestReport } from '../../records/report.ts'

/** One row of a list of reports. */
export type ReportRow =
  | { kind: 'report'; key: string; report: TestReport }
  | { kind: 'day'; key: string; day: string; testers: number; streakDay: number }
  | { kind: 'tester'; key: string; reports: readonly TestReport[] }
  | { kind: 'handled'; key: string; count: number }

interface RowOptions {
  headers: 'none' | 'day' | 'tester'
  /** What awaits review comes first; the rest keeps the server's order. */
  awaitingFirst?: boolean
}

export function buildReportRows(reports: readonly TestReport[], { headers, awaitingFirst = false }: RowOptions): ReportRow[] {
  // Reorders the whole list for 'none' and 'day', but only within each group for 'tester'.
  const inOrder = (list: readonly TestReport[]) => (awaitingFirst ? putFirst(list, isAwaitingReview) : list)
  switch (headers) {
    case 'none': return inOrder(reports).map((report) => reportRow(report, awaitingFirst))
    case 'day': return dayRows(inOrder(reports), awaitingFirst)
    case 'tester': {
      // A Map keeps insertion order, so testers appear in the order of their first report.
      const groups = [...groupBy(reports, ({ testerId }) => testerId).values()]
      return (awaitingFirst ? putFirst(groups, (group) => group.some(isAwaitingReview)) : groups).flatMap((group) => [
        { kind: 'tester', key: `tester ${group[0]?.testerId}`, reports: group },
        ...inOrder(group).map((report) => reportRow(report, awaitingFirst)),
      ])
    }
  }
}

/** A report that moves when it is answered leaves one place and comes to another. */
const reportRow = (report: TestReport, awaitingFirst: boolean): ReportRow => ({
  kind: 'report', key: awaitingFirst && isAwaitingReview(report) ? `awaiting ${report.id}` : report.id, report,
})

/**
 * Two filter passes keep the relative order in both halves: a, B, c, D with B and D matching
 * becomes B, D, a, c.
 */
const putFirst = <Item>(items: readonly Item[], isFirst: (item: Item) => boolean): Item[] =>
  [...items.filter(isFirst), ...items.filter((item) => !isFirst(item))]

/** A day that has both kinds stands among those that await review and again among the handled ones. */
function dayRows(reports: readonly TestReport[], awaitingFirst: boolean): ReportRow[] {
  // With awaitingFirst off this is false for each report, so days are not split and no divider
  // appears.
  const isAwaiting = (report: TestReport) => awaitingFirst && isAwaitingReview(report)
  const keyOf = (report: TestReport) => `${report.day}|${isAwaiting(report)}`
  const groups = groupBy(reports, keyOf)
  return reports.flatMap((report, index) => {
    const previous = reports[index - 1]
    const { day, streakDay } = report
    const rows: ReportRow[] = []
    // True at most once, as awaiting reports all lead. With 2 awaiting out of 5, it happens at
    // index 2 and counts 3 handled.
    if (previous && isAwaiting(previous) && !isAwaiting(report)) {
      rows.push({ kind: 'handled', key: 'handled', count: reports.length - index })
    }
    if (!previous || keyOf(previous) !== keyOf(report)) {
      // Counts the testers of this part of the day only; the streak is that of its first report.
      rows.push({ kind: 'day', key: `day ${keyOf(report)}`, day, testers: countTesters(groups.get(keyOf(report)) ?? []), streakDay })
    }
    return [...rows, reportRow(report, awaitingFirst)]
  })
}

function groupBy(reports: readonly TestReport[], keyOf: (report: TestReport) => string): Map<string, TestReport[]> {
  const groups = new Map<string, TestReport[]>()
  for (const report of reports) {
    const group = groups.get(keyOf(report))
    if (group) group.push(report)
    else groups.set(keyOf(report), [report])
  }
  return groups
}

/**
 * Distinct testers, so 3 reports from 2 people give 2.
 */
export const countTesters = (reports: readonly TestReport[]): number => new Set(reports.map(({ testerId }) => testerId)).size
export const countDays = (reports: readonly TestReport[]): number => new Set(reports.map(({ day }) => day)).size
