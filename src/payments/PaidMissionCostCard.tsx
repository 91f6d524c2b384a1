/*
 * Works out, from the half-filled form, what a paid mission would cost its owner and lists it row
 * by row down to the total. The sums come from one cost function that is fed with the form, the
 * settings and the days still left on other missions. Rows that can't apply are hidden, and
 * nothing here changes the form or moves money.
 */
import { useSource } from '../backend/source.ts'
import { formatVnd } from '../core/formats.ts'
import { CostRow } from '../missions/MissionCostCard.tsx'
import { missionDayOffsetProvider } from '../missions/missionSources.ts'
import { Card } from '../ui/controls/Card.tsx'
import { Divider } from '../ui/controls/Divider.tsx'
import { useText } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import { paidMissionCost } from './paidMissionCost.ts'
import { type PaidMissionForm, parseIntField } from './paidMissionForm.ts'
import styles from './payments.module.css'
import { myVndProvider, type VndMissionSettings } from './vndSources.ts'

/** What the owner will be asked to deposit, while he fills in the form. */
export function PaidMissionCostCard({ form, settings }: { form: PaidMissionForm; settings: VndMissionSettings }) {
  const t = useText()
  // Days by which the daily fee starts later in its scale because of unfinished missions. Until
  // that is loaded it counts as 0, so the fee shown may change a moment later.
  const offset = useSource(missionDayOffsetProvider).data?.vnd ?? 0
  // Only mentioned below the total and not subtracted from it: the total stays the full amount
  // even if the balance could cover part of it.
  const balance = useSource(myVndProvider).data?.wallet?.balance ?? 0
  // The form keeps the reward as typed text, so it is parsed before the calculation. The cost is
  // worked out anew in each render and thus follows every change to the form.
  const cost = paidMissionCost({ ...form, reward: parseIntField(form.reward) }, settings, offset)
  const { participants } = form
  const { dayFeeFreeDays: free, dayFeeStep: step, ownerPayDays } = settings
  // The fee grows by one step per day, and the first two days after the free ones serve as the
  // example: with a step of 1,000 the text names 1,000 and then 2,000.
  const [first, second] = [formatVnd(step), formatVnd(2 * step)]
  // A configured admin fee keeps its row even when it comes to 0, so the owner learns that it
  // exists. A step of 0 drops the daily fee together with both of its notes.
  return (
    <Card className={styles.stack}>
      <CostRow label={t('Mỗi người nhận tối đa', 'Max per person')} amount={formatVnd(cost.perTester)} />
      <CostRow label={t(`Tiền chốt đủ (${participants} người)`, `Full escrow (${participants} people)`)} amount={formatVnd(cost.escrow)} />
      {(cost.adminFee > 0 || settings.feePercent > 0 || settings.feeFixed > 0) && (
        <CostRow label={t('Phí admin (không hoàn)', 'Admin fee (non-refundable)')} amount={formatVnd(cost.adminFee)} />
      )}
      {step > 0 && (
        <>
          <CostRow
            label={t(`Phí ngày (${cost.feeDays} ngày, không hoàn)`, `Daily fee (${cost.feeDays} days, non-refundable)`)}
            amount={formatVnd(cost.dayFee)}
          />
          <p className="body-small muted">
            {t(
              `${free} ngày đầu miễn phí, rồi ngày kế ${first}, kế nữa ${second}… Admin từ chối nhiệm vụ thì hoàn lại.`,
              `First ${free} days free, then ${first} for the next day, ${second} for the one after… Refunded if the admin rejects the mission.`,
            )}
          </p>
          {offset > 0 && (
            <p className="body-small muted">
              {t(
                `Phí ngày tính nối tiếp ${offset} ngày còn lại của nhiệm vụ chưa xong.`,
                `Daily fee continues after the ${offset} ${plural(offset, 'day', 'days')} left on your unfinished missions.`,
              )}
            </p>
          )}
        </>
      )}
      <Divider />
      <CostRow isTotal label={t('Cần chuyển để chốt đủ', 'Transfer for full escrow')} amount={formatVnd(cost.total)} />
      {balance > 0 && (
        <p className={`body-small ${styles.success}`}>
          {t(
            `Bạn có số dư ${formatVnd(balance)} — dùng được ở bước chốt.`,
            `You have a ${formatVnd(balance)} balance — usable at the escrow step.`,
          )}
        </p>
      )}
      <p className="body-small muted">
        {t(
          `Chốt không bắt buộc: chưa chốt vẫn chạy được, nhưng tester thấy thẻ đỏ "Chủ app chưa chốt". Bạn trả đủ cho tester (mỗi khoản trong ${ownerPayDays} ngày) thì admin hoàn lại tiền chốt; không trả thì admin dùng tiền chốt trả tester.`,
          `Escrow is optional: the mission runs without it, but testers see a red "No owner escrow" chip. Pay testers in full (each payment within ${ownerPayDays} days) and the admin refunds your escrow; if you don't, the admin pays testers from it.`,
        )}
      </p>
    </Card>
  )
}
