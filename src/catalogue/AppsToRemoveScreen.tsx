/*
 * Lists the paused apps and starts what can be done about them. The list comes from a shared
 * source, passes through AsyncView, and is split by isOwner into the user's own apps and those of
 * others. One removal object, made at the top, is handed down to both parts, and the cards'
 * buttons call its methods. Reloading goes through one function, whether it is started by a pull,
 * the button or a retry.
 */
import { useEffect, useState } from 'react'
import { MdCleaningServices, MdDeleteSweep, MdLogin } from 'react-icons/md'
import { phone } from '#phone'
import { refreshSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { type CleanupAppList, countDeletableCleanupApps } from '../records/cleanup.ts'
import { cleanupListProvider, todayBundleProvider } from '../records/todayBundle.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { EmptyStateView } from '../ui/controls/EmptyStateView.tsx'
import { FoldingRows } from '../ui/controls/FoldingRows.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { RefreshButton } from '../ui/controls/RefreshButton.tsx'
import { SegmentedButtons } from '../ui/controls/SegmentedButtons.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { WarningCard } from '../ui/controls/WarningCard.tsx'
import { useText } from '../ui/strings.ts'
import styles from './AppsToRemoveScreen.module.css'
import { CleanupAppCard } from './CleanupAppCard.tsx'
import { InactivePauseNotice } from './InactivePauseNotice.tsx'
import { type AppRemoval, useAppRemoval } from './useAppRemoval.tsx'

/** Apps whose owners stay away: testers uninstall them, owners open them again, administrators delete them. */
export function AppsToRemoveScreen() {
  const t = useText()
  const scope = useScope()
  // This may load and still hold no list; the view below takes that to mean that nobody is signed
  // in.
  const list = useSource(cleanupListProvider)
  // Created once here and not in each card, so that isBusy covers the whole screen: while one
  // removal runs, the refresh button, the purge card and the cards' removal buttons are held back
  // together.
  const removal = useAppRemoval()
  // Whoever comes back may have uninstalled something in the system's own screen.
  useEffect(() => phone.onForegroundChange((isForeground) => { if (isForeground) refreshSections(scope, ['device']) }), [scope])
  // Covers both halves of what a card shows: what is on the phone, and the list from the server.
  // The promise ends with the bundle's refresh, so whoever awaits it waits for the new list.
  const reloadAppsToRemove = async () => {
    refreshSections(scope, ['device'])
    await scope.refresh(todayBundleProvider)
  }
  // The source's own retry is replaced, so that trying again after an error also refreshes the
  // device section, like the other ways to reload.
  return (
    <Page
      title={t('App cần xóa', 'Apps to remove')} onRefresh={reloadAppsToRemove}
      actions={(
        <RefreshButton disabled={removal.isBusy} onRefresh={reloadAppsToRemove} />
      )}
    >
      <AsyncView value={{ ...list, retry: () => void reloadAppsToRemove() }} loading={<SkeletonList count={5} leadingSize={48} />}>
        {(shown) => (shown
          ? <AppsToRemove list={shown} removal={removal} />
          : <EmptyStateView icon={<MdLogin />} title={t('Chưa đăng nhập', 'Not signed in')} />)}
      </AsyncView>
    </Page>
  )
}

/**
 * Shared by the list and its two parts; all three get the same list and pick their own rows from
 * it.
 */
interface AppsToRemoveProps {
  list: CleanupAppList
  removal: AppRemoval
}

function AppsToRemove({ list, removal }: AppsToRemoveProps) {
  const t = useText()
  // Counted from the same list that is handed to the purge, and shown on the card before anything
  // is deleted.
  const deletable = countDeletableCleanupApps(list)
  // The purge card needs both an administrator and at least one deletable app, so it never offers
  // to delete 0 apps. While a removal runs it stays visible but loses its click handler, which
  // prevents a second purge from being started.
  return (
    <Content>
      <p>
        {t(
          'App không có chủ hoạt động / App có chủ ít hoạt động: tự động dừng test, ẩn đi và nằm ở đây. Gỡ các app này ra khỏi máy cho gọn.',
          'Apps with no active owner / apps whose owners are rarely active: testing stops automatically, they are hidden and listed here. Uninstall them to keep your phone tidy.',
        )}
      </p>
      {list.isAdmin && deletable > 0 && (
        <WarningCard icon={<MdDeleteSweep />} onClick={removal.isBusy ? undefined : () => void removal.purgeInactiveApps(list)}>
          <b>Xóa tất cả app dừng ≥ {list.deleteDays} ngày</b><br />{deletable} app · chỉ admin bấm, không có cron tự xóa
        </WarningCard>
      )}
      <OwnApps list={list} removal={removal} />
      <PausedApps list={list} removal={removal} />
      <p className="body-small muted">
        {t(
          'App có thể được chủ mở lại. Gỡ rồi thì cài lại khi app xuất hiện ở Hôm nay.',
          'Owners may reopen their apps. If you uninstall one, reinstall it when it shows up in Today again.',
        )}
      </p>
    </Content>
  )
}

function OwnApps({ list: { items, isAdmin }, removal }: AppsToRemoveProps) {
  const t = useText()
  const own = items.filter(({ isOwner }) => isOwner)
  // Most visitors may own nothing here; the heading and the notice go away along with the rows.
  if (own.length === 0) return null
  // The notice stands once above the rows, and only if none of the user's apps can be reopened. As
  // soon as one can, its own reopen button is the way forward. A row that can't be reopened gets
  // no onReopen, which its card shows as a disabled button.
  return (
    <>
      <h2 className={styles.heading}>{t('App của bạn', 'Your apps')}</h2>
      {!own.some(({ canReopen }) => canReopen) && <InactivePauseNotice canReopen={false} busy={removal.isBusy} />}
      <FoldingRows>
        {own.map((row) => (
          <CleanupAppCard
            key={row.id} row={row} busy={removal.isBusy} adminView={isAdmin}
            onReopen={row.canReopen ? () => void removal.reopenCleanupApp(row) : undefined} onDeleteMyApp={() => void removal.deleteMyApp(row)}
          />
        ))}
      </FoldingRows>
    </>
  )
}

function PausedApps({ list: { items, isAdmin }, removal }: AppsToRemoveProps) {
  const t = useText()
  /** None: as the role has it. */
  const [chosen, setChosen] = useState<'installed' | 'all'>()
  // Until the user picks something, the choice follows the role, even if isAdmin changes with a
  // reload; after that the pick wins.
  const shown = chosen ?? (isAdmin ? 'all' : 'installed')
  // The user's own apps are left out in both views because OwnApps lists them. Of an app that is
  // installed and one that isn't, "installed" keeps the first and "all" keeps both.
  const paused = items.filter(({ isOwner, installedByMe }) => !isOwner && (shown === 'all' || installedByMe))
  const title = t('App đang dừng', 'Paused apps')
  // The rows are keyed by the choice, so switching builds a fresh FoldingRows and no folding state
  // is carried from one list to the other. An empty result gets a text that fits the choice.
  return (
    <>
      <div className={styles.choice}>
        <h2 className={styles.heading}>{title}</h2>
        <SegmentedButtons
          label={title} value={shown} onChange={setChosen}
          options={[{ value: 'installed', label: t('Tôi đã cài', 'Installed') }, { value: 'all', label: t('Tất cả', 'All') }]}
        />
      </div>
      <FoldingRows key={shown}>
        {paused.map((row) => (
          <CleanupAppCard
            key={row.id} row={row} busy={removal.isBusy} adminView={isAdmin}
            onUninstall={() => void removal.promptUninstall(row)} onAdminDelete={() => void removal.deleteAsAdmin(row)}
          />
        ))}
      </FoldingRows>
      {paused.length === 0 && (
        <EmptyStateView
          scrollable icon={<MdCleaningServices />}
          title={shown === 'installed' ? t('Không có app nào bạn cần gỡ', 'Nothing for you to uninstall') : t('Không có app nào đang dừng', 'No paused apps')}
        />
      )}
    </>
  )
}
