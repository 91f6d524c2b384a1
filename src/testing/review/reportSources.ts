import { atom, useAtomValue } from 'jotai'
import { callProcedure } from '../../backend/client.ts'
import { callTwiceAtMost } from '../../backend/lostAnswer.ts'
import { pagedSourceFamily } from '../../backend/pagedSource.ts'
import { type AsyncValue, mapAsync, source } from '../../backend/source.ts'
import { trimToNull } from '../../core/formats.ts'
import { asObject, intOf, type JsonObject, optionalText } from '../../core/json.ts'
import { parseTestReportList, type TestReport } from '../../records/report.ts'

export const reportsPageSize = 50

interface ReportsPage {
  /** One tester's reports instead of everybody's. */
  testerId?: string
  /** Reports sent before this one, for the next page. */
  before?: TestReport
  limit?: number
}

/** The newest first. The server decides whose reports the user may read. */
export async function fetchAppReports(
  appId: string, { testerId, before, limit = reportsPageSize }: ReportsPage = {},
): Promise<readonly TestReport[]> {
  if (before && before.createdAtText === undefined) return []
  return parseTestReportList(await callProcedure('app_reports', {
    p_app: appId,
    p_limit: limit,
    ...(before && { p_before: before.createdAtText }),
    ...(testerId !== undefined && { p_tester: testerId }),
  }))
}

export const appReportsProvider = pagedSourceFamily((appId: string) => ({
  name: 'app_reports',
  appId,
  pageSize: reportsPageSize,
  fetchPage: (_context, before?: TestReport) => fetchAppReports(appId, { before }),
}))

const testerReportsName = 'tester_reports'

/** One tester's reports on one app. */
export const testerReportsProvider = pagedSourceFamily((appId: string, testerId: string) => ({
  name: testerReportsName,
  lifetime: '5min',
  pageSize: reportsPageSize,
  fetchPage: (_context, before?: TestReport) => fetchAppReports(appId, { testerId, before }),
}))

/** For a refresh of every tester's reports. */
export const testerReportsKey = [testerReportsName]

/** What waits for the user's review, over all their apps. */
export const ownerPendingReportsProvider = source<readonly TestReport[]>({
  name: 'owner_pending_reports',
  sections: ['reports'],
  fetch: async ({ user }) => (user ? parseTestReportList(await callProcedure('owner_pending_reports')) : []),
})

export const myReportsProvider = source<readonly TestReport[]>({
  name: 'my_reports',
  sections: ['reports'],
  fetch: async ({ user }) => (user ? parseTestReportList(await callProcedure('my_reports')) : []),
})

const nothing = atom<AsyncValue<readonly TestReport[]>>({
  data: [], error: undefined, isLoading: false, isFetching: false, retry: () => undefined,
})

/** The report and its tester's other days on the same app, where the answer brought them, else read from the server. */
export function useReportDays(report: TestReport, isEnabled: boolean): AsyncValue<readonly TestReport[]> {
  const { appId, testerId, prevDays } = report
  const days = useAtomValue<AsyncValue<readonly TestReport[]>>(
    isEnabled && !prevDays ? testerReportsProvider(appId, testerId) : nothing,
  )
  return isEnabled && prevDays ? mapAsync(days, () => [report, ...prevDays]) : days
}

export type ReportReviewResult = ReturnType<typeof parseReportReviewResult>

function parseReportReviewResult(json: JsonObject, accept: boolean) {
  const status = optionalText(json, 'status')
  return {
    /** The other answer when somebody, or the end of the review time, was faster. */
    isAccepted: status === undefined ? accept : status === 'accepted',
    /** "awarded": the tester completed an onboarding step with this report. */
    testerAward: optionalText(json, 'tester_award'),
    /** Points for the owner, who reviewed on the report's own day. */
    ownerBonus: intOf(json, 'owner_bonus'),
  }
}

export const reviewReport = async (reportId: string, accept: boolean, reason?: string): Promise<ReportReviewResult> =>
  parseReportReviewResult(asObject(await callTwiceAtMost('review_report', {
    p_report: reportId, p_accept: accept, p_reason: trimToNull(reason),
  }), 'review_report'), accept)

export const replyReport = (reportId: string, message: string): Promise<unknown> =>
  callTwiceAtMost('reply_report', { p_report: reportId, p_message: message })

/** Gives what the giver has left. */
export const giftReportPoints = async (reportId: string, amount: number, note?: string): Promise<number> =>
  intOf(asObject(await callTwiceAtMost('gift_points', {
    p_report: reportId, p_amount: amount, p_note: trimToNull(note),
  }), 'gift_points'), 'my_points')
