/*
 * Offers the one tile that fits the app's status: troubleshooting for a hidden app, pausing for an
 * active one, resuming for a draft. An active app in a testing group gets a link to the group in
 * place of the pause action. Pausing calls its own status hook, while resuming goes through the
 * callback from the parent, which covers the cases where the app can't open yet. The resume tile
 * takes its reasons from ownerView and may be wrapped in a pulsing frame.
 */
import { MdChevronRight, MdGroups, MdLockOutline, MdPause, MdPlayArrow, MdVisibilityOff } from 'react-icons/md'
import { useSource } from '../../backend/source.ts'
import { pathTo } from '../../core/paths.ts'
import type { AppListing } from '../../records/appListing.ts'
import type { GroupProofCheck } from '../../records/appRecords.ts'
import { appTroubleshootPath, isInTestingGroup } from '../../records/appRules.ts'
import { appFeeSettingsProvider, firstOpenPendingProvider, parseAppFeeSettings } from '../../records/appSources.ts'
import { ListTile } from '../../ui/controls/ListTile.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { useAppPage } from '../appPage.ts'
import styles from './owner.module.css'
import { ownerView } from './ownerView.ts'
import { PulsingHighlight } from './PulsingHighlight.tsx'
import { useChangeAppStatus } from './useOwnerStatus.tsx'

interface StatusTileProps {
  app: AppListing
  check: GroupProofCheck | undefined
  onResume: () => void
}

/** Whether the app takes testers, and the way to change that. Other states are the server's business. */
export function StatusTile({ app, check, onResume }: StatusTileProps) {
  switch (app.status) {
    case 'hidden': return <HiddenTile app={app} />
    // The group check has to come before the pause tile, because pausing is not offered while the
    // group runs.
    case 'active': return isInTestingGroup(app) ? <InGroupTile app={app} /> : <PauseTile appId={app.id} />
    case 'draft': return <ResumeTile app={app} check={check} onResume={onResume} />
    // A status without a case, 'completed' for instance, shows no tile.
    default: return null
  }
}

function HiddenTile({ app: { id, blockCount } }: { app: AppListing }) {
  const t = useText()
  const { push } = useNavigation()
  return (
    <ListTile
      icon={<MdVisibilityOff className="danger" />}
      title={t('App đang bị ẩn — Khắc phục sự cố', 'App is hidden — Troubleshoot')}
      subtitle={t(
        `${blockCount} người báo không tải được. Xem checklist Play Console, sửa link hoặc mở lại.`,
        `${blockCount} people reported they can’t download it. Check the Play Console checklist, fix the link or reopen.`,
      )}
      trailing={<MdChevronRight />} onClick={() => void push(appTroubleshootPath(id))}
    />
  )
}

function InGroupTile({ app: { groupId, groupSeq } }: { app: AppListing }) {
  const t = useText()
  const { push } = useNavigation()
  // A group without a number leaves just "#" in the title. The group's id is checked separately on
  // tap: without one, the tap does nothing.
  const group = `#${groupSeq ?? ''}`
  return (
    <ListTile
      icon={<MdGroups className={styles.waiting} />}
      title={t(`Đang test trong nhóm ${group}`, `Testing in group ${group}`)}
      subtitle={t('Không tạm dừng được khi nhóm đang chạy.', 'Can’t pause while the group is running.')}
      onClick={() => { if (groupId !== undefined) void push(pathTo('/group/:id', { id: groupId })) }}
    />
  )
}

function PauseTile({ appId }: { appId: string }) {
  const t = useText()
  const { busy } = useAppPage()
  // Pausing means setting the status to 'draft', the same status for which the switch above offers
  // the resume tile.
  const changeAppStatus = useChangeAppStatus(appId)
  return (
    <ListTile
      icon={<MdPause />} title={t('Tạm dừng nhận tester', 'Pause accepting testers')}
      subtitle={t('App sẽ không hiển thị.', 'The app will be hidden.')}
      disabled={busy} onClick={() => void changeAppStatus('draft')}
    />
  )
}

/** Also for an app that can't be opened yet: the tap then says what is missing. */
function ResumeTile({ app, check, onResume }: StatusTileProps) {
  const t = useText()
  const { busy } = useAppPage()
  // Counts as false until the source has delivered true, so the highlight doesn't flash up while
  // loading.
  const isFirstOpenPending = useSource(firstOpenPendingProvider).data === true
  // Until the settings arrive, the parser called without input supplies fallback values, so the
  // hint always has a fee to compare.
  const { productionDayFee } = useSource(appFeeSettingsProvider).data ?? parseAppFeeSettings()
  const { isInactivePause, canResume, isManualPending } = ownerView(app, check)

  // Gives the single most relevant line. An app that can resume gets at most a price: with
  // productionAt set and a fee of 3, it reads "3 pts/day fee (production app)", and with a fee of
  // 0 there is no hint.
  function hint(): string | undefined {
    if (canResume) {
      return app.productionAt !== undefined && productionDayFee > 0
        ? t(`Phí ${productionDayFee} điểm/ngày (app đã lên production)`, `${productionDayFee} pts/day fee (production app)`)
        : undefined
    }
    // Comes before the screenshot reasons, because after an inactivity pause the owner first has
    // to submit a report for another app.
    if (isInactivePause) {
      return t('Nộp ít nhất 1 báo cáo cho app khác rồi mới mở lại được.', 'Submit at least 1 report for another app before reopening.')
    }
    return isManualPending
      ? t('Đang chờ admin duyệt ảnh.', 'Waiting for admin to review the screenshot.')
      : t('Cần tải ảnh xác nhận Google Group trước.', 'Upload the Google Group screenshot first.')
  }

  // canResume changes the look and the hint but not the tap; only busy disables the tile. The
  // parent's callback therefore has to handle an app that can't be opened.
  const tile = (
    <ListTile
      icon={canResume ? <MdPlayArrow className="accent" /> : <MdLockOutline />} className={canResume ? undefined : styles.locked}
      title={t('Mở lại nhận tester', 'Resume accepting testers')} subtitle={hint()} disabled={busy} onClick={onResume}
    />
  )
  return isFirstOpenPending ? <PulsingHighlight>{tile}</PulsingHighlight> : tile
}
