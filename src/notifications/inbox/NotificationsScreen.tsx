/*
 * Shows the inbox page: pinned notices on top, then the member's notifications in blocks with
 * further pages below, and actions for reading all and for the volume. Lists, settings and the
 * unread count come from providers in the shared scope. Taps queue reads there before they
 * navigate, and the queue is sent when the page is left or refreshed. Rows are memoized and get
 * their actions from a hook of their own, so a change of the list needn't draw each of them again.
 */
import { useAtomValue } from 'jotai'
import { memo, useDeferredValue, useEffect } from 'react'
import { MdOutlineNotifications } from 'react-icons/md'
import { type Scope, useScope } from '../../backend/scope.ts'
import { appSettingsProvider } from '../../backend/settings.ts'
import { useSource } from '../../backend/source.ts'
import { pendingGiftChestProvider } from '../../points/pendingGiftChest.ts'
import { AsyncView } from '../../ui/controls/AsyncView.tsx'
import { Button } from '../../ui/controls/Button.tsx'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { EmptyStateView } from '../../ui/controls/EmptyStateView.tsx'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { NextPage } from '../../ui/controls/NextPage.tsx'
import { Page } from '../../ui/controls/Page.tsx'
import { endsBlockById, RowBlocks } from '../../ui/controls/RowBlocks.tsx'
import { SkeletonList } from '../../ui/controls/Skeleton.tsx'
import { useOpenExternalLink } from '../../ui/externalLink.ts'
import { openRoute, useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { useOpenHomeTab } from '../../ui/useOpenHomeTab.ts'
import { isUnread, type NotificationItem } from '../notification.ts'
import { NotificationVolumeIcon, showNotificationVolumeSheet } from '../sound/VolumeSheet.tsx'
import { flushPendingReads, markNotificationsRead, notificationsProvider, queueNotificationsRead } from './notifications.ts'
import styles from './NotificationTiles.module.css'
import { NotificationTile, PinnedNoticeTile } from './NotificationTiles.tsx'
import { isPinned, pinnedNoticesProvider } from './pinnedNotices.ts'
import { unreadNotificationCountProvider } from './unreadCounts.ts'

/** What concerns the member, the newest first. A tap leads to the page that it is about. */
export function NotificationsScreen() {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const latest = useSource(notificationsProvider)
  // Many rows may arrive at once: they are drawn together, and scrolling doesn't wait for them. The first ones aren't kept back.
  const drawn = useDeferredValue(latest)
  const notifications = drawn.isLoading ? latest : drawn
  // Asked for along with the list, so that it doesn't move down soon after.
  useSource(pinnedNoticesProvider)
  const { notificationVolume } = useAtomValue(appSettingsProvider)
  const unread = useAtomValue(unreadNotificationCountProvider)
  // Reads queued by taps are sent at the latest when the page goes away. A cleanup can't wait for
  // the answer, hence the void.
  useEffect(() => () => void flushPendingReads(scope), [scope])
  // Without ids, markNotificationsRead covers the whole inbox, not just the rows loaded so far. A
  // failure of it is not reported on this page.
  return (
    <Page
      title={t('Thông báo', 'Notifications')}
      actions={(
        <>
          {unread > 0 && (
            <Button kind="text" onClick={() => void markNotificationsRead(scope).catch(() => undefined)}>
              {t('Đọc tất cả', 'Mark all read')}
            </Button>
          )}
          <IconButton
            icon={<NotificationVolumeIcon volume={notificationVolume} />} label={t('Âm lượng thông báo', 'Notification volume')}
            onClick={() => showNotificationVolumeSheet(dialogs)}
          />
        </>
      )}
      onRefresh={() => refreshNotifications(scope)}
    >
      <AsyncView value={notifications} loading={<SkeletonList count={8} leadingSize={36} />}>
        {(items) => <Entries items={items} />}
      </AsyncView>
    </Page>
  )
}

/**
 * The pinned notices are refreshed alongside and not awaited, so a slow answer for them doesn't
 * hold up the refresh of the list.
 */
async function refreshNotifications(scope: Scope): Promise<void> {
  void scope.refresh(pinnedNoticesProvider)
  // Sent before the list is read, so that the backend's answer can already include these reads. A
  // failed send doesn't reject, and the refresh goes on.
  await flushPendingReads(scope)
  notificationsProvider.beginAnew(scope)
  await scope.refresh(notificationsProvider)
}

/** Pinned notices stand above the rest and for the notifications that announce them. */
const Entries = memo(function Entries({ items }: { items: readonly NotificationItem[] }) {
  const t = useText()
  // Until the notices have loaded, or if they fail, this is empty and their announcements stand in
  // the list as ordinary rows.
  const notices = (useSource(pinnedNoticesProvider).data ?? []).filter(isPinned)
  const { openNotificationLink, queueUnreadOf } = useNotificationActions()
  const announced = (id: number) => items.filter(({ pinId }) => pinId === id)
  // A notification with pinId 7 is left out while notice 7 is pinned, as the notice stands for it.
  // Once that notice is gone the notification appears among the rows again.
  const shown = items.filter(({ pinId }) => !notices.some(({ id }) => id === pinId))
  if (notices.length === 0 && shown.length === 0) {
    return (
      <EmptyStateView
        scrollable icon={<MdOutlineNotifications />} title={t('Chưa có thông báo nào', 'No notifications yet')}
        subtitle={t(
          'Kết quả duyệt báo cáo, nhắc quota, nhóm và hội đồng sẽ hiện ở đây.',
          'Report review results, quota reminders, group and council updates will appear here.',
        )}
      />
    )
  }
  return (
    <div className={styles.list}>
      {notices.map((notice) => {
        // Several notifications may announce one notice. A single unread one marks the tile as
        // unread, and a tap queues all the unread ones; otherwise they would go on counting with
        // no row to tap. The tap itself leads nowhere, only the link does.
        const about = announced(notice.id)
        return (
          <PinnedNoticeTile
            key={`pinned ${notice.id}`} notice={notice} unread={about.some(isUnread)} onTap={() => queueUnreadOf(about)}
            onOpenLink={(link) => openNotificationLink(link, about)}
          />
        )
      })}
      <RowBlocks rows={shown} rowHeight={88} endsBlock={endsBlockById}>
        {(item) => <NotificationRow key={item.id} item={item} />}
      </RowBlocks>
      <NextPage of={notificationsProvider} />
    </div>
  )
})

/** Drawn again only when it changes itself: new rows arrive in lists of hundreds. */
const NotificationRow = memo(function NotificationRow({ item }: { item: NotificationItem }) {
  // The actions are made inside the row and not passed in: functions created by the list would be
  // new at each drawing and defeat the memo.
  const { openNotification, openNotificationLink } = useNotificationActions()
  return <NotificationTile item={item} onTap={() => openNotification(item)} onOpenLink={(link) => openNotificationLink(link, [item])} />
})

function useNotificationActions() {
  const scope = useScope()
  const navigation = useNavigation()
  const openHomeTab = useOpenHomeTab()
  const openLink = useOpenExternalLink()
  // Those already read are filtered out, so tapping an old row again queues no ids.
  const queueUnreadOf = (items: readonly NotificationItem[]) =>
    queueNotificationsRead(scope, items.filter(isUnread).map(({ id }) => id))

  // The chest is put into the scope before the tab opens, so the tab can find it there from its
  // first drawing.
  function openGiftChestFromNotification(chestId: number): void {
    scope.set(pendingGiftChestProvider, { chestId })
    openHomeTab('today')
  }
  return {
    queueUnreadOf,
    // Reading is queued first and doesn't depend on where the tap leads. A chest goes before a
    // route, in the same order as the tile's icons; with neither, the tap only marks the row as
    // read.
    openNotification(item: NotificationItem): void {
      queueUnreadOf([item])
      if (item.chestId !== undefined) openGiftChestFromNotification(item.chestId)
      else if (item.route !== undefined) openRoute(navigation, item.route)
    },
    // Takes a list because a pinned notice passes all its announcements, while a row passes just
    // itself.
    openNotificationLink(link: string, items: readonly NotificationItem[]): void {
      queueUnreadOf(items)
      void openLink(link)
    },
  }
}
