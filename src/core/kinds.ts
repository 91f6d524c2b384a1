/**
 * The application's closed sets of choices. A member's plain name is what the device stores; its
 * wire text is the name in snake case. The lists are in the order in which menus, tabs and pages show them.
 */
export const wireTextOf = (member: string): string => member.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)

const wireReader = <Member extends string>(members: readonly Member[], fallback: Member) => (text: unknown): Member =>
  members.find((member) => wireTextOf(member) === text) ?? fallback

// Device and shell

export const notificationKinds = {
  app: ['app_new', 'release_announced', 'app_completed', 'app_deleted', 'app_reopened', 'cleanup_digest'],
  report: ['report_rejected', 'report_reply', 'review_reply', 'gift', 'review_new'],
  council: ['council_open', 'council_result', 'bail_open', 'supreme_filed', 'supreme_open', 'supreme_result'],
  group: [
    'group_formed', 'group_active', 'group_install_penalty', 'group_completed', 'group_vote_opened',
    'group_vote_failed', 'group_dissolved',
  ],
  feedback: ['report_feedback'],
} as const
export type NotificationCategory = keyof typeof notificationKinds
export const notificationCategories = ['app', 'report', 'council', 'group', 'feedback'] as const

/** Unknown names are skipped. */
export const notificationCategoriesOf = (names: readonly unknown[]): NotificationCategory[] =>
  notificationCategories.filter((category) => names.includes(category))

export const uiToggles = [
  'testerDevice', 'cleanupButton', 'bugButton', 'dropAnimation', 'testedToday', 'staffChip', 'chipAnimation',
] as const
export type UiToggle = (typeof uiToggles)[number]

/** Every switch is on until the user turns it off, but for the tester's device. */
export const isUiToggleOn = (
  settings: { readonly uiToggles: { readonly [toggle in UiToggle]?: boolean } },
  toggle: UiToggle,
): boolean => settings.uiToggles[toggle] ?? toggle !== 'testerDevice'

/** The sections that an action refreshes. */
export const allChanged = ['today', 'profile', 'myApps', 'reports', 'group', 'council', 'device'] as const

/** Some are refreshed by notices alone: the actions there name their sources. */
export type Section = (typeof allChanged)[number] | 'cases' | 'missions' | 'openMissions' | 'payments'

// Today tab and test reports

export const todayListModes = ['normal', 'bonus', 'favorites', 'production'] as const
export type TodayListMode = (typeof todayListModes)[number]

export type FavoritesGate = 'open' | 'locked' | 'guest'

/** The actions that need the daily test quota; `wireTextOf` gives the text that travels. */
export type QuotaAction =
  | 'review' | 'reply' | 'newApp' | 'mission' | 'bonus' | 'council' | 'gift' | 'viewReports' | 'viewTesters'

/** Received reports of all my apps, reports of one app, my own reports. */
export type ReportsMode = 'inbox' | 'app' | 'mine'

export type SubmitStage = 'preparing' | 'uploading' | 'submitting'

/** Whether this device has an app's announced release. */
export type ReleaseUpdateState = 'unknown' | 'notInstalled' | 'outdated' | 'updated'

// Apps

export const testerSorts = ['recent', 'reports', 'streak', 'pending', 'name'] as const
export type TesterSort = (typeof testerSorts)[number]

export type GroupShotResult = 'ok' | 'missing' | 'unavailable'

export type AppFormLookupState =
  | 'idle' | 'loading' | 'found' | 'foundLocal' | 'foundLocalNoIcon' | 'notPublic' | 'error'

/** What a perk slot is wanted for. */
export type PerkUse = 'app' | 'mission' | 'bonus'

// Points and missions

export const giftChestStatusOf = wireReader(['ok', 'opened', 'locked'], 'locked')
export type GiftChestStatus = ReturnType<typeof giftChestStatusOf>

export const missionKinds = ['daily', 'rating', 'streak', 'ab'] as const
export type MissionKind = (typeof missionKinds)[number]
export const missionKindOf = wireReader(missionKinds, 'daily')

export const missionOpenFilters = ['all', 'unjoined', 'none'] as const
export type MissionOpenFilter = (typeof missionOpenFilters)[number]
export const missionOpenFilterOf = wireReader(missionOpenFilters, 'all')

export const missionTabs = ['created', 'doing', 'open', 'done', 'admin'] as const
export type MissionTab = (typeof missionTabs)[number]

// Payments

/** How a donor's chips show beside the name. */
export const donateShowOf = wireReader(['off', 'count', 'badge'], 'badge')
export type DonateShow = ReturnType<typeof donateShowOf>

export const vndPayoutStatuses = [
  'waitingAccount', 'due', 'overdue', 'ownerPaid', 'disputed', 'confirmed', 'adminPaid', 'failed', 'cancelled',
] as const
export type VndPayoutStatus = (typeof vndPayoutStatuses)[number]
export const vndPayoutStatusOf = wireReader(vndPayoutStatuses, 'waitingAccount')

/** What a transfer's screenshot proves. */
export type VndProofKind = 'escrow' | 'ownerPay' | 'donate'
