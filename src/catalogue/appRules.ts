import type { AppListing } from './appListing.ts'

const pagePath = (suffix = '') => (appId: string) => `/apps/${encodeURIComponent(appId)}${suffix}`

export const appPagePath = pagePath()
export const appEditPath = pagePath('/edit')
/** The user's own reports on the app; for its owner, everybody's. */
export const appReportsPath = pagePath('/reports')
export const appTestersPath = pagePath('/testers')
export const appTroubleshootPath = pagePath('/troubleshoot')
/** What one tester reported on the app. */
export const testerReportsPath = (appId: string, testerId: string, testerName: string): string =>
  `/apps/${encodeURIComponent(appId)}/testers/${encodeURIComponent(testerId)}?${new URLSearchParams({ name: testerName })}`
/** The form of today's report. */
export const appReportRoute = pagePath('/report')

/** Tested inside a testing group instead of by everybody. */
export const isInTestingGroup = (app: Pick<AppListing, 'mode' | 'groupId'>): boolean =>
  app.mode === 'group' && app.groupId !== undefined

/** The owner sent a screenshot of the app's Google Group, and it wasn't rejected. */
export const hasGroupProof = ({ proofStatus }: Pick<AppListing, 'proofStatus'>): boolean =>
  proofStatus === 'pending' || proofStatus === 'approved'

export const isGroupProofApproved = ({ proofStatus }: Pick<AppListing, 'proofStatus'>): boolean => proofStatus === 'approved'
