/*
 * Collects everything that the limits of a new mission depend on, then lets an owner fill in the
 * form and send it. The outer component waits for settings, minimum reward, day offset and profile
 * and hands them down as one means object. The inner one keeps the typed wishes and derives the
 * form from them and the means on each render. Fields, cost card, payment check and submission all
 * read that derived form, so what is shown is also what is charged and sent.
 */
import { useAtomValue } from 'jotai'
import type { ReactNode } from 'react'
import { MdAddTask } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { appSettingsRowProvider } from '../backend/serverSettings.ts'
import { useSource } from '../backend/source.ts'
import { type UserProfile, userProfileProvider } from '../backend/userProfile.ts'
import { SlotUsageBanner } from '../catalogue/SlotUsageBanner.tsx'
import { areGemsOff, hasGem, type PerkSlotQuota } from '../core/balances.ts'
import { GemCostNotice } from '../points/GemCostNotice.tsx'
import { QuotaGateLine } from '../quota/QuotaNotices.tsx'
import { appDetailProvider, perkSlotQuotaProvider } from '../records/appSources.ts'
import { Button } from '../ui/controls/Button.tsx'
import { ErrorRetryPanel } from '../ui/controls/ErrorRetryPanel.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { Spinner } from '../ui/controls/Progress.tsx'
import { useText } from '../ui/strings.ts'
import { useForm } from '../ui/useForm.ts'
import { useAbPicking } from './AbImageTiles.tsx'
import type { Mission } from './mission.ts'
import { MissionCostCard } from './MissionCostCard.tsx'
import { type MissionMeans, missionCharge, normaliseMissionForm } from './missionCost.ts'
import { checkMissionTitle, initMissionForm, type MissionForm } from './missionForm.ts'
import { MissionFormFields } from './MissionFormFields.tsx'
import { missionSettingsProvider } from './missionSettings.ts'
import { missionDayOffsetProvider, missionMinRewardPerDayProvider } from './missionSources.ts'
import styles from './NewMissionScreen.module.css'
import { useSubmitNewMission } from './useSubmitNewMission.tsx'

interface NewMissionScreenProps {
  appId: string
  /** One to create again. */
  earlier: Mission | undefined
  /** Leads to missions that this form doesn't create. */
  otherKinds: ReactNode
}

/** Where an owner hires testers for a bigger job on one app, for points. */
export function NewMissionScreen({ appId, earlier, otherKinds }: NewMissionScreenProps) {
  const t = useText()
  const scope = useScope()
  const { data: settings, error } = useAtomValue(missionSettingsProvider)
  // This value and the day offset are later compared with undefined, not tested for truthiness, so
  // a loaded 0 counts as known and doesn't hold the form back.
  const minRewardPerDay = useSource(missionMinRewardPerDayProvider).data
  const dayOffset = useSource(missionDayOffsetProvider).data?.points
  const { data: profile, error: profileError } = useSource(userProfileProvider)
  // Settings come first: without them only their own error counts. Once they are there, a profile
  // error counts only while no profile is at hand, so a failed refresh doesn't replace a form that
  // can still be shown. No failure and no data means the spinner.
  const failure = settings ? !profile && profileError : error
  // Either source may be the one that failed, so both are refreshed. The results come back through
  // the hooks above, which is why the promises are dropped.
  const retry = () => {
    void scope.refresh(appSettingsRowProvider)
    void scope.refresh(userProfileProvider)
  }
  return (
    <Page title={t('Tạo nhiệm vụ', 'New mission')}>
      {/* Not before all is known: a copied mission would shrink to what an owner without stars and points may do. */}
      {settings && profile && minRewardPerDay !== undefined && dayOffset !== undefined
        ? (
          <NewMissionForm
            appId={appId} earlier={earlier} otherKinds={otherKinds} profile={profile}
            means={{ settings, minRewardPerDay, dayOffset, points: profile.points, stars: profile.playStars }}
          />
        )
        : failure
          ? <ErrorRetryPanel error={failure} onRetry={retry} />
          : <Spinner />}
    </Page>
  )
}

interface NewMissionFormProps extends NewMissionScreenProps {
  profile: UserProfile
  /**
   * Its points and stars are taken from the same profile that is passed beside it; keep the two
   * from one snapshot.
   */
  means: MissionMeans
}

function NewMissionForm({ appId, earlier, otherKinds, profile, means }: NewMissionFormProps) {
  const t = useText()
  const appName = useSource(appDetailProvider(appId)).data?.name
  // Not waited for, like the app name above: the banner stays away and the button isn't held back
  // until a quota arrives.
  const quota = useSource(perkSlotQuotaProvider).data
  // The wishes may exceed what the means allow. On an edit they are replaced by the normalised
  // values plus the change: if 50 was typed and 20 is shown, editing another field stores 20.
  const { values: wishes, change, field, check } = useForm(initMissionForm(t, earlier), { title: checkMissionTitle(t) })
  // Not kept in state, so new means after a refresh take effect on the next render.
  const form: MissionForm = normaliseMissionForm(wishes, means)
  const picking = useAbPicking()
  const { submitNewMission, isBusy } = useSubmitNewMission(appId, form, means, profile.gems)
  const { charged, needed } = missionCharge(form, means)
  // The balance must cover the larger amount. With 300 charged and 500 needed, 400 points are too
  // few, while exactly 500 are enough.
  const canPay = means.points >= Math.max(needed, charged)
  const { settings } = means
  return (
    <Content className={styles.form}>
      <h2 className="title-medium">{appName ?? '…'}</h2>
      {otherKinds}
      <MissionFormFields
        form={form} means={means} busy={isBusy} titleError={field('title').error} picking={picking}
        // The other numbers stay as they were shown.
        change={(changes) => change((old) => ({ ...normaliseMissionForm(old, means), ...changes }))}
      />
      <MissionCostCard form={form} means={means} />
      {quota && <SlotUsageBanner quota={quota} use="mission" />}
      <QuotaGateLine action="mission" />
      {profile.gems && !areGemsOff(profile.gems) && <GemCostNotice gems={profile.gems} />}
      <Button
        icon={<MdAddTask />} busy={isBusy} disabled={!canPay || !hasSlot(quota) || !hasGem(profile.gems) || picking.isPreparing}
        onClick={() => { if (check()) void submitNewMission() }}
      >
        {t('Tạo nhiệm vụ', 'New mission')}
      </Button>
      <p className="body-small muted">
        {t(
          `Chủ app có ${settings.reviewHours} giờ để xác nhận mỗi lần tester nộp; quá hạn hệ thống tự xác nhận thành công. Chỉ tester đã có báo cáo hợp lệ trong ${settings.eligibleDays} ngày gần đây mới tham gia được.`,
          `You have ${settings.reviewHours}h to confirm each submission; after that the system confirms it automatically. Only testers with a valid report in the last ${settings.eligibleDays} days can join.`,
        )}
      </p>
    </Content>
  )
}

/**
 * An unknown quota, or one without a slot limit, blocks nothing. Otherwise one slot must be left:
 * 2 used of 3 passes, 3 of 3 doesn't.
 */
const hasSlot = (quota: PerkSlotQuota | undefined): boolean => quota?.slots === undefined || quota.used < quota.slots
