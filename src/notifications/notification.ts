import { FormatError } from '../core/backendErrors.ts'
import { asObject, isObject, type JsonObject, optionalInt, optionalText, optionalTime, textOf } from '../core/json.ts'
import { type NotificationCategory, notificationCategories, notificationKinds } from '../core/kinds.ts'
import type { PagePath } from '../core/paths.ts'
import type { AppStrings } from '../ui/strings.ts'

const inboxPath: PagePath = '/notifications'

/** One row of the inbox. */
export type NotificationItem = ReturnType<typeof parseNotification>

export function parseNotification(row: unknown) {
  const json = asObject(row, 'notifications')
  const id = optionalInt(json, 'id')
  if (id === undefined) throw new FormatError('notifications: id missing')
  const data: JsonObject = isObject(json.data) ? json.data : {}
  return {
    id,
    kind: optionalText(json, 'kind'),
    title: textOf(json, 'title'),
    body: optionalText(json, 'body'),
    readAt: optionalTime(json, 'read_at'),
    createdAt: optionalTime(json, 'created_at') ?? new Date(),
    data,
    /** What a tap opens. What leads to the inbox is read there and opens nothing more. */
    route: typeof data.route === 'string' && data.route !== inboxPath ? data.route : undefined,
    chestId: numberAmong(data, 'chest_id'),
    /** The pinned notice that it announces. */
    pinId: numberAmong(data, 'pin_id'),
  }
}

const numberAmong = (data: JsonObject, key: string): number | undefined =>
  typeof data[key] === 'number' ? Math.trunc(data[key]) : undefined

export const isUnread = ({ readAt }: Pick<NotificationItem, 'readAt'>): boolean => readAt === undefined

/** None for what can't be switched off. */
export const notificationCategoryOf = (kind: string | undefined): NotificationCategory | undefined =>
  notificationCategories.find((category) => (notificationKinds[category] as readonly (string | undefined)[]).includes(kind))

/** An English text counts when it is there, also when it is empty. */
const textInLanguage = (strings: AppStrings, english: unknown, text: string | undefined): string | undefined =>
  strings.localeName !== 'vi' && typeof english === 'string' ? english : text

export const localizedNotificationTitle = (strings: AppStrings, { data, title }: NotificationItem): string =>
  textInLanguage(strings, data.title_en, title) ?? ''
export const localizedNotificationBody = (strings: AppStrings, { data, body }: NotificationItem): string | undefined =>
  textInLanguage(strings, data.body_en, body)

const answerKinds = new Set<string | undefined>(['bug_reply', 'bug_report_done', 'bug_reward'])
const conversationKinds = new Set<string | undefined>([...answerKinds, 'bug_reply_user'])

/** What was written in one conversation with the administrator and not read yet. */
export const unreadBugNotificationIds = (items: readonly NotificationItem[] | undefined, reportId: string): number[] =>
  (items ?? []).filter((item) => isUnread(item) && conversationKinds.has(item.kind) && item.data.bug_id === reportId).map(({ id }) => id)

/** The reports with answers that their reporter hasn't read. */
export const countUnreadBugReplies = (items: readonly NotificationItem[] | undefined): number =>
  new Set((items ?? []).filter((item) => isUnread(item) && answerKinds.has(item.kind)).map(({ data }) => data.bug_id)).size
