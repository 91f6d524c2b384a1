/*
 * Loads the paid mission settings, then shows the form an owner fills in and sends for approval.
 * FormView keeps the values in useForm; the cards get them as `form` and pass edits back through
 * `change`. Pressing send counts a try, checks the title and the tester requirements, and asks for
 * confirmation only when both pass. Conditions without a field error of their own, such as the
 * terms tick or a block, keep the button disabled instead. A requirements fault also gives that
 * card a new key, so it starts afresh.
 */
import { useState } from 'react'
import { MdBlock, MdInfoOutline, MdPauseCircle, MdSend } from 'react-icons/md'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { areGemsOff, hasGem } from '../core/balances.ts'
import { useAbPicking } from '../missions/AbImageTiles.tsx'
import type { Mission } from '../missions/mission.ts'
import { checkMissionTitle } from '../missions/missionForm.ts'
import { GemCostNotice } from '../points/GemCostNotice.tsx'
import { appDetailProvider } from '../records/appSources.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { Button } from '../ui/controls/Button.tsx'
import { Checkbox } from '../ui/controls/Checkbox.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { WarningCard } from '../ui/controls/WarningCard.tsx'
import { useFaultFocus } from '../ui/focus.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { useForm } from '../ui/useForm.ts'
import { isPaidConsolation, isPaidReward } from './paidMissionCost.ts'
import { PaidMissionCostCard } from './PaidMissionCostCard.tsx'
import { PaidMissionFields } from './PaidMissionFields.tsx'
import { hasAllowedRequirements, parseIntField, type PaidMissionForm, prefillFromMission } from './paidMissionForm.ts'
import styles from './PaidMissionForm.module.css'
import { PaidRequirementFields } from './PaidRequirementFields.tsx'
import { useSubmitPaidMission } from './useSubmitPaidMission.tsx'
import { showVndHowItWorks } from './VndHowItWorksDialog.tsx'
import { vndBugReportLink } from './vndLinks.ts'
import { myVndProvider, type VndMissionSettings, vndMissionSettingsProvider } from './vndSources.ts'

interface PaidMissionFormScreenProps {
  appId: string
  /** One to create again. */
  earlier: Mission | undefined
}

/** Where an owner hires testers for money. */
export function PaidMissionFormScreen(props: PaidMissionFormScreenProps) {
  // The settings are awaited here, outside FormView, because prefillFromMission needs them for the
  // form's starting values.
  const settings = useSource(vndMissionSettingsProvider)
  return (
    <Page palette="escrow" title={useText()('Nhiệm vụ trả tiền', 'Paid mission')}>
      <AsyncView value={settings}>{(known) => <FormView {...props} settings={known} />}</AsyncView>
    </Page>
  )
}

/**
 * Mounted once the settings are known. With an earlier mission the form starts from it, but the
 * terms begin unticked, so the owner has to agree again for the new mission.
 */
function FormView({ appId, earlier, settings }: PaidMissionFormScreenProps & { settings: VndMissionSettings }) {
  const t = useText()
  const dialogs = useDialogs()
  // The title is the only value with a rule here, so check() covers just that. Amounts are judged
  // by hasValidAmounts and tester requirements by hasAllowedRequirements.
  const { values: form, change, field, check } = useForm(prefillFromMission(t, settings, earlier), { title: checkMissionTitle(t) })
  const picking = useAbPicking()
  const [terms, setTerms] = useState(false)
  // Goes up with every press of send, even one that passes, so useFaultFocus gets a changed value
  // when the same fault is met twice in a row.
  const [tries, setTries] = useState(0)
  /** The last try to send that found a fault among the requirements. Their card begins anew with it: open. */
  const [keptBack, setKeptBack] = useState(0)
  const fields = useFaultFocus<HTMLDivElement>(tries)
  const appName = useSource(appDetailProvider(appId)).data?.name
  const gems = useSource(userProfileProvider).data?.gems
  // A block shows only once the data is there. While it loads, blockedAt reads as undefined and
  // the owner counts as not blocked.
  const isBlocked = useSource(myVndProvider).data?.blockedAt !== undefined
  const { confirmCreatePaidMission, isBusy } = useSubmitPaidMission(appId, form, settings, gems)
  const { ownerPayDays, accountStableDays, confirmDays } = settings
  // The title and the tester requirements are left out on purpose of this test: send() has to run
  // for their faults to be shown, and a disabled button would never get there.
  const canSend = settings.enabled && !isBlocked && hasGem(gems) && hasValidAmounts(form, settings) && terms && !picking.isPreparing

  function send() {
    // Worked out before the branches because both the card's key and the decision to go on depend
    // on it.
    const areAllowed = hasAllowedRequirements(form)
    setTries(tries + 1)
    // `tries` is still this render's value, so both states get the same number. On a first press
    // with a requirement too high, tries and keptBack both become 1; the card's key goes from 0 to
    // 1 and React mounts it anew. A press without such a fault leaves the key, and so the card's
    // open or folded state, alone.
    if (!areAllowed) setKeptBack(tries + 1)
    // check() stands first so that it runs even when the requirements fail; the other way round, a
    // title error would stay hidden until the requirements were right.
    if (check() && areAllowed) void confirmCreatePaidMission()
  }

  return (
    <Content ref={fields} className={styles.form}>
      <h2 className="title-medium">{appName ?? '…'}</h2>
      <p className="body-small muted">
        {t(
          `Bài được duyệt thì bạn tự chuyển khoản cho tester trong ${ownerPayDays} ngày. Admin duyệt rồi nhiệm vụ mới mở cho tester.`,
          `When a report is accepted, you transfer the money to the tester yourself within ${ownerPayDays} days. The mission opens to testers after admin approval.`,
        )}
      </p>
      {!settings.enabled && (
        <WarningCard icon={<MdPauseCircle />}>{t('Nhiệm vụ trả tiền đang tạm tắt', 'Paid missions are temporarily off')}</WarningCard>
      )}
      {isBlocked && <BlockedNotice />}
      <PaidMissionFields form={form} settings={settings} busy={isBusy} titleError={field('title').error} picking={picking} change={change} />
      <PaidRequirementFields key={keptBack} form={form} change={change} />
      <PaidMissionCostCard form={form} settings={settings} />
      {gems && !areGemsOff(gems) && <GemCostNotice gems={gems} />}
      <div>
        <Checkbox
          checked={terms} onChange={setTerms}
          label={t(
            'Tôi đồng ý: khi có tranh chấp, quyết định của admin là quyết định cuối cùng.',
            "I agree: in any dispute, the admin's decision is final.",
          )}
        />
        <Button
          kind="text" icon={<MdInfoOutline />}
          onClick={() => void showVndHowItWorks(dialogs, { stableDays: accountStableDays, payDays: ownerPayDays, confirmDays })}
        >
          {t('Tiền VND hoạt động ra sao', 'How VND payments work')}
        </Button>
      </div>
      <Button icon={<MdSend />} busy={isBusy} disabled={!canSend} onClick={send}>{t('Gửi admin duyệt', 'Send for approval')}</Button>
      <p className="body-small muted">
        {!areGemsOff(gems) && t(
          'Tạo nhiệm vụ tốn 1 ngọc (admin từ chối hoặc bạn hủy trước khi duyệt thì được hoàn). Tester tham gia phải cọc ngọc theo số bạn chọn (ít nhất 1). ',
          'Creating a mission costs 1 gem (refunded if the admin rejects it or you cancel before approval). Testers must stake the number of gems you choose (at least 1) to join. ',
        )}
        {t(
          'Chủ app không trả tester sẽ bị chặn tạo nhiệm vụ trả tiền.', 'Owners who do not pay testers are blocked from creating paid missions.',
        )}
      </p>
    </Content>
  )
}

/**
 * Whether the typed amounts may be offered. Feeds canSend, so it runs again on each render as the
 * owner types.
 */
function hasValidAmounts({ kind, reward, rewardLose, rewardDraw }: PaidMissionForm, settings: VndMissionSettings): boolean {
  const [win = 0, lose = 0, draw = 0] = [reward, rewardLose, rewardDraw].map(parseIntField)
  // The amounts for losing and for a draw count only for an 'ab' mission; for other kinds their
  // text is ignored. Both are measured against the winning reward, so editing the reward alone can
  // make them valid or invalid.
  return isPaidReward(settings, win) && (kind !== 'ab' || (isPaidConsolation(lose, win) && isPaidConsolation(draw, win)))
}

function BlockedNotice() {
  const t = useText()
  const { push } = useNavigation()
  // A block without a stated reason still gets a complete sentence, with a dash in the reason's
  // place.
  const reason = useSource(myVndProvider).data?.blockedReason ?? '—'
  const askAdmin = () => void push(vndBugReportLink(t(
    'Mình bị chặn tạo nhiệm vụ trả tiền, nhờ admin kiểm tra giúp.', 'I am blocked from creating paid missions, please check.',
  )))
  return (
    <WarningCard icon={<MdBlock />}>
      {t('Bạn đang bị chặn tạo nhiệm vụ trả tiền', "You can't create paid missions")}{'. '}
      {t(`Lý do: ${reason}. Liên hệ admin để được mở lại.`, `Reason: ${reason}. Contact an admin to be unblocked.`)}
      <span className={styles.noticeAction}><Button kind="text" onClick={askAdmin}>{t('Liên hệ admin', 'Contact admin')}</Button></span>
    </WarningCard>
  )
}
