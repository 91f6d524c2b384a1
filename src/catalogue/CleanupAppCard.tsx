/*
 * Draws one paused app as a card: picture, owner, days paused, extra facts for administrators, and
 * the buttons that fit the viewer. What the server knows (installedByMe) is combined with what the
 * phone reports about the package to tell whether the app is still installed here. The card
 * performs no removal itself; its buttons call the handlers from the props, which are passed on
 * whole to CleanupActions.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import { MdAndroid, MdCheck, MdDeleteForever, MdDeleteOutline, MdPhoneAndroid, MdPlayArrow } from 'react-icons/md'
import { useSource } from '../backend/source.ts'
import { formatDayMonthTime } from '../core/formats.ts'
import { appPagePath } from '../records/appRules.ts'
import { installStateProvider } from '../records/appSources.ts'
import type { CleanupAppRow } from '../records/cleanup.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { InfoChip } from '../ui/controls/Chip.tsx'
import { PictureRow } from '../ui/controls/PictureRow.tsx'
import { ProductionCornerBadge } from '../ui/controls/ProductionBadge.tsx'
import { SizedImage } from '../ui/controls/SizedImage.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import styles from './CleanupAppCard.module.css'

interface CleanupAppCardProps {
  row: CleanupAppRow
  busy: boolean
  /**
   * Adds the line of facts, makes the card open the app's page, and offers deletion for apps that
   * belong to others.
   */
  adminView: boolean
  onUninstall?: () => void
  /**
   * Left out when the app can't be reopened yet; the owner then sees the button, but disabled.
   */
  onReopen?: () => void
  onDeleteMyApp?: () => void
  onAdminDelete?: () => void
}

/** An app that will be removed, since its owner stopped coming. */
export function CleanupAppCard(props: CleanupAppCardProps) {
  const { row, adminView } = props
  const t = useText()
  const { push } = useNavigation()
  // Only a definite false counts as missing. While the state is loading or can't be told, data
  // isn't false, so the uninstall button stays for an app that the server lists as installed.
  const isMissingHere = useSource(installStateProvider(row.packageName)).data === false
  // Owners get no "Removed" look for their own app, whatever the phone reports.
  const isRemoved = isMissingHere && !row.isOwner
  const days = row.daysPaused
  return (
    <Card
      label={row.name}
      onClick={row.isOwner || adminView ? () => void push(appPagePath(row.id)) : undefined}
    >
      <div className={clsx(isRemoved && styles.removed)}>
        <PictureRow
          picture={(
            <ProductionCornerBadge live={row.productionAt !== undefined} iconSize={44}>
              <SizedImage address={row.iconUrl} size={44} radius={10} fallback={<MdAndroid className={styles.android} />} />
            </ProductionCornerBadge>
          )}
          name={row.name}
          trailing={row.installedByMe && !row.isOwner && (isRemoved
            ? <InfoChip icon={<MdCheck />} label={t('Đã gỡ', 'Removed')} />
            : <InfoChip icon={<MdPhoneAndroid />} label={t('Bạn đã cài', 'Installed')} />)}
        >
          <p className="muted two-lines">
            {t(`${row.ownerName} · dừng ${days} ngày`, `${row.ownerName} · paused ${days} ${plural(days, 'day', 'days')}`)}
          </p>
        </PictureRow>
        {adminView && <p className={styles.admin}>{adminFacts(row)}</p>}
      </div>
      <CleanupActions {...props} canUninstall={row.installedByMe && !isMissingHere} />
    </Card>
  )
}

/** For administrators, who all read Vietnamese. */
function adminFacts(row: CleanupAppRow): string {
  // An unknown time would leave a gap after the colon, so an empty result becomes a dash.
  const time = (at: Date | undefined) => formatDayMonthTime(at) || '–'
  const missions = row.activeMissions ?? 0
  // The line break in the text shows only if the admin style preserves white space. The last part
  // appears from one mission on: with 2 it adds "2 nhiệm vụ chưa kết thúc" and the reminder to end
  // them before deleting, with 0 or no number it adds nothing.
  return `Chủ app mở app lần cuối: ${time(row.ownerLastSeenAt)} · báo cáo cuối: ${time(row.lastReportAt)}\n` +
    `Bị dừng ${row.pauseCount ?? 0} lần · ${row.installCount ?? 0} người đã cài` +
    (missions >= 1 ? ` · ${missions} nhiệm vụ chưa kết thúc (kết thúc trước khi xóa)` : '')
}

function CleanupActions({
  row, busy, adminView, canUninstall, onUninstall, onReopen, onDeleteMyApp, onAdminDelete,
}: CleanupAppCardProps & { canUninstall: boolean }) {
  const t = useText()
  // The buttons are gathered in an array so that the end can tell whether there are any; being
  // array children, they need keys.
  const buttons: ReactNode[] = []
  // Needs the handler as well as an installed app, so a list that passes no onUninstall never
  // shows this button.
  if (onUninstall && canUninstall) {
    buttons.push(
      <Button key="uninstall" kind="tonal" icon={<MdDeleteOutline />} disabled={busy} onClick={onUninstall}>
        {t('Gỡ khỏi máy', 'Uninstall')}
      </Button>,
    )
  }
  // Ownership comes before the role: administrators get the owner's buttons on their own apps, and
  // the system-wide deletion only on those of others.
  if (row.isOwner) {
    buttons.push(
      <Button key="reopen" kind="tonal" icon={<MdPlayArrow />} disabled={busy || !onReopen} onClick={onReopen}>
        {t('Mở lại nhận tester', 'Resume accepting testers')}
      </Button>,
      <Button key="delete" kind="text" danger icon={<MdDeleteForever />} disabled={busy} onClick={onDeleteMyApp}>
        {t('Xóa app của tôi', 'Delete my app')}
      </Button>,
    )
  } else if (adminView) {
    buttons.push(
      <Button key="remove" kind="text" danger icon={<MdDeleteForever />} disabled={busy} onClick={onAdminDelete}>
        Xóa khỏi hệ thống
      </Button>,
    )
  }
  // Without buttons this is false, which React renders as nothing, so no empty row takes up space.
  return buttons.length > 0 && <div className={styles.actions}>{buttons}</div>
}
