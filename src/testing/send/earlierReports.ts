import { sourceFamily } from '../../backend/source.ts'
import { todayQuotaDayKey } from '../../core/formats.ts'
import type { TestReport } from '../../records/report.ts'
import { fetchAppReports } from '../review/reportSources.ts'

/** The user's last reports on an app before today, with the screenshots that today's must not repeat. */
export const myEarlierReportsProvider = sourceFamily((appId: string) => ({
  name: 'my_earlier_reports',
  appId,
  async fetch({ user }): Promise<readonly TestReport[]> {
    if (!user || user.isAnonymous) return []
    const reports = await fetchAppReports(appId, { testerId: user.userId, limit: 4 })
    return reports.filter(({ day, images }) => day < todayQuotaDayKey() && images.length > 0)
  },
}))
