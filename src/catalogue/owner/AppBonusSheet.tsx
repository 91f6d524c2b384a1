/*
 * Shows the sheet in which an owner turns an app's daily tester bonus on or off. The app's state
 * picks one of two bodies: a running bonus can be stopped, otherwise two number fields set up a
 * new one. Both share the frame, the cost lines and the rules, and both send their change through
 * useBonusAction, which refreshes the affected data and closes the sheet. Costs are worked out
 * again on each render from the numbers, the fee settings and the owner's balance.
 */
import { type ReactNode, useState } from 'react'
import {
  MdAccountBalanceWallet, MdCardGiftcard, MdErrorOutline, MdInfoOutline, MdPauseCircleOutline, MdPeople, MdReceiptLong,
  MdStopCircle,
} from 'react-icons/md'
import { refreshSections } from '../../backend/refresh.ts'
import { useScope } from '../../backend/scope.ts'
import { useSource } from '../../backend/source.ts'
import { userProfileProvider } from '../../backend/userProfile.ts'
import { QuotaGateLine } from '../../quota/QuotaNotices.tsx'
import type { AppListing } from '../../records/appListing.ts'
import { isInTestingGroup, paysBonus } from '../../records/appRules.ts'
import { appFeeSettingsProvider, parseAppFeeSettings, perkSlotQuotaProvider } from '../../records/appSources.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { DialogBody } from '../../ui/controls/DialogBody.tsx'
import type { Dialogs } from '../../ui/controls/dialogs.tsx'
import { NoteLine } from '../../ui/controls/NoteLine.tsx'
import { TextField } from '../../ui/controls/TextField.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { type Translate, useText } from '../../ui/strings.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'
import { usePerkLimitError } from '../perkLimits.tsx'
import { SlotUsageBanner } from '../SlotUsageBanner.tsx'
import styles from './bonus.module.css'
import { bonusDailyFee, isBonusValid, minimumBonusBalance, setAppBonus, stopAppBonus } from './bonus.ts'

/**
 * The promise carries no result: the sheet refreshes the data itself, so a caller has nothing to
 * act on.
 */
export const showAppBonusSheet = (dialogs: Dialogs, app: AppListing): Promise<void> =>
  dialogs.openSheet<void>((close) => <AppBonusSheet app={app} onClose={() => close()} />)

/**
 * Expects an app whose bonus is on and doesn't check it; the callers do so with paysBonus. With 10
 * points, 14 testers and 3 paid it reads "On: +10 pts × 14 testers/day · paid today 3/14".
 */
export function bonusRunningText(t: Translate, { bonusPoints, bonusMaxUsers, bonusGivenToday }: AppListing): string {
  return t(
    `Đang bật: +${bonusPoints} điểm × ${bonusMaxUsers} người/ngày · hôm nay đã trả ${bonusGivenToday}/${bonusMaxUsers}`,
    `On: +${bonusPoints} pts × ${bonusMaxUsers} testers/day · paid today ${bonusGivenToday}/${bonusMaxUsers}`,
  )
}

interface AppBonusSheetProps {
  app: AppListing
  onClose: () => void
}

/**
 * The two bodies are separate components, so the field state and the slot quota source exist just
 * for a new bonus.
 */
const AppBonusSheet = (props: AppBonusSheetProps) =>
  paysBonus(props.app) ? <RunningBonus {...props} /> : <NewBonus {...props} />

/** Runs what turns the bonus on or off, then closes the sheet; after a failure it stays. */
function useBonusAction({ app, onClose }: AppBonusSheetProps) {
  const scope = useScope()
  const showPerkLimitError = usePerkLimitError()
  // A failed action ends up here, where the error is shown as one about the bonus perk.
  const { run, isBusy } = useBusyAction((error) => showPerkLimitError(error, 'bonus'))
  // The order matters: a rejected action skips the refresh and the closing, so the typed numbers
  // survive for another try. The refresh comes before onClose because the points, the app's bonus
  // and today's list may all have changed.
  const runBonusAction = (action: () => Promise<void>) => void run(async () => {
    await action()
    refreshSections(scope, ['today', 'profile', 'myApps'], app.id)
    onClose()
  })
  return { busy: isBusy(), runBonusAction }
}

function RunningBonus(props: AppBonusSheetProps) {
  const { app } = props
  const t = useText()
  const { showToast } = useToast()
  const { busy, runBonusAction } = useBonusAction(props)
  // Uses the saved numbers of the running bonus with the current fees and balance. A balance that
  // is too low turns its line red here but doesn't block stopping.
  const costs = useBonusCosts(app.bonusPoints ?? 0, app.bonusMaxUsers ?? 0)
  async function stopBonus() {
    await stopAppBonus(app.id)
    showToast(t('Đã dừng thưởng thêm', 'Bonus stopped'))
  }
  return (
    <BonusSheetBody
      action={(
        <Button icon={<MdStopCircle />} busy={busy} onClick={() => runBonusAction(stopBonus)}>
          {t('Dừng thưởng', 'Stop bonus')}
        </Button>
      )}
    >
      <p className={styles.running}>{bonusRunningText(t, app)}</p>
      <BonusCosts {...costs} />
      <BonusRules />
    </BonusSheetBody>
  )
}

function NewBonus(props: AppBonusSheetProps) {
  const { app } = props
  const t = useText()
  const { showToast } = useToast()
  const { busy, runBonusAction } = useBonusAction(props)
  // Fields start from the numbers saved with the app, or from 10 and 14 when there are none. They
  // are kept as text so that a field can be emptied while typing; later changes of the app don't
  // overwrite them.
  const [pointsText, setPointsText] = useState(String(app.bonusPoints ?? 10))
  const [testersText, setTestersText] = useState(String(app.bonusMaxUsers ?? 14))
  const quota = useSource(perkSlotQuotaProvider).data
  // The fields hold digits or nothing, so Number can't give NaN here. An empty field becomes 0,
  // which is below the stated minimum of 1.
  const costs = useBonusCosts(Number(pointsText), Number(testersText))
  const { points, testers, fee } = costs
  const isValid = isBonusValid(points, testers)
  // Besides disabling the button, this locks both fields and shows the note on Pool mode; the
  // other conditions leave the fields open, since different numbers may meet them.
  const isEligible = app.status === 'active' && app.mode === 'pool' && !isInTestingGroup(app)
  // A quota that hasn't loaded, or one without a slot limit, counts as free, so it doesn't block
  // the button. With 2 slots, 2 used gives false and 1 used gives true.
  const hasFreeSlot = quota?.slots === undefined || quota.used < quota.slots
  async function turnOnBonus() {
    // The toast names the points that were charged, which can be less than the fee on the button:
    // as the rules below say, turning the bonus on again on the same day charges the difference.
    const charged = await setAppBonus(app.id, points, testers)
    showToast(t(`Đã bật thưởng thêm (trừ ${charged} điểm phí)`, `Bonus turned on (${charged} pts fee charged)`))
  }
  return (
    <BonusSheetBody
      action={(
        <Button
          icon={<MdCardGiftcard />} busy={busy} disabled={!isEligible || !isValid || !costs.hasEnough || !hasFreeSlot}
          onClick={() => runBonusAction(turnOnBonus)}
        >
          {t(`Bật thưởng · phí ${fee} điểm`, `Turn on · fee ${fee} pts`)}
        </Button>
      )}
    >
      <div className={styles.fields}>
        <NumberField
          label={t('Điểm thưởng mỗi người / ngày', 'Bonus points per tester / day')}
          value={pointsText} disabled={busy || !isEligible} onChange={setPointsText}
        />
        <NumberField
          label={t('Số người tối đa nhận thưởng / ngày', 'Max rewarded testers / day')}
          value={testersText} disabled={busy || !isEligible} onChange={setTestersText}
        />
      </div>
      {isValid
        ? <BonusCosts {...costs} />
        : (
          <NoteLine color="var(--error)" icon={<MdErrorOutline />}>
            {t('Điểm thưởng và số người phải từ 1 đến 100', 'Bonus points and tester count must be between 1 and 100')}
          </NoteLine>
        )}
      <BonusRules />
      {!isEligible && (
        <NoteLine color="var(--error)" icon={<MdPauseCircleOutline />}>
          {t(
            'Chỉ bật được khi app đang nhận tester ở chế độ Pool.',
            'Only available while the app is accepting testers in Pool mode.',
          )}
        </NoteLine>
      )}
      {quota && <SlotUsageBanner quota={quota} use="bonus" />}
      <QuotaGateLine action="bonus" />
    </BonusSheetBody>
  )
}

interface NumberFieldProps {
  label: string
  value: string
  disabled: boolean
  /**
   * Receives the text after cleaning: non-digits are removed, then it is cut to three characters,
   * so "1a2-34" arrives as "123". That leaves room for 100 but also lets 999 through, which is why
   * the range is still checked by the caller.
   */
  onChange: (digits: string) => void
}

/** Half as wide as the sheet, so its label needs lines of its own. */
const NumberField = ({ label, value, disabled, onChange }: NumberFieldProps) => (
  <label className="body-small">
    {label}
    <TextField
      inputMode="numeric" enterKeyHint="done" value={value} disabled={disabled}
      onChange={(text) => onChange(text.replaceAll(/\D/g, '').slice(0, 3))}
    />
  </label>
)

/**
 * The frame common to both bodies: the caller supplies the one action button and the lines under
 * the general explanation.
 */
function BonusSheetBody({ action, children }: { action: ReactNode; children: ReactNode }) {
  const t = useText()
  return (
    <DialogBody
      icon={<MdCardGiftcard className={styles.gold} />} title={t('Boa cho người test', 'Bonus reward for testers')}
      actions={action}
    >
      <div className={styles.lines}>
        <p>
          {t(
            'Mỗi ngày, những người đầu tiên nộp báo cáo hợp lệ cho app được cộng thêm điểm, trừ thẳng từ điểm của bạn. Từ người vượt số tối đa trở đi không được thưởng. Báo cáo bị từ chối → điểm được hoàn lại cho bạn.',
            'Every day, the first testers who submit a valid report for the app get extra points, paid straight from your points. Testers beyond the slot limit get nothing extra. If a report is rejected, the points come back to you.',
          )}
        </p>
        {children}
      </div>
    </DialogBody>
  )
}

/**
 * Gives its inputs back along with the results, so that the whole object can be spread into
 * BonusCosts and the button and the cost lines work from the same figures.
 */
function useBonusCosts(points: number, testers: number) {
  // Until the settings have loaded, the values that parseAppFeeSettings gives without input are
  // used, so a fee can be shown right away.
  const fees = useSource(appFeeSettingsProvider).data ?? parseAppFeeSettings()
  // Without a loaded profile the balance is 0, so hasEnough stays false for any minimum above 0
  // and the bonus can't be turned on yet.
  const balance = useSource(userProfileProvider).data?.points ?? 0
  const minimum = minimumBonusBalance(points, testers, fees)
  return { points, testers, fees, balance, minimum, fee: bonusDailyFee(points, testers, fees), hasEnough: balance >= minimum }
}

/**
 * Takes its props from the hook's return type, so the two can't drift apart. For 10 points and 14
 * testers the first line shows 140 points a day, the most that can be paid out; the fee is listed
 * apart from it.
 */
function BonusCosts({ points, testers, fees, balance, minimum, fee, hasEnough }: ReturnType<typeof useBonusCosts>) {
  const t = useText()
  const { bonusFeeFixed, bonusFeePercent } = fees
  return (
    <>
      <NoteLine icon={<MdPeople />}>
        {t(`Trả tối đa cho người test: ${points * testers} điểm/ngày`, `Max paid to testers: ${points * testers} pts/day`)}
      </NoteLine>
      <NoteLine icon={<MdReceiptLong />}>
        {t(
          `Phí hệ thống: ${fee} điểm/ngày (${bonusFeeFixed} điểm cố định + ${bonusFeePercent}% tổng thưởng) — thu ngay khi bật và đầu mỗi ngày, dù có người test hay không.`,
          `System fee: ${fee} pts/day (${bonusFeeFixed} fixed + ${bonusFeePercent}% of the total bonus) — charged when you turn it on and at the start of every day, whether or not anyone tests.`,
        )}
      </NoteLine>
      <NoteLine color={hasEnough ? undefined : 'var(--error)'} icon={<MdAccountBalanceWallet />}>
        {t(`Cần có tối thiểu ${minimum} điểm · bạn đang có ${balance}`, `You need at least ${minimum} points · you have ${balance}`)}
      </NoteLine>
    </>
  )
}

function BonusRules() {
  const t = useText()
  return (
    <NoteLine icon={<MdInfoOutline />}>
      {t(
        'Đầu ngày không đủ điểm tối thiểu → thưởng tự dừng. Muốn sửa chỉ số: dừng rồi bật lại (bật lại trong ngày chỉ thu phần phí chênh lệch).',
        'If you are below the minimum at the start of a day, the bonus stops automatically. To change the numbers: stop, then turn it on again (turning it back on the same day only charges the fee difference).',
      )}
    </NoteLine>
  )
}
