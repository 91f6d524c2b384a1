/*
 * Reopens an app for testers and, when the server refuses because a fee is due, asks the owner to
 * accept that fee first. The hook tries the status change without a fee, reads the amounts out of
 * the refusal, shows them in the dialog and repeats the change with the agreed amount. The dialog
 * itself charges nothing; it only reports yes or no to its onClose. feeBreakdown supplies the
 * per-app list that explains the daily total.
 */
import { MdPayments } from 'react-icons/md'
import { ConfirmDialog } from '../../ui/controls/ConfirmDialog.tsx'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { plural } from '../../ui/strings/english.ts'
import { type Translate, useText } from '../../ui/strings.ts'
import { useIsMounted } from '../../ui/useIsMounted.ts'
import { isMultiAppFeeRefusal, type MultiAppFee, parseMultiAppFee, setAppStatus } from './appStatus.ts'
import styles from './dialogs.module.css'

/** Opens an app to testers, once its owner agreed to a fee that is due. False: the owner did not. */
export function useReopenAppWithFeeConfirm(): (appId: string) => Promise<boolean> {
  const dialogs = useDialogs()
  const isMounted = useIsMounted()
  return async function reopenAppWithFeeConfirm(appId) {
    try {
      // Tried without a fee first, because the refusal is what carries the figures for the dialog.
      // If nothing is refused, the owner is never asked.
      await setAppStatus(appId, 'active')
      return true
    } catch (error) {
      // Other errors go on to the caller unchanged. So does a fee refusal that arrives after the
      // component has gone, since no dialog should open from a screen the user has left.
      if (!isMultiAppFeeRefusal(error) || !isMounted()) throw error
      const fee = parseMultiAppFee(error.details)
      const agreed = await dialogs.open<boolean>((close) => <MultiAppFeeDialog fee={fee} onClose={close} />)
      // Anything but an explicit true counts as a no. Callers get false rather than an error, and
      // can stop quietly.
      if (agreed !== true) return false
      // Sends exactly the amount that the owner saw. This call runs inside the catch block, so a
      // second refusal is not asked about again but thrown to the caller.
      await setAppStatus(appId, 'active', fee.due)
      return true
    }
  }
}

/**
 * The position in the list gives the app its number, starting at 1, and a zero reads as free. For
 * example, [0, 5, 10] becomes "app 1: free · app 2: 5 pts · app 3: 10 pts" in English.
 */
function feeBreakdown(fees: readonly number[], t: Translate): string {
  return fees.map((fee, index) => {
    const app = `app ${index + 1}: `
    return app + (fee === 0 ? t('miễn phí', 'free') : t(`${fee}đ`, `${fee} pts`))
  }).join(' · ')
}

interface MultiAppFeeDialogProps {
  fee: MultiAppFee
  onClose: (agreed: boolean) => void
}

export function MultiAppFeeDialog({ fee, onClose }: MultiAppFeeDialogProps) {
  const t = useText()
  // due is what is taken now, while appFee and daily are per-day amounts. With due 0, the button
  // names no price and the text says today is already paid; with due 5, both name the 5 points.
  // The enrolment, minimum and shared-phone paragraphs each appear only when their own figures
  // call for them, such as accounts above 1.
  const { due, running, rank, appFee, daily, enrolled, balance, minPoints, active, accounts, devicePoints } = fee
  const breakdown = feeBreakdown(fee.fees, t)
  return (
    <ConfirmDialog
      icon={<MdPayments />} title={t('Phí chạy test nhiều app', 'Fee for testing several apps')} onClose={onClose}
      confirmLabel={due < 1
        ? t('Mở lại nhận tester', 'Resume accepting testers')
        : t(`Mở · trừ ${due} điểm`, `Open · pay ${due} pts`)}
      body={(
        <div className={styles.lines}>
          <p>
            {t(
              `Bạn đang chạy test ${running} app — app này là app thứ ${rank}, phí ${appFee} điểm/ngày.`,
              `You are testing ${running} ${plural(running, 'app', 'apps')} — this will be app #${rank}, fee ${appFee} pts/day.`,
            )}
          </p>
          <p>
            {t(
              `Tổng phí mỗi ngày cho ${rank} app: ${daily} điểm (${breakdown}).`,
              `Daily total for ${rank} apps: ${daily} pts (${breakdown}).`,
            )}
          </p>
          {!enrolled && running > 0 && (
            <p className={styles.strong}>
              {t(
                'Từ lần này, phí được tính cho mọi app đang chạy test từ app thứ hai trở đi.',
                'From now on the fee applies to every app you are testing, from the second app onwards.',
              )}
            </p>
          )}
          <p>
            {due < 1
              ? t(
                'Hôm nay bạn đã trả đủ — từ ngày mai trừ đầu mỗi ngày.',
                'Today is already paid — charged at the start of every day from tomorrow.',
              )
              : t(
                `Trừ ngay hôm nay: ${due} điểm (bạn đang có ${balance}), sau đó trừ đầu mỗi ngày.`,
                `Charged now for today: ${due} pts (you have ${balance}), then at the start of every day.`,
              )}
          </p>
          {minPoints > 0 && (
            <p>
              {t(
                `Có ${active} app đang nhận tester thì phải luôn có ít nhất ${minPoints} điểm.`,
                `With ${active} apps open for testers you must keep at least ${minPoints} pts at all times.`,
              )}
            </p>
          )}
          {accounts > 1 && (
            <p className={styles.strong}>
              {t(
                `Máy này có ${accounts} tài khoản nên số app, phí và điểm tối thiểu tính chung cả máy (các tài khoản có tổng ${devicePoints} điểm).`,
                `This phone has ${accounts} accounts, so app count, fees and minimum points are shared across the phone (${devicePoints} pts across the accounts).`,
              )}
            </p>
          )}
          <p className="body-small">
            {t(
              'Đầu ngày không đủ điểm → app mới nhất tự tạm dừng. Tạm dừng app trong ngày không được hoàn phí.',
              'Not enough points at the start of a day → your newest apps pause automatically. Pausing during the day is not refunded.',
            )}
          </p>
        </div>
      )}
    />
  )
}
