import { phone } from '#phone'
import { followInsertedRows, sourcesAtRest } from '../../backend/insertedRows.ts'
import { refreshSections } from '../../backend/refresh.ts'
import type { Scope } from '../../backend/scope.ts'
import { signedInUser } from '../../backend/session.ts'
import { appSettingsProvider } from '../../backend/settings.ts'
import { userProfileProvider } from '../../backend/userProfile.ts'
import { logFailure } from '../../core/backendErrors.ts'
import type { JsonObject } from '../../core/json.ts'
import type { Section } from '../../core/kinds.ts'
import { type NotificationItem, notificationCategoryOf, parseNotification } from '../notification.ts'
import { playNotificationSound } from '../sound/notificationSound.ts'
import { fetchNotificationsPage, flushPendingReads, inboxPageSize, notificationsProvider } from './notifications.ts'
import { pinnedNoticesProvider } from './pinnedNotices.ts'
import { toldSections } from './toldSections.ts'

/** News of the catalogue change nothing in the member's own status. */
const kindsOfOthers = new Set<string | undefined>(['app_new', 'release_announced', 'app_reopened'])
const refreshDelay = 2_000

/**
 * Keeps the inbox current for as long as the application runs: rows as they are written, those that were missed while
 * the connection was cut or the application away, and the reads that wait. It begins after the home's first content.
 */
export function startInbox(scope: Scope): () => void {
  let isStopped = false
  let isCatchingUp = false
  /** While rows may be missing: the newest before them. Later ones that arrive don't close the gap. */
  let missedAfter: number | undefined
  let refreshTimer: ReturnType<typeof setTimeout> | undefined
  const staleSections = new Set<Section>()
  const stops: (() => void)[] = []

  /** The status holds counts that follow from what was told; a burst of rows reads it once, and what else they tell of. */
  function scheduleRefresh(items: readonly NotificationItem[]): void {
    if (items.some(({ pinId }) => pinId !== undefined)) void scope.refresh(pinnedNoticesProvider)
    if (items.every(({ kind }) => kindsOfOthers.has(kind))) return
    for (const section of toldSections(items)) staleSections.add(section)
    clearTimeout(refreshTimer)
    refreshTimer = setTimeout(() => {
      void scope.refresh(userProfileProvider)
      refreshSections(scope, [...staleSections])
      staleSections.clear()
    }, refreshDelay)
  }

  function onNotificationInserted(row: JsonObject): void {
    const item = readRow(row)
    if (!item || scope.peek(notificationsProvider)?.some(({ id }) => id === item.id)) return
    scope.update(notificationsProvider, (items) => (items?.some(({ id }) => id === item.id) ? items : items && [item, ...items]))
    scheduleRefresh([item])
    if (missedAfter !== undefined || !scope.peek(notificationsProvider)) void syncNewNotifications()
    const { notificationVolume, mutedCategories } = scope.get(appSettingsProvider)
    const category = notificationCategoryOf(item.kind)
    if (category === undefined || !mutedCategories.has(category)) void playNotificationSound(scope, notificationVolume)
  }

  /** Silent: what was missed is no news any more. */
  async function syncNewNotifications(): Promise<void> {
    if (!signedInUser.get()) return
    const shown = scope.peek(notificationsProvider)
    // The first page failed, and the connection is back: the whole list can be read.
    if (!shown) return scope.refresh(notificationsProvider)
    missedAfter = Math.min(missedAfter ?? Number.POSITIVE_INFINITY, shown[0]?.id ?? 0)
    if (isCatchingUp) return
    isCatchingUp = true
    try {
      // Whoever asks meanwhile may have missed what this answer doesn't hold yet.
      while (missedAfter !== undefined) await addMissedRows(missedAfter)
    } catch {
      // The list stays as it was; the next row, return or joining tries again.
    } finally {
      isCatchingUp = false
    }
  }

  async function addMissedRows(after: number): Promise<void> {
    const user = signedInUser.get()
    missedAfter = undefined
    const page = await fetchNotificationsPage({ after }).catch((error: unknown) => {
      missedAfter = after
      throw error
    })
    if (isStopped || signedInUser.get()?.userId !== user?.userId) return
    const known = new Set(scope.peek(notificationsProvider)?.map(({ id }) => id))
    const added = page.filter(({ id }) => !known.has(id))
    if (added.length === 0) return
    scope.update(notificationsProvider, (items) => items && withMissedRows(items, page))
    scheduleRefresh(added)
  }

  function catchUp(): void {
    void syncNewNotifications()
    if (scope.get(pinnedNoticesProvider).error !== undefined) void scope.refresh(pinnedNoticesProvider)
  }

  void sourcesAtRest(scope).then(() => {
    if (isStopped) return
    stops.push(
      // Both are there when the inbox opens, so that nothing moves in it.
      scope.store.sub(notificationsProvider, () => undefined), scope.store.sub(pinnedNoticesProvider, () => undefined),
      followInsertedRows(scope, 'notifications', { onRow: onNotificationInserted, onJoined: catchUp }),
      phone.onForegroundChange((isForeground) => void (isForeground ? catchUp() : flushPendingReads(scope))),
    )
  })
  return () => {
    isStopped = true
    clearTimeout(refreshTimer)
    stops.forEach((stop) => stop())
  }
}

/** Behind a full page more may be missing: then the list ends with it, and the rest comes back by scrolling. */
function withMissedRows(items: readonly NotificationItem[], page: readonly NotificationItem[]): NotificationItem[] {
  const known = new Set(items.map(({ id }) => id))
  const all = [...items, ...page.filter(({ id }) => !known.has(id))].sort((one, other) => other.id - one.id)
  const oldest = page.length < inboxPageSize ? undefined : page.at(-1)?.id
  return oldest === undefined ? all : all.filter(({ id }) => id >= oldest)
}

function readRow(row: JsonObject): NotificationItem | undefined {
  try {
    return parseNotification(row)
  } catch (error) {
    logFailure('notifications', error)
    return undefined
  }
}
