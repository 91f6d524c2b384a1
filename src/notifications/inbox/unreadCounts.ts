import { atom } from 'jotai'
import { userProfileProvider } from '../../backend/userProfile.ts'
import { countUnreadBugReplies, isUnread } from '../notification.ts'
import { isInboxLoadedProvider, notificationsProvider } from './notifications.ts'

export const loadedNotificationsProvider = atom((get) => (get(isInboxLoadedProvider) ? get(notificationsProvider).data : undefined))

/** Of the rows that are loaded; before that, as the member's status tells. */
export const unreadNotificationCountProvider = atom((get): number =>
  get(loadedNotificationsProvider)?.filter(isUnread).length ?? get(userProfileProvider).data?.unreadNotifications ?? 0)

/** How many of the member's reports to the administrator have answers to read. */
export const unreadBugReplyCountProvider = atom((get): number => countUnreadBugReplies(get(loadedNotificationsProvider)))
