/*
 * Lets a member enter or change the bank account that receives payments. The saved account gives
 * the form its starting values; typing and the QR scan both write to that same form through
 * form.change. Saving checks the fields, asks for a confirmation if the details count as another
 * account, stores them, refreshes the sources that show them and leaves the page.
 */
import { MdAccountBalance, MdInfoOutline, MdOutlineSave } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { FoldingRows } from '../ui/controls/FoldingRows.tsx'
import { NoteLine } from '../ui/controls/NoteLine.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { SelectField } from '../ui/controls/SelectField.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useForm } from '../ui/useForm.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import { bankTable } from './banks.ts'
import {
  isAccountNumber, isOtherAccount, isVietnamesePhone, otherBank, type PayoutAccountFields, payoutAccountFieldsOf, payoutAccountOf,
} from './payoutAccountForm.ts'
import { PayoutAccountStatusCard } from './PayoutViews.tsx'
import { QrQuickFillCard, useQrQuickFill } from './QrQuickFillCard.tsx'
import { savePayoutAccount } from './vndCalls.ts'
import { myPayoutAccountProvider, myVndProvider } from './vndSources.ts'
import type { VndAccountStatus } from './vndSummary.ts'

/** The bank account into which owners pay the member. */
export function PayoutAccountScreen() {
  // The form is mounted only with a loaded account, because useForm takes its starting values from
  // it.
  const account = useSource(myPayoutAccountProvider)
  return (
    <Page title={useText()('Tài khoản nhận tiền', 'Payout account')}>
      <AsyncView value={account}>{(saved) => <Content gap={16}><PayoutAccountForm account={saved} /></Content>}</AsyncView>
    </Page>
  )
}

function PayoutAccountForm({ account }: { account: VndAccountStatus }) {
  const t = useText()
  const form = useForm(payoutAccountFieldsOf(account), {
    // The name is required only for a bank outside the list. For a listed bank its field is not
    // shown, so an error there could never be seen or put right.
    bankName: (text, { bank }) => (bank === otherBank && text.trim() === '' ? t('Nhập tên ngân hàng', 'Enter the bank name') : undefined),
    accountNo: (text) =>
      (isAccountNumber(text) ? undefined : t('Số tài khoản không hợp lệ (4–25 ký tự)', 'Invalid account number (4–25 characters)')),
    // Spaces alone count as empty.
    holder: (text) => (text.trim() === '' ? t('Nhập tên chủ tài khoản', 'Enter the account holder name') : undefined),
    phone: (text) => (isVietnamesePhone(text)
      ? undefined
      : t('Số điện thoại Việt Nam 10–11 số, vd 0912345678', 'Vietnamese phone number, 10–11 digits, e.g. 0912345678')),
  })
  const { save, isSaving } = useSavePayoutAccount(account, form)
  // Disabled while saving as well as while scanning, so a scan cannot be started that would change
  // the fields under a running save.
  const { scan, isScanning } = useQrQuickFill(form.change)
  // An empty string means no bank has been chosen. No rule above covers that, so the disabled Save
  // button is what prevents saving without a bank.
  const { bank } = form.values
  const days = account.stableDays
  // In the phone field the onChange has to come after the spread of form.field('phone'), or the
  // field's own handler would replace it. It keeps digits, plus, space, dot, hyphen and brackets,
  // so "0912.345.678x" becomes "0912.345.678"; whether that is a phone number is left to the rule.
  return (
    <>
      <PayoutAccountStatusCard account={account} />
      <QrQuickFillCard isScanning={isScanning} disabled={isScanning || isSaving} onScan={(source) => void scan(source)} />
      <SelectField
        icon={<MdAccountBalance />} label={t('Ngân hàng', 'Bank')} value={bank || undefined} onChange={(chosen) => form.change({ bank: chosen })}
        options={[...bankTable.map(({ bin, name }) => ({ value: bin, label: name })), { value: otherBank, label: t('Ngân hàng khác…', 'Other bank…') }]}
      />
      {bank === otherBank && (
        <FoldingRows unfolds>
          <TextField key="name" label={t('Tên ngân hàng', 'Bank name')} maxLength={120} counter={false} {...form.field('bankName')} />
        </FoldingRows>
      )}
      <TextField label={t('Số tài khoản', 'Account number')} maxLength={25} counter={false} {...form.field('accountNo')} />
      <TextField
        label={t('Tên chủ tài khoản', 'Account holder')} maxLength={80} counter={false} autoCapitalize="characters"
        helper={t('Ghi như trên app ngân hàng, vd NGUYEN VAN A', 'As shown in your banking app, e.g. NGUYEN VAN A')} {...form.field('holder')}
      />
      <TextField
        type="tel" label={t('Số điện thoại', 'Phone number')} maxLength={16} counter={false} {...form.field('phone')}
        onChange={(text) => form.change({ phone: text.replace(/[^0-9+ .\-()]/g, '') })}
      />
      <Card>
        <NoteLine icon={<MdInfoOutline />}>
          {t(
            `Đổi ngân hàng, số tài khoản, số điện thoại, tên chủ tài khoản hoặc tên hồ sơ thì ${days} ngày sau mới nhận được tiền; khoản đang đến hạn sẽ chờ lại từ đầu.`,
            `Changing the bank, account number, phone number, account holder name or your profile name means you can receive money only after ${days} days; payments already due wait again from the start.`,
          )}
        </NoteLine>
      </Card>
      <Button icon={<MdOutlineSave />} busy={isSaving} disabled={bank === ''} onClick={() => void save()}>{t('Lưu', 'Save')}</Button>
    </>
  )
}

/**
 * Derived from the hook itself, so the type follows when useForm changes what it returns.
 */
type Form = ReturnType<typeof useForm<PayoutAccountFields>>

function useSavePayoutAccount(account: VndAccountStatus, form: Form) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const { pop, canPop } = useNavigation()
  const { showToast } = useToast()
  const isMounted = useIsMounted()
  const { run, isBusy } = useBusyAction()
  const days = account.stableDays

  async function save(): Promise<void> {
    // Comes before the dialog, so nobody is asked to confirm details that cannot be saved yet.
    if (!form.check()) return
    // Only a change that restarts the waiting time needs the question; other edits go straight to
    // saving.
    if (isOtherAccount(account, form.values)) {
      const isSure = await dialogs.confirm({
        title: t('Đổi tài khoản nhận tiền?', 'Change payout account?'), confirmLabel: t('Vẫn đổi', 'Change anyway'),
        body: t(
          `Đổi rồi thì ${days} ngày nữa bạn mới nhận được tiền. Khoản nào đang đến hạn sẽ chuyển về chờ.`,
          `After the change you can only get paid in ${days} ${plural(days, 'day', 'days')}. Payments already due go back to waiting.`,
        ),
      })
      // The member may have left the page while the dialog was open. Nothing is saved then, even
      // after a yes.
      if (!isSure || !isMounted()) return
    }
    // Only the saving runs as a busy action. The dialog stays outside it, so the button does not
    // show as busy while the question is open.
    await run(async () => {
      const { payoutsReset: count } = await savePayoutAccount(payoutAccountOf(form.values))
      // Both refreshes come before the mounted check, because other pages read these sources too
      // and need the new account even if this one is gone. They are not awaited, so the toast does
      // not wait for them.
      void scope.refresh(myPayoutAccountProvider)
      void scope.refresh(myVndProvider)
      if (!isMounted()) return
      // With 0 payments reset the plain message is enough; with 2 it reads "2 due payments go back
      // to waiting".
      showToast(count < 1
        ? t('Đã lưu tài khoản nhận tiền', 'Payout account saved')
        : t(
          `Đã lưu. ${count} khoản đang đến hạn chuyển về chờ tài khoản ổn định.`,
          `Saved. ${count} due ${plural(count, 'payment goes', 'payments go')} back to waiting for a stable account.`,
        ))
      // A page opened directly has nothing to go back to, so it stays.
      if (canPop()) pop()
    })
  }

  return { save, isSaving: isBusy() }
}
