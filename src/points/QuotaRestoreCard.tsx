import { MdReceiptLong } from 'react-icons/md'
import gold from '../assets/images/gold_bar.png'
import { refreshSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { formatCompactCount } from '../core/formats.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { GoldGlyphText, goldGlyph } from '../ui/controls/GlyphText.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { GoldLedgerDialog } from './GoldLedgerDialog.tsx'
import { myHubProvider } from './myHub.ts'
import styles from './points.module.css'
import { type QuotaRestoreStatus, restoreQuotaWithGold } from './quotaRestore.ts'

/** Gold bars win back a part of the points that missed quotas cost. */
export function QuotaRestoreCard({ status }: { status: QuotaRestoreStatus }) {
  const t = useText()
  const dialogs = useDialogs()
  const { busy, tradeGoldBar } = useTrade(status)
  const { percent, goldBars } = status
  const [lost, restored, remaining, next] =
    [status.lost, status.restored, status.remaining, status.next].map(formatCompactCount)
  return (
    <Card>
      <h3 className={`title-medium ${styles.goldHead}`}>
        <img src={gold} alt="" width={16} height={16} />
        {t('Lấy lại điểm phạt thiếu quota', 'Win back missed-quota points')}
      </h3>
      <p>
        {t(
          `Đã mất ${lost} · đã lấy lại ${restored} · còn ${remaining} điểm`,
          `Lost ${lost} · won back ${restored} · ${remaining} points left`,
        )}
      </p>
      <div className={styles.bars}>
        <GoldGlyphText text={t(`Bạn có ${goldBars} ${goldGlyph}`, `You have ${goldBars} ${goldGlyph}`)} />
        <IconButton
          icon={<MdReceiptLong size={20} />} label={t('Sổ thỏi vàng', 'Gold-bar ledger')}
          onClick={() => void dialogs.open((close) => <GoldLedgerDialog onClose={close} />)}
        />
      </div>
      {status.next > 0 && (
        <Button
          kind="tonal" wide className={styles.trade} busy={busy} disabled={goldBars < 1}
          onClick={() => void tradeGoldBar()}
        >
          <GoldGlyphText text={t(`Đổi 1 ${goldGlyph} → +${next} điểm`, `Trade 1 ${goldGlyph} → +${next} points`)} />
        </Button>
      )}
      <p className={`body-small muted ${styles.share}`}>
        <GoldGlyphText
          text={t(
            `Mỗi ${goldGlyph} lấy lại ${percent}% số điểm còn lại. Điểm lấy lại không tính vào xếp hạng tuần, tháng.`,
            `Each ${goldGlyph} wins back ${percent}% of the points still lost. Won-back points don't count toward weekly or monthly rank.`,
          )}
        />
      </p>
    </Card>
  )
}

function useTrade(status: QuotaRestoreStatus) {
  const { next, remaining, percent } = status
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()
  async function tradeGoldBar() {
    const [gain, left] = [next, remaining].map(formatCompactCount)
    const wanted = await dialogs.confirm({
      title: <GoldGlyphText text={t(`Đổi 1 ${goldGlyph}?`, `Trade 1 ${goldGlyph}?`)} />,
      body: t(
        `Lấy lại ${gain} điểm (${percent}% của ${left} điểm còn lại). Điểm này không tính vào xếp hạng tuần, tháng nha.`,
        `Win back ${gain} points (${percent}% of the ${left} still lost). These points don't count toward weekly or monthly rank.`,
      ),
    })
    if (!wanted) return
    await run(async () => {
      const gained = formatCompactCount((await restoreQuotaWithGold(status)).gained)
      void scope.refresh(myHubProvider)
      refreshSections(scope, ['profile'])
      showToast(t(`Đã lấy lại +${gained} điểm`, `Won back +${gained} points`))
    })
  }
  return { busy: isBusy(), tradeGoldBar }
}
