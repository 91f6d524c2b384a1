import type { Section } from '../../core/kinds.ts'
import type { NotificationItem } from '../notification.ts'

/**
 * What others or time have changed when such a notice comes; every row that fits counts. News for many ("…_open") move no
 * list that somebody is reading: the notice itself leads there.
 */
const changedBy: readonly (readonly [kinds: RegExp, sections: readonly Section[]])[] = [
  [/^group_/, ['group']],
  [/^group_(formed|completed|dissolved|kicked)$/, ['today', 'myApps']],
  [/^(council|supreme|bail)_(?!open$)/, ['cases']],
  [/^mission_(?!open$)/, ['missions']],
  [/^mission_(accepted|rejected|failed|end)$/, ['openMissions']],
  [/^vnd_/, ['payments']],
  [/^vnd_(received|approved|rejected|settled|refunded)$/, ['missions']],
]

export const toldSections = (items: readonly NotificationItem[]): Section[] =>
  changedBy.flatMap(([kinds, sections]) => (items.some(({ kind = '' }) => kinds.test(kind)) ? sections : []))
