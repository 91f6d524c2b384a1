import { backendClient, callProcedure, request } from '../../backend/client.ts'
import { pagedSource } from '../../backend/pagedSource.ts'
import { perUserState } from '../../backend/perUserState.ts'
import type { Scope } from '../../backend/scope.ts'
import { logFailure } from '../../core/backendErrors.ts'
import { isUnread, type NotificationItem, parseNotification } from '../notification.ts'

export const inboxPageSize = 50

/** The newest first, before or after a row. The backend answers only the caller's own. */
export async function fetchNotificationsPage(range: { before?: number; after?: number } = {}): Promise<NotificationItem[]> {
  const { data } = await request(async () => {
    const query = (await backendClient()).from('notifications').select('id, kind, title, body, data, read_at, created_at')
    if (range.before !== undefined) void query.lt('id', range.before)
    if (range.after !== undefined) void query.gt('id', range.after)
    return query.order('id', { ascending: false, nullsFirst: false }).limit(inboxPageSize).throwOnError()
  })
  return data.map(parseNotification)
}

/** Shown as read, while the backend doesn't know yet. */
const pendingReadsProvider = perUserState<ReadonlySet<number>>(new Set())

const markedRead = (items: readonly NotificationItem[], isRead: (item: NotificationItem) => boolean): NotificationItem[] => {
  const readAt = new Date()
  return items.map((item) => (isUnread(item) && isRead(item) ? { ...item, readAt } : item))
}

/** The home's first content comes before the list; once somebody has asked for that, the badges follow it. */
export const isInboxLoadedProvider = perUserState(false)

export const notificationsProvider = pagedSource<NotificationItem>({
  name: 'notifications',
  pageSize: inboxPageSize,
  mayFollow: (page) => page.length > 0,
  async fetchPage({ scope, user }, after) {
    if (!user) return []
    const page = await fetchNotificationsPage({ before: after?.id })
    scope.set(isInboxLoadedProvider, true)
    const pending = scope.get(pendingReadsProvider)
    return markedRead(page, ({ id }) => pending.has(id))
  },
})

const showAsRead = (scope: Scope, isRead: (item: NotificationItem) => boolean): void =>
  scope.update(notificationsProvider, (items) => items && markedRead(items, isRead))

const postNotificationsRead = (ids: readonly number[] | null) => callProcedure('mark_notifications_read', { p_ids: ids })

const addPending = (scope: Scope, ids: readonly number[]): void =>
  scope.set(pendingReadsProvider, new Set([...scope.get(pendingReadsProvider), ...ids]))

/** Marks these, or everything, as read now; with them go the reads that wait. */
export async function markNotificationsRead(scope: Scope, ids?: readonly number[]): Promise<void> {
  showAsRead(scope, ({ id }) => ids === undefined || ids.includes(id))
  const pending = [...scope.get(pendingReadsProvider)]
  scope.set(pendingReadsProvider, new Set())
  try {
    await postNotificationsRead(ids === undefined ? null : [...new Set([...ids, ...pending])])
  } catch (error) {
    addPending(scope, pending)
    throw error
  }
}

/** Shows them as read at once; the backend hears of them together with others, later. */
export function queueNotificationsRead(scope: Scope, ids: readonly number[]): void {
  if (ids.length === 0) return
  showAsRead(scope, ({ id }) => ids.includes(id))
  addPending(scope, ids)
}

export async function flushPendingReads(scope: Scope): Promise<void> {
  const pending = [...scope.get(pendingReadsProvider)]
  if (pending.length === 0) return
  scope.set(pendingReadsProvider, new Set())
  try {
    await postNotificationsRead(pending)
  } catch (error) {
    addPending(scope, pending)
    logFailure('mark_notifications_read', error)
  }
}
