import type { ComponentType } from 'react'
import { readJsonInt } from '../core/json.ts'
import { missionTabs } from '../core/kinds.ts'
import { matchPath, type PathPattern } from '../core/paths.ts'
import type { Mission } from '../missions/mission.ts'
import { HomeShell } from './HomeShell.tsx'
import type { Load } from './LoadedView.tsx'
import type { Location } from './location.ts'

export interface PageInput {
  params: Record<string, string>
  query: URLSearchParams
  /** What the opener handed over beside the path. */
  extra: unknown
}

export interface Route {
  pattern: PathPattern
  load: Load
  props: (input: PageInput) => object
}

/** `read` makes the screen's properties of what the location carries. */
function route<Props extends object>(
  pattern: PathPattern, load: () => ComponentType<Props> | Promise<ComponentType<Props>>,
  ...[read]: object extends Props ? [read?: (input: PageInput) => Props] : [read: (input: PageInput) => Props]
): Route {
  return { pattern, load: load as Load, props: read ?? (() => ({})) }
}

const ofApp = ({ params }: PageInput) => ({ appId: params.id ?? '' })
const likeEarlierMission = (input: PageInput) => ({ ...ofApp(input), earlier: input.extra as Mission | undefined })

const isListOfTexts = (value: unknown): value is string[] => Array.isArray(value) && value.every((item) => typeof item === 'string')

const appFormScreen = async () => (await import('../catalogue/form/AppFormScreen.tsx')).AppFormScreen
const reportsListScreen = async () => (await import('../testing/review/ReportsListScreen.tsx')).ReportsListScreen

/** The first pattern that matches wins, so "/apps/new" stands before "/apps/:id". */
export const routes: readonly Route[] = [
  // Beneath every other page, so its code comes with the application's own.
  route('/', () => HomeShell),
  route('/login', async () => (await import('../accounts/SignInScreen.tsx')).SignInScreen),
  route('/register', async () => (await import('../accounts/SignUpScreen.tsx')).SignUpScreen),
  route('/forgot', async () => (await import('../accounts/ForgotPasswordScreen.tsx')).ForgotPasswordScreen),
  route('/reset-password', async () => (await import('../accounts/NewPasswordScreen.tsx')).NewPasswordScreen),
  route('/onboarding', async () => (await import('../accounts/onboarding/OnboardingScreen.tsx')).OnboardingScreen),
  route('/rules', async () => (await import('../accounts/RulesScreen.tsx')).RulesScreen, ({ query }) => ({
    initialTab: query.get('tab') === 'faq' ? 'faq' as const : 'rules' as const,
  })),
  route('/profile', async () => (await import('./profile/ProfileScreen.tsx')).ProfileScreen),
  route('/hub', async () => (await import('../accounts/profile/MyHubScreen.tsx')).MyHubScreen),
  route('/strike-lock', async () => (await import('../council/StrikeLockScreen.tsx')).StrikeLockScreen),
  route('/ledger', async () => (await import('../points/PointLedgerScreen.tsx')).PointLedgerScreen),
  route('/groups/custom', async () => (await import('../groups/CustomGroupListScreen.tsx')).CustomGroupListScreen),
  route('/groups/custom/new', async () => (await import('../groups/CreateCustomGroupScreen.tsx')).CreateCustomGroupScreen),
  route('/group/:id', async () => (await import('../groups/GroupDetailScreen.tsx')).GroupDetailScreen, ({ params }) => ({
    groupId: params.id ?? '',
  })),
  route('/apps/new', appFormScreen),
  route('/apps/:id/edit', appFormScreen, ofApp),
  route('/apps/:id/report', async () => (await import('../testing/send/ReportFormScreen.tsx')).ReportFormScreen, ofApp),
  route('/apps/:id/testers', async () => (await import('../catalogue/member/AppTestersScreen.tsx')).AppTestersScreen, ofApp),
  route('/apps/:id/troubleshoot', async () => (await import('../catalogue/member/TroubleshootScreen.tsx')).TroubleshootScreen, ofApp),
  route('/search', async () => (await import('../catalogue/member/SearchScreen.tsx')).SearchScreen),
  route('/reports/inbox', reportsListScreen, () => ({ mode: 'inbox' as const })),
  route('/reports/mine', reportsListScreen, () => ({ mode: 'mine' as const })),
  route('/reports/:id/add-images', async () => (await import('../testing/send/AddReportImagesScreen.tsx')).AddReportImagesScreen, ({ params, query }) => ({
    reportId: params.id ?? '', appId: query.get('app') ?? '', appName: query.get('name') ?? '', have: readJsonInt(query.get('have')),
  })),
  route('/apps/:id/reports', reportsListScreen, (input) => ({ mode: 'app' as const, ...ofApp(input) })),
  route('/apps/:id/testers/:tester', reportsListScreen, ({ params, query }) => ({
    mode: 'app' as const, appId: params.id ?? '', testerId: params.tester ?? '', testerName: query.get('name') ?? undefined,
  })),
  route('/apps/:id/missions/new', async () => (await import('./missionPages.tsx')).NewMissionPage, likeEarlierMission),
  route('/apps/:id/missions/new-vnd', async () => (await import('../payments/PaidMissionFormScreen.tsx')).PaidMissionFormScreen, likeEarlierMission),
  route('/apps/:id', async () => (await import('./AppPageScreen.tsx')).AppPageScreen, ofApp),
  route('/notifications', async () => (await import('../notifications/inbox/NotificationsScreen.tsx')).NotificationsScreen),
  route('/bug-report', async () => (await import('../notifications/feedback/BugReportComposerScreen.tsx')).BugReportComposerScreen, ({ query }) => ({
    from: query.get('from') ?? undefined, text: query.get('text') ?? undefined,
  })),
  route('/bug-reports', async () => (await import('../notifications/feedback/MyBugReportsScreen.tsx')).MyBugReportsScreen),
  route('/bug-reports/:id', async () => (await import('../notifications/feedback/BugReportThreadScreen.tsx')).BugReportThreadScreen, ({ params }) => ({
    reportId: params.id ?? '',
  })),
  route('/cleanup', async () => (await import('../catalogue/AppsToRemoveScreen.tsx')).AppsToRemoveScreen),
  route('/admin', async () => (await import('../admin/AdminDashboardScreen.tsx')).AdminDashboardScreen),
  route('/admin/users', async () => (await import('../admin/AdminUsersScreen.tsx')).AdminUsersScreen),
  route('/admin/users/:id', async () => (await import('../admin/AdminUserScreen.tsx')).AdminUserScreen, ({ params }) => ({
    userId: params.id ?? '',
  })),
  route('/admin/settings', async () => (await import('../admin/ServerSettingsScreen.tsx')).ServerSettingsScreen),
  route('/admin/audit', async () => (await import('../admin/AdminAuditLogScreen.tsx')).AdminAuditLogScreen),
  route('/admin/blocks', async () => (await import('../admin/BlockedAppsScreen.tsx')).BlockedAppsScreen),
  route('/admin/glow', async () => (await import('../admin/GlowReviewScreen.tsx')).GlowReviewScreen),
  route('/admin/app-proofs', async () => (await import('../admin/AppGroupProofsScreen.tsx')).AppGroupProofsScreen),
  route('/admin/completion-proofs', async () => (await import('../admin/CompletionProofsScreen.tsx')).CompletionProofsScreen),
  route('/admin/group-check', async () => (await import('../admin/GroupCheckScreen.tsx')).GroupCheckScreen),
  route('/admin/bug-reports', async () => (await import('../notifications/feedback/AdminBugInboxScreen.tsx')).AdminBugInboxScreen),
  route('/missions', async () => (await import('../missions/MissionsScreen.tsx')).MissionsScreen, ({ query }) => ({
    initialTab: missionTabs.find((tab) => tab === query.get('tab')),
  })),
  route('/missions/:id', async () => (await import('./missionPages.tsx')).MissionPage, ({ params }) => ({ missionId: params.id ?? '' })),
  route('/missions/:id/escrow', async () => (await import('../payments/EscrowScreen.tsx')).EscrowScreen, ({ params, query }) => ({
    missionId: params.id ?? '', justCreated: query.get('new') === '1',
  })),
  route('/vnd', async () => (await import('../payments/VndPaymentsScreen.tsx')).VndPaymentsScreen, ({ query }) => ({
    tab: query.get('tab') ?? undefined,
  })),
  route('/payout-account', async () => (await import('../payments/PayoutAccountScreen.tsx')).PayoutAccountScreen),
  route('/donate', async () => (await import('../payments/DonationScreen.tsx')).DonationScreen),
  route('/council', async () => (await import('../council/CouncilBoardScreen.tsx')).CouncilBoardScreen),
  route('/council/:id', async () => (await import('../council/CouncilCaseScreen.tsx')).CouncilCaseScreen, ({ params, extra }) => ({
    caseId: params.id ?? '', caseIds: isListOfTexts(extra) ? extra : undefined,
  })),
  route('/supreme', async () => (await import('../council/SupremeCouncilScreen.tsx')).SupremeCouncilScreen),
  route('/supreme/:id', async () => (await import('../council/SupremeCaseScreen.tsx')).SupremeCaseScreen, ({ params }) => ({
    appealId: params.id ?? '',
  })),
  route('/bail', async () => (await import('../council/VouchListScreen.tsx')).VouchListScreen),
  route('/bail/:id', async () => (await import('../council/VouchDetailScreen.tsx')).VouchDetailScreen, ({ params }) => ({
    requestId: params.id ?? '',
  })),
]

export interface MatchedRoute {
  route: Route
  props: object
}

export function matchRoute(location: Location, extra: unknown): MatchedRoute | undefined {
  for (const candidate of routes) {
    const params = matchPath(candidate.pattern, location.path)
    if (params) return { route: candidate, props: candidate.props({ params, query: location.query, extra }) }
  }
  return undefined
}
