/*
 * Draws the rows of the inbox: one tile for a member's own notification and one for a pinned
 * notice, both on the same list tile and styles. The tiles decide only what is shown; taps go back
 * to the caller through the two callbacks, so marking as read and navigation happen outside.
 */
import { clsx } from 'clsx'
import { MdChevronRight, MdPushPin } from 'react-icons/md'
import { parseFacebookLink } from '../../accounts/profile/communityPost.ts'
import chest from '../../assets/images/chest_icon.png'
import facebook from '../../assets/images/facebook_logo.svg'
import { formatDayMonthTime, formatTime, localDayKeyOf } from '../../core/formats.ts'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { ListTile } from '../../ui/controls/ListTile.tsx'
import { useAppStrings, useText } from '../../ui/strings.ts'
import { isUnread, localizedNotificationBody, localizedNotificationTitle, type NotificationItem } from '../notification.ts'
import { isNegativeNotification, NotificationIcon } from './notificationIcons.tsx'
import styles from './NotificationTiles.module.css'
import type { PinnedNotice } from './pinnedNotices.ts'

/** "07:05" for today, else "24/12 21:30". */
export const formatNotificationTime = (time: Date): string =>
  localDayKeyOf(time) === localDayKeyOf(new Date()) ? formatTime(time) : formatDayMonthTime(time)

/**
 * A tap on the row and a tap on its Facebook button are told apart, because the button leads to
 * the link and the row doesn't.
 */
interface TileActions {
  onTap: () => void
  onOpenLink: (link: string) => void
}

export function NotificationTile({ item, onTap, onOpenLink }: TileActions & { item: NotificationItem }) {
  const strings = useAppStrings()
  // `chestId`, `route` and the link are each optional and together decide what stands at the end
  // of the row.
  const { kind, chestId, route, createdAt, data } = item
  const body = localizedNotificationBody(strings, item)
  const link = parseFacebookLink(data.fb_url)
  // The end of the row has space for one thing: the chest comes before the Facebook link, and the
  // link before the arrow. A notification with both a chest and a link shows the chest only, and
  // its button does the same as a tap on the row. Without any of the three the end stays empty.
  return (
    <ListTile
      className={clsx(styles.tile, isUnread(item) && styles.unread)}
      icon={<span className={clsx(styles.badge, isNegativeNotification(kind) && styles.negative)}><NotificationIcon kind={kind} /></span>}
      title={<span className={styles.title}>{localizedNotificationTitle(strings, item)}</span>}
      subtitle={(
        <span className={styles.lines}>
          {body && <span>{body}</span>}
          <span className={styles.time}>{formatNotificationTime(createdAt)}</span>
        </span>
      )}
      trailing={chestId !== undefined ? <OpenGiftChestButton onTap={onTap} />
        : link !== undefined ? <OpenOnFacebookButton onTap={() => onOpenLink(link)} />
          : route !== undefined && <MdChevronRight />}
      onClick={onTap}
    />
  )
}

interface PinnedNoticeTileProps extends TileActions {
  notice: PinnedNotice
  /** A notification that announces it hasn't been read. */
  unread: boolean
}

/**
 * Unlike a notification, a notice has no read state of its own here, so the caller works out
 * `unread` and passes it in.
 */
export function PinnedNoticeTile({ notice, unread, onTap, onOpenLink }: PinnedNoticeTileProps) {
  const t = useText()
  // English falls back to the main text where it is undefined, each part by itself: a notice may
  // show an English title above an untranslated body.
  const { title, titleEn = title, body, bodyEn = body, createdAt, facebookLink } = notice
  // `unread || undefined` leaves the attribute out when the notice is read; a plain false would be
  // written as data-unread="false" and still match a selector for the attribute.
  return (
    <ListTile
      className={clsx(styles.tile, styles.pinned)}
      icon={<span className={styles.badge}><MdPushPin /></span>}
      title={<span className={clsx(styles.title, styles.pinnedTitle)} data-unread={unread || undefined}>{t(title, titleEn)}</span>}
      subtitle={(
        <span className={styles.lines}>
          <span>{t(body, bodyEn)}</span>
          <span className={styles.time}>{t('Đã ghim', 'Pinned')} · {formatNotificationTime(createdAt)}</span>
        </span>
      )}
      trailing={facebookLink !== undefined && <OpenOnFacebookButton onTap={() => onOpenLink(facebookLink)} />}
      onClick={onTap}
    />
  )
}

/**
 * The picture has an empty alt text because the button's label already says what it does; a screen
 * reader would otherwise have two names to read.
 */
function OpenOnFacebookButton({ onTap }: { onTap: () => void }) {
  const t = useText()
  return (
    <IconButton icon={<img src={facebook} alt="" width={28} height={28} />} label={t('Mở trên Facebook', 'Open on Facebook')} onClick={onTap} />
  )
}

function OpenGiftChestButton({ onTap }: { onTap: () => void }) {
  const t = useText()
  return <IconButton icon={<img src={chest} alt="" width={40} height={32} />} label={t('Mở rương quà', 'Open gift chest')} onClick={onTap} />
}
