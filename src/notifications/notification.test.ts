import { expect, it } from 'vitest'
import { appStringsForLocale } from '../ui/strings.ts'
import { formatPlaybackTime } from './feedback/VoiceNotePlayer.tsx'
import {
  countUnreadBugReplies, localizedNotificationTitle, notificationCategoryOf, parseNotification, unreadBugNotificationIds,
} from './notification.ts'

const item = (id: number, kind: string, data: unknown = {}, read_at: string | null = null) => parseNotification({ id, kind, title: 'Chào', data, read_at })

it('reads what a row leads to, and nothing of another kind', () => {
  expect(parseNotification({ id: 3, data: { route: '/hub', chest_id: 4.5, pin_id: '7' }, read_at: 'soon' }))
    .toMatchObject({ id: 3, title: '', route: '/hub', chestId: 4, pinId: undefined, readAt: undefined })
  expect(parseNotification({ id: 3, data: ['/hub'] })).toMatchObject({ route: undefined })
  expect(item(3, 'broadcast', { route: '/notifications' }).route, 'where it stands already').toBeUndefined()
  expect(() => parseNotification({ id: '3' })).toThrow()
  expect([notificationCategoryOf('gift'), notificationCategoryOf('gift_chest'), notificationCategoryOf(undefined)]).toEqual(['report', undefined, undefined])
})

it('shows an English text that is there, also an empty one', () => {
  const english = item(1, 'gift', { title_en: '' })
  expect([appStringsForLocale('en'), appStringsForLocale('vi')].map((strings) => localizedNotificationTitle(strings, english))).toEqual(['', 'Chào'])
  expect(localizedNotificationTitle(appStringsForLocale('en'), item(1, 'gift'))).toBe('Chào')
})

it('counts conversations with answers to read', () => {
  const items = [
    item(5, 'bug_reply', { bug_id: 'a' }), item(4, 'bug_reward', { bug_id: 'a' }), item(3, 'bug_report_done', { bug_id: 'b' }),
    item(2, 'bug_reply_user', { bug_id: 'c' }), item(1, 'bug_reply', { bug_id: 'd' }, '2026-01-01T00:00:00Z'),
  ]
  expect(countUnreadBugReplies(items)).toBe(2)
  expect([unreadBugNotificationIds(items, 'a'), unreadBugNotificationIds(items, 'c'), unreadBugNotificationIds(undefined, 'a')]).toEqual([[5, 4], [2], []])
})

it.each([[0, '0:00'], [65, '1:05'], [3725, '62:05']])('plays %d seconds as %s', (seconds, text) => {
  expect(formatPlaybackTime(seconds)).toBe(text)
})
