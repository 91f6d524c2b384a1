/*
 * Breaks down the points that a new mission costs and warns when the user has too few. The amounts
 * come from the functions of missionCost, fed with the form and the user's means; this code only
 * arranges and formats them. The rows run from the locked reward through the fees to the total,
 * followed by the balance needed. The row component can be used elsewhere and also takes
 * ready-made text.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import { formatCompactCount } from '../core/formats.ts'
import { Card } from '../ui/controls/Card.tsx'
import { Divider } from '../ui/controls/Divider.tsx'
import { useText } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import styles from './MissionCostCard.module.css'
import { dayFeeTerms, missionCharge, missionDayFeeSeries, type MissionMeans, openNowFee, systemFee } from './missionCost.ts'
import type { MissionForm } from './missionForm.ts'

/** What creating a mission takes, line by line. */
export function MissionCostCard({ form, means }: { form: MissionForm; means: MissionMeans }) {
  const t = useText()
  const { settings, dayOffset, points } = means
  const { days, instant } = form
  // Three different numbers: locked is the reward set aside, charged is what creation deducts at
  // once, and needed is the balance that the user must hold. The text below describes needed as a
  // multiple of charged, so a multiple of 2 and a charge of 300 ask for 600 points.
  const { locked, charged, needed } = missionCharge(form, means)
  // Takes the same settings, days and offset as the amount of the daily fee row, so the sum in
  // brackets and the amount speak of the same days.
  const terms = shortSum(dayFeeTerms(settings, days, dayOffset))
  const [needs, has] = [formatCompactCount(needed), formatCompactCount(points)]
  // At most one warning appears. The balance is compared with needed first, and the comparison
  // with charged is reached only if that one passes.
  return (
    <Card className={styles.card}>
      <CostRow label={t('Điểm thưởng bị khóa', 'Reward locked in escrow')} amount={locked} />
      <CostRow
        label={t(`Tiền xâu (${settings.feePercent}%)`, `System fee (${settings.feePercent}%)`)} amount={systemFee(settings, locked)}
      />
      <CostRow
        label={t(`Phí ngày (${days} ngày: ${terms})`, `Daily fee (${days} ${plural(days, 'day', 'days')}: ${terms})`)}
        amount={missionDayFeeSeries(settings, days, dayOffset)}
      />
      {dayOffset >= 1 && (
        <p className="body-small muted">
          {t(
            `Phí ngày tính nối tiếp ${dayOffset} ngày còn lại của nhiệm vụ chưa xong.`,
            `Daily fee continues after the ${dayOffset} ${plural(dayOffset, 'day', 'days')} left on your unfinished missions.`,
          )}
        </p>
      )}
      {instant && (
        <CostRow
          label={t(
            `Phí mở ngay (${settings.instantFee} + thưởng khóa + phí ngày)`,
            `Open-now fee (${settings.instantFee} + locked reward + daily fee)`,
          )}
          amount={openNowFee(settings, locked, days, dayOffset)}
        />
      )}
      <Divider />
      <CostRow isTotal label={t('Trừ ngay khi tạo', 'Charged on creation')} amount={charged} />
      <p className="body-small muted">
        {t(
          `Cần có ít nhất ${needs} điểm (${settings.minPointsMultiple} × số trừ khi tạo) mới tạo được. Phần thưởng chưa trả được hoàn lại khi nhiệm vụ kết thúc; phí không hoàn.`,
          `You need at least ${needs} points (${settings.minPointsMultiple} × the amount charged) to create it. Unspent reward is refunded when the mission ends; the fee is not.`,
        )}
      </p>
      {points < needed
        ? (
          <p className="danger">
            {t(
              `Chưa đủ điểm để tạo: cần có ít nhất ${needs}, bạn có ${has}.`,
              `Not enough points to create: you need at least ${needs}, you have ${has}.`,
            )}
          </p>
        )
        : points < charged && (
          <p className="danger">
            {t(
              `Không đủ điểm: cần ${formatCompactCount(charged)}, bạn có ${has}.`,
              `Not enough points: need ${formatCompactCount(charged)}, you have ${has}.`,
            )}
          </p>
        )}
    </Card>
  )
}

/** "20 + 30 + 40"; of many only the first two and the last. */
function shortSum(terms: readonly number[]): string {
  const texts = terms.map(formatCompactCount)
  // Up to four terms are written out. Five terms such as 20, 30, 40, 50, 60 become "20 + 30 + … +
  // 60", which keeps the label short for long missions.
  return (texts.length > 4 ? [texts[0], texts[1], '…', texts.at(-1)] : texts).join(' + ')
}

interface CostRowProps {
  label: ReactNode
  /** Points, which are taken; or a text of its own. */
  amount: number | string
  isTotal?: boolean
}

/**
 * Numbers are passed as positive costs and negated here, so 30 is shown as minus 30. A caller that
 * passes a negative number would get a positive one on screen. Text is shown as it is.
 */
export const CostRow = ({ label, amount, isTotal = false }: CostRowProps) => (
  <p className={clsx(styles.row, isTotal && styles.total)}>
    <span>{label}</span>
    <span>{typeof amount === 'number' ? formatCompactCount(-amount) : amount}</span>
  </p>
)
