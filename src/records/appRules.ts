import { pathTo } from '../core/paths.ts'
import type { AppListing } from './appListing.ts'

export const appPagePath = (id: string) => pathTo('/apps/:id', { id })
export const appEditPath = (id: string) => pathTo('/apps/:id/edit', { id })
/** The user's own reports on the app; for its owner, everybody's. */
export const appReportsPath = (id: string) => pathTo('/apps/:id/reports', { id })
export const appTestersPath = (id: string) => pathTo('/apps/:id/testers', { id })
export const appTroubleshootPath = (id: string) => pathTo('/apps/:id/troubleshoot', { id })
/** What one tester reported on the app. */
export const testerReportsPath = (id: string, tester: string, testerName: string) =>
  pathTo('/apps/:id/testers/:tester', { id, tester }, { name: testerName })
/** The form of today's report. */
export const appReportRoute = (id: string) => pathTo('/apps/:id/report', { id })

/** Tested inside a testing group instead of by everybody. */
export const isInTestingGroup = (app: Pick<AppListing, 'mode' | 'groupId'>): boolean =>
  app.mode === 'group' && app.groupId !== undefined

/** The owner sent a screenshot of the app's Google Group, and it wasn't rejected. */
export const hasGroupProof = ({ proofStatus }: Pick<AppListing, 'proofStatus'>): boolean =>
  proofStatus === 'pending' || proofStatus === 'approved'

export const isGroupProofApproved = ({ proofStatus }: Pick<AppListing, 'proofStatus'>): boolean => proofStatus === 'approved'

export type BonusFields = Pick<AppListing, 'bonusActive' | 'bonusPoints' | 'bonusMaxUsers' | 'bonusGivenToday'>

/** The owner adds points to each test. */
export const paysBonus = ({ bonusActive, bonusPoints = 0, bonusMaxUsers = 0 }: Omit<BonusFields, 'bonusGivenToday'>): boolean =>
  bonusActive && bonusPoints > 0 && bonusMaxUsers > 0
