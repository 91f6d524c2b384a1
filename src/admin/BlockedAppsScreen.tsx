/*
 * Lists apps that members reported as impossible to download and lets an administrator hide an app
 * or clear its reports. Each card shows the app, its times and its reports, and offers links for
 * trying the download by hand. Both actions come from useBlockActions and follow one path: confirm
 * in a dialog, call the backend, show a toast, reload the list. The buttons depend on the app's
 * status and reports, so that reload also decides what is offered next.
 */
import { MdCleaningServices, MdOpenInNew, MdShop, MdVisibilityOff } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { formatTimeAgoVi, formatTimeAndDate } from '../core/formats.ts'
import { flagOf, type JsonObject, parseDateTimeOrNull } from '../core/json.ts'
import { appPagePath } from '../records/appRules.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { InfoChip } from '../ui/controls/Chip.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { FoldingRows } from '../ui/controls/FoldingRows.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useOpenExternalLink } from '../ui/externalLink.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { clearBlocks, hideApp } from './adminCalls.ts'
import { AdminEmptyText, AdminRefreshButton, showAdminConfirmDialog } from './adminParts.tsx'
import { wordOf } from './adminTexts.ts'
import { type BlockedAppEntry, blockedAppsProvider, refreshBlockedApps } from './blockedApps.ts'
import styles from './reviews.module.css'

/** Apps that members can't download: hide them, or clear what was reported. */
export function BlockedAppsScreen() {
  const scope = useScope()
  // The text for an empty list stands inside the content here and not in AsyncView's empty slot,
  // so the render function has to cope with an empty array.
  const apps = useSource(blockedAppsProvider)
  return (
    <Page title="Admin: không tải được" actions={<AdminRefreshButton onRefresh={() => refreshBlockedApps(scope)} />}>
      <AsyncView noRetry value={apps} loading={<SkeletonList count={4} leadingSize={48} />}>
        {(entries) => (
          <Content>
            <FoldingRows>{entries.map((app) => <BlockedAppCard key={app.id} app={app} />)}</FoldingRows>
            {entries.length === 0 && <AdminEmptyText>Không có app nào bị báo.</AdminEmptyText>}
          </Content>
        )}
      </AsyncView>
    </Page>
  )
}

/**
 * Hiding is offered for the status 'active' alone, clearing whenever there are reports, also on a
 * hidden app. One busy flag covers both buttons, so neither is left free while the other's action
 * runs.
 */
function BlockedAppCard({ app }: { app: BlockedAppEntry }) {
  const { push } = useNavigation()
  const openLink = useOpenExternalLink()
  const { confirmClearBlocks, confirmHideApp, isBusy } = useBlockActions(app)
  const { id, name, ownerName, ownerEmail, hiddenAt, reopenedAt, reports } = app
  // A hidden app shows a fixed chip; for any other status the chip gives the count against the
  // threshold, so 2 blocks with a threshold of 3 read "2/3".
  const isHidden = app.status === 'hidden'
  // A missing time leaves undefined in the list, and the filter takes it out before joining.
  // Without it, an app that was hidden but not reopened would end in a stray separator.
  const times = [
    hiddenAt && `ẩn lúc ${formatTimeAndDate(hiddenAt)}`, reopenedAt && `owner mở lại ${formatTimeAndDate(reopenedAt)}`,
  ].filter((time) => time !== undefined)
  return (
    <Card>
      <div className={styles.heading}>
        <button type="button" className="pressable" onClick={() => void push(appPagePath(id))}>
          <span className="title-medium">{name}</span>
          <span className="body-small muted">{app.packageName}</span>
          <span className="body-small">Chủ app: {ownerName}{ownerEmail !== undefined && ` · ${ownerEmail}`}</span>
        </button>
        {isHidden ? <InfoChip danger label="Đang ẩn" /> : <InfoChip label={`${app.blockCount}/${app.threshold}`} />}
      </div>
      {times.length > 0 && <p className="body-small muted">{times.join(' · ')}</p>}
      <ul className={styles.notes}>
        {reports.map((report, index) => (
          // Nothing in a report is its own, and the list never changes in place.
          // oxlint-disable-next-line react/no-array-index-key
          <li key={index}>{reportText(report)}</li>
        ))}
      </ul>
      <div className={styles.actions}>
        <Button kind="text" icon={<MdOpenInNew />} onClick={() => void openLink(app.optinUrl)}>Thử link opt-in</Button>
        <Button kind="text" icon={<MdShop />} onClick={() => void openLink(app.playUrl)}>Play Store</Button>
        {reports.length > 0 && (
          <Button kind="tonal" icon={<MdCleaningServices />} busy={isBusy} onClick={confirmClearBlocks}>
            {isHidden ? 'Xóa báo & mở lại' : 'Xóa báo'}
          </Button>
        )}
        {app.status === 'active' && <Button kind="tonal" icon={<MdVisibilityOff />} disabled={isBusy} onClick={confirmHideApp}>Ẩn app</Button>}
      </div>
    </Card>
  )
}

/**
 * A report from the owner's own device stays in the list but is marked as not counted, so there
 * can be more lines than the block count suggests.
 */
function reportText(report: JsonObject): string {
  const place = flagOf(report, 'same_device') ? ' (cùng máy owner — không tính)' : ''
  // The || also catches an empty reason, which ?? would let through as a blank after the colon.
  const reason = wordOf(report, 'reason') || '(không ghi lý do)'
  return `• ${wordOf(report, 'reporter')}${place}: ${reason} · ${formatTimeAgoVi(parseDateTimeOrNull(wordOf(report, 'created_at')))}`
}

/**
 * Everything here is taken from the entry the card was drawn with, so the dialog and toast texts
 * describe the app as the administrator saw it.
 */
function useBlockActions({ id, name, status, reports }: BlockedAppEntry) {
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()

  // Shared tail of both actions. The reload is awaited inside run, so the busy state lasts until
  // the new list has arrived and not just until the backend has answered. A failing action skips
  // both the toast and the reload.
  const runBlockedAppAction = (action: (appId: string) => Promise<unknown>, success: string) => run(async () => {
    await action(id)
    showToast(success)
    // Until the list knows it, the card offers the same again.
    await refreshBlockedApps(scope)
  })

  // The question comes before run, so the card isn't busy while the dialog is open, and declining
  // leaves without a call or a toast.
  async function confirmHideApp() {
    const message = 'Owner sẽ nhận thông báo và phải sửa/mở lại.'
    if (!await showAdminConfirmDialog(dialogs, 'Ẩn', `Ẩn app "${name}"?`, { message, destructive: true })) return
    await runBlockedAppAction(hideApp, `Đã ẩn "${name}"`)
  }

  async function confirmClearBlocks() {
    // Clearing reopens a hidden app and tells its owner, but leaves any other status as it is, so
    // the administrator reads which of the two will happen before agreeing.
    const message = status === 'hidden'
      ? `App "${name}" sẽ được mở lại (active) và owner nhận thông báo.`
      : `App "${name}" giữ nguyên trạng thái.`
    // The number is that of all listed reports, including those marked as not counted.
    if (!await showAdminConfirmDialog(dialogs, 'Xóa & mở lại', `Xóa ${reports.length} báo "không tải được"?`, { message })) return
    await runBlockedAppAction(clearBlocks, `Đã xóa báo của "${name}"`)
  }

  // The handlers are wrapped to return nothing, as click handlers ignore a promise. isBusy is
  // called here, so the card receives a plain boolean for this render.
  return { isBusy: isBusy(), confirmHideApp: () => void confirmHideApp(), confirmClearBlocks: () => void confirmClearBlocks() }
}
