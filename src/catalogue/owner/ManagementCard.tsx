/*
 * Gathers the controls with which an owner runs an app: taking testers, paying a bonus, marking it
 * as live in production and deleting it. The card passes the listing to one tile per concern, and
 * the rules for a running testing group cut across them: such an app gets no bonus tile and can't
 * be deleted. The production and delete tiles call their own hooks and block taps while the app
 * page is busy, whereas resuming is handed in from outside.
 */
import { MdDeleteForever, MdRocketLaunch, MdUndo } from 'react-icons/md'
import type { AppListing } from '../../records/appListing.ts'
import type { GroupProofCheck } from '../../records/appRecords.ts'
import { isInTestingGroup } from '../../records/appRules.ts'
import { Card } from '../../ui/controls/Card.tsx'
import { ListTile } from '../../ui/controls/ListTile.tsx'
import { ProductionBadge } from '../../ui/controls/ProductionBadge.tsx'
import { useText } from '../../ui/strings.ts'
import { useAppPage } from '../appPage.ts'
import { BonusStatusTile } from './BonusStatusTile.tsx'
import styles from './owner.module.css'
import { StatusTile } from './StatusTile.tsx'
import { useDeleteApp } from './useDeleteApp.ts'
import { useMarkProduction } from './useMarkProduction.tsx'

interface ManagementCardProps {
  app: AppListing
  check: GroupProofCheck | undefined
  /**
   * Supplied by the parent so that this card and the parent's own pause notice can start the same
   * resume flow.
   */
  onResume: () => void
}

/** Whether the app takes testers, what the owner pays them, whether it is live in the store; and its end. */
export function ManagementCard({ app, check, onResume }: ManagementCardProps) {
  // The bonus tile is left out for an app in a testing group and for one that is hidden or
  // completed. A paused 'draft' app outside a group still gets it, so its bonus can be seen before
  // it reopens.
  const mayPayBonus = !isInTestingGroup(app) && app.status !== 'hidden' && app.status !== 'completed'
  return (
    <Card flush className={styles.management}>
      <StatusTile app={app} check={check} onResume={onResume} />
      {mayPayBonus && <BonusStatusTile appId={app.id} />}
      <ProductionTiles app={app} />
      <DeleteTile app={app} />
    </Card>
  )
}

function ProductionTiles({ app }: { app: AppListing }) {
  const t = useText()
  const { busy } = useAppPage()
  // One action serves both directions: true marks the app as live, false takes the mark back.
  const markProduction = useMarkProduction(app.id)
  // productionAt is the sign of a live app; a missing value means it has not been marked.
  if (app.productionAt === undefined) {
    return (
      <ListTile
        icon={<MdRocketLaunch />} title={t('App đã lên production 🎉', 'App is live in production 🎉')}
        subtitle={t(
          'Bấm khi app đã phát hành công khai trên Google Play — hiện chấm xanh cạnh tên app. Bot cũng tự phát hiện.',
          'Tap once the app is publicly released on Google Play — a green dot appears next to its name. The bot also detects it.',
        )}
        disabled={busy} onClick={() => void markProduction(true)}
      />
    )
  }
  // The first tile only informs and has no tap action. The way back follows only when
  // productionSource is 'owner', so a mark from another source can't be undone here.
  return (
    <div>
      <ListTile
        icon={<ProductionBadge size={8.5} />} title={t('Đã lên production', 'Live in production')}
        subtitle={t(
          'Chấm xanh hiện cạnh tên app. App production mặc định tạm dừng nhận test; mở lại thì tốn phí mỗi ngày. Vẫn tạo được nhiệm vụ đặc biệt.',
          'A green dot shows next to the app name. Production apps are paused by default; resuming costs a daily fee. You can still run special missions.',
        )}
      />
      {app.productionSource === 'owner' && (
        <ListTile
          icon={<MdUndo />} title={t('Lỡ bấm nhầm? Quay về closed testing', 'Marked by mistake? Back to closed testing')}
          subtitle={t(
            'Bỏ chấm xanh. Bot vẫn kiểm tra trang Play — app công khai thật thì sẽ tự đánh dấu lại.',
            'Removes the green dot. The bot still checks the Play page — if the app is really public, it will be marked again automatically.',
          )}
          disabled={busy} onClick={() => void markProduction(false)}
        />
      )}
    </div>
  )
}

function DeleteTile({ app }: { app: AppListing }) {
  const t = useText()
  const { busy } = useAppPage()
  const askToDelete = useDeleteApp(app)
  // One flag drives three things together: in a group the tile is disabled, loses its danger
  // colour and explains why. Being busy also disables it, but leaves the colour and the text as
  // they are.
  const isInGroup = isInTestingGroup(app)
  return (
    <ListTile
      icon={<MdDeleteForever />} title={t('Xóa app', 'Delete app')} danger={!isInGroup} disabled={isInGroup || busy}
      subtitle={isInGroup
        ? t('Không xóa được khi nhóm đang chạy.', 'Can’t delete while the group is running.')
        : t('Xóa vĩnh viễn app này khỏi Quorvel.', 'Permanently remove this app from Quorvel.')}
      onClick={() => void askToDelete()}
    />
  )
}
