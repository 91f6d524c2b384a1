/*
 * Draws one of the owner's apps as a tappable card that leads to the app's page, with chips for
 * the numbers and states that may need attention. Most chips come straight from the listing; the
 * bonus and proof chips apply rules of their own and may render nothing. An app paused for
 * inactivity also gets a notice from which it can be reopened without leaving the list. That path
 * asks about the production fee, then about the fee for several apps, and refreshes the affected
 * sections only after the app is open.
 */
import { useAtomValue } from 'jotai'
import { FaGift } from 'react-icons/fa'
import {
  MdCancel, MdCardGiftcard, MdChevronRight, MdDownloadDone, MdHourglassTop, MdReportProblem, MdToday, MdVerified,
} from 'react-icons/md'
import { refreshSections } from '../../backend/refresh.ts'
import { useScope } from '../../backend/scope.ts'
import { appSettingsProvider } from '../../backend/settings.ts'
import { isUiToggleOn } from '../../core/kinds.ts'
import { AppIcon } from '../../records/AppIcon.tsx'
import type { AppListing } from '../../records/appListing.ts'
import { appPagePath, isInTestingGroup, paysBonus } from '../../records/appRules.ts'
import { Badge } from '../../ui/controls/Badge.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { InfoChip } from '../../ui/controls/Chip.tsx'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'
import { useIsMounted } from '../../ui/useIsMounted.ts'
import { AppStatusChip } from '../AppStatusChip.tsx'
import { InactivePauseNotice } from '../InactivePauseNotice.tsx'
import { showAppBonusSheet } from './AppBonusSheet.tsx'
import { useReopenAppWithFeeConfirm } from './MultiAppFeeDialog.tsx'
import styles from './OwnerAppCard.module.css'
import { useConfirmProductionResumeFee } from './useOwnerStatus.tsx'

/** One of the user's own apps: where it stands, and what waits for the owner. */
export function OwnerAppCard({ app }: { app: AppListing }) {
  const t = useText()
  const { push } = useNavigation()
  const { testersToday, installCount, pendingReviews, blockCount } = app
  return (
    <Card label={app.name} onClick={() => void push(appPagePath(app.id))}>
      <div className={styles.top}>
        <AppIcon app={app} size={48} />
        <div className={styles.texts}>
          <p className="title-medium ellipsis">{app.name}</p>
          <p className="body-small muted ellipsis">{app.packageName}</p>
        </div>
        <MdChevronRight className={styles.chevron} />
      </div>
      {app.pausedReason === 'inactive' && <PauseNotice app={app} />}
      <div className={styles.chips}>
        <AppStatusChip app={app} />
        <InfoChip icon={<MdDownloadDone />} label={t(`${installCount} đã cài`, `${installCount} installed`)} />
        <InfoChip icon={<MdToday />} label={t(`${testersToday} test hôm nay`, `${testersToday} tested today`)} />
        {pendingReviews > 0 && (
          <InfoChip icon={<span className={styles.waiting}><Badge value={pendingReviews} /></span>} label={t('chờ duyệt', 'pending review')} />
        )}
        <BonusChip app={app} />
        <ProofChip app={app} />
        {blockCount > 0 && (
          <InfoChip
            icon={<MdReportProblem className="danger" />}
            label={t(`${blockCount} không tải được`, `${blockCount} can’t download`)}
          />
        )}
      </div>
    </Card>
  )
}

function PauseNotice({ app }: { app: AppListing }) {
  const t = useText()
  const scope = useScope()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()
  const confirmProductionResumeFee = useConfirmProductionResumeFee()
  const reopenAppWithFeeConfirm = useReopenAppWithFeeConfirm()
  const isMounted = useIsMounted()
  async function reopenAppFromCard() {
    // The production fee question comes first and stays outside run, so the card isn't marked busy
    // while the owner decides. The wait may outlast the card, hence the mounted check before
    // anything is changed.
    if (!(await confirmProductionResumeFee(app)) || !isMounted()) return
    await run(async () => {
      // False means that the owner declined the fee, so nothing is refreshed and no success is
      // announced. A thrown error skips both steps too.
      if (!(await reopenAppWithFeeConfirm(app.id))) return
      // Reopening shows in more places than this card, so the other sections are refreshed along
      // with the app itself.
      refreshSections(scope, ['today', 'profile', 'myApps', 'group'], app.id)
      showToast(t('Đã mở lại app', 'App reopened'))
    })
  }
  // isBusy is called during rendering, so the notice receives the current value and not the
  // function.
  return <InactivePauseNotice compact canReopen={app.canReopen} busy={isBusy()} onResume={() => void reopenAppFromCard()} />
}

function BonusChip({ app }: { app: AppListing }) {
  const t = useText()
  const dialogs = useDialogs()
  // A paying app shows its chip in any status. For example, 5 bonus points with 2 of 10 users
  // served today reads "+5・2/10".
  const isOn = paysBonus(app)
  // Without a bonus, the chip is an invitation to set one up, so it appears only for an active app
  // outside a testing group. Either way, a tap opens the bonus sheet.
  if (!isOn && (app.status !== 'active' || isInTestingGroup(app))) return null
  return (
    <span className={isOn ? styles.bonus : undefined}>
      <InfoChip
        icon={isOn ? <FaGift className={styles.gift} /> : <MdCardGiftcard className={styles.gift} />}
        label={isOn ? `+${app.bonusPoints}・${app.bonusGivenToday}/${app.bonusMaxUsers}` : t('Boa thêm', 'Bonus')}
        onClick={() => void showAppBonusSheet(dialogs, app)}
      />
    </span>
  )
}

function ProofChip({ app: { proofStatus } }: { app: AppListing }) {
  const t = useText()
  // Read before the switch, since hooks must run in the same order on each render, even when the
  // status then yields nothing. The toggle affects only the approved chip; rejected and pending
  // ones show regardless.
  const showsApproved = isUiToggleOn(useAtomValue(appSettingsProvider), 'staffChip')
  switch (proofStatus) {
    case undefined:
      return null
    case 'approved':
      return showsApproved && <InfoChip icon={<MdVerified className="accent" />} label={t('Nhân viên kiểm thử', 'Tester staff')} />
    case 'rejected':
      return <InfoChip icon={<MdCancel className="danger" />} label={t('Ảnh bị từ chối', 'Screenshot rejected')} />
    // Takes 'pending' and also any status not named above, so an unfamiliar value reads as waiting
    // for review.
    default:
      return <InfoChip icon={<MdHourglassTop className={styles.pending} />} label={t('Ảnh chờ duyệt', 'Screenshot pending')} />
  }
}
