import type { AppListing } from '../../records/appListing.ts'
import { type BonusFields, isInTestingGroup, paysBonus } from '../../records/appRules.ts'

/** Nothing is left to do today for an app of somebody else. */
export const isDoneToday = ({ isOwner, testedToday, blockedByMe }: Pick<AppListing, 'isOwner' | 'testedToday' | 'blockedByMe'>): boolean =>
  !isOwner && (testedToday || blockedByMe)

/** A report that is queued here counts until the server has one of today that wasn't rejected. */
export const awaitsReport = ({ testedToday, myReport }: Pick<AppListing, 'testedToday' | 'myReport'>): boolean =>
  !testedToday || myReport?.status === 'rejected'

/** How many more testers the owner pays extra today. */
export function bonusSlotsLeftToday(app: BonusFields): number {
  if (!paysBonus(app)) return 0
  const most = app.bonusMaxUsers ?? 0
  return Math.min(most, Math.max(0, most - app.bonusGivenToday))
}

export interface AppSection {
  /** Before the apps already tested are hidden: an empty one has nothing to hide. */
  all: readonly AppListing[]
  shown: readonly AppListing[]
}

export interface TodaySections {
  group: AppSection
  normal: AppSection
  bonus: AppSection
  production: AppSection
  own: readonly AppListing[]
}

/** `unsent`: apps whose report couldn't be sent. They are never hidden. */
export function buildTodaySections(
  today: readonly AppListing[], production: readonly AppListing[], showTested: boolean, unsent: readonly string[] = [],
): TodaySections {
  const isHidden = (app: AppListing) => isDoneToday(app) && !(awaitsReport(app) && unsent.includes(app.id))
  const section = (all: readonly AppListing[]): AppSection => ({ all, shown: showTested ? all : all.filter((app) => !isHidden(app)) })
  const open = today.filter((app) => !isInTestingGroup(app))
  return {
    group: section(today.filter((app) => !app.isOwner && isInTestingGroup(app))),
    normal: section(open),
    bonus: section(orderBonusApps(open.filter((app) => paysBonus(app) && (bonusSlotsLeftToday(app) > 0 || isDoneToday(app))))),
    production: section(production),
    own: today.filter((app) => app.isOwner),
  }
}

/** Among apps that pay the same, each owner's first app comes before anybody's second; what is done comes last. */
function orderBonusApps(apps: readonly AppListing[]): AppListing[] {
  const ownerOrder = new Map<string | undefined, number>()
  const groups = new Map<string, { app: AppListing; position: number }[]>()
  for (const [position, app] of apps.entries()) {
    if (!ownerOrder.has(app.ownerId)) ownerOrder.set(app.ownerId, position)
    const key = `${isDoneToday(app)} ${app.bonusPoints} ${app.ownerId}`
    groups.set(key, [...(groups.get(key) ?? []), { app, position }])
  }
  const ranks = new Map<AppListing, number>()
  for (const group of groups.values()) {
    group.sort((a, b) => ageDifference(a.app, b.app) || a.position - b.position)
    for (const [rank, { app }] of group.entries()) ranks.set(app, rank)
  }
  const rankOf = (app: AppListing) => ranks.get(app) ?? 0
  return [...apps].sort((a, b) =>
    Number(isDoneToday(a)) - Number(isDoneToday(b))
    || (b.bonusPoints ?? 0) - (a.bonusPoints ?? 0)
    || rankOf(a) - rankOf(b)
    || b.ownerPoints - a.ownerPoints
    || (ownerOrder.get(a.ownerId) ?? 0) - (ownerOrder.get(b.ownerId) ?? 0))
}

/** Unknown dates say nothing about the order. */
const ageDifference = (a: AppListing, b: AppListing): number =>
  a.createdAt && b.createdAt ? a.createdAt.getTime() - b.createdAt.getTime() : 0

export type AppRowStatus =
  | 'closed' | 'sending' | 'notSent' | 'missing' | 'tried' | 'selfTested' | 'ownInstalled' | 'own' | 'tested' | 'blocked'
  | 'full' | 'installed' | 'notInstalled' | 'streak'

interface RowCircumstances {
  isGuest: boolean
  /** A report that is on its way in the background, or couldn't be sent. */
  queued?: 'sending' | 'failed'
  isMissing: boolean
}

/** The one thing that a row says about its app; the first that applies. */
export function appRowStatus(app: AppListing, { isGuest, queued, isMissing }: RowCircumstances): AppRowStatus {
  if (app.status !== 'active') return 'closed'
  if (queued && awaitsReport(app)) return queued === 'sending' ? 'sending' : 'notSent'
  if (app.testedToday) return isGuest ? 'tried' : app.isOwner ? 'selfTested' : 'tested'
  if (isMissing) return 'missing'
  if (app.isOwner) return app.installedByMe ? 'ownInstalled' : 'own'
  if (app.blockedByMe) return 'blocked'
  if (app.fullToday) return 'full'
  if (app.myStreak > 0) return 'streak'
  return app.installedByMe ? 'installed' : 'notInstalled'
}

/** The app has all its testers of the day, and the user isn't among them. */
export const hasEnoughTesters = (app: AppListing): boolean =>
  app.fullToday && !app.isOwner && !app.testedToday && !app.blockedByMe

/** Without a report tonight the user's days in a row on this app are lost. */
export const isStreakEnding = (app: AppListing): boolean =>
  app.status === 'active' && !app.isOwner && !app.blockedByMe && awaitsReport(app) && app.myStreak > 0

/** Said to be installed, yet not on this phone; `installed` is the phone's answer, none while it doesn't know. */
export const isMissingOnThisDevice = (
  app: Pick<AppListing, 'id' | 'installedByMe'>, installed: boolean | undefined, installedElsewhere: ReadonlySet<string>,
): boolean => app.installedByMe && installed === false && !installedElsewhere.has(app.id)

/** Whether "test the next app" may lead to it. */
export function isNextTestableApp(app: AppListing, currentAppId: string, skip: ReadonlySet<string>): boolean {
  if (app.id === currentAppId || skip.has(app.id)) return false
  if (app.isOwner || app.status !== 'active' || app.sameDeviceAsOwner || app.blockedByMe) return false
  if (app.testedToday) return app.myReport?.status === 'rejected'
  return !app.fullToday || app.myStreak >= 1
}
