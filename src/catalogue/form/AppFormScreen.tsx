import { useState } from 'react'
import { MdOutlineGroups, MdPublish, MdSave } from 'react-icons/md'
import { communityGroupEmail } from '../../backend/config.ts'
import { useSource } from '../../backend/source.ts'
import type { PerkSlotQuota } from '../../core/balances.ts'
import { QuotaGateLine } from '../../quota/QuotaNotices.tsx'
import { appDetailProvider, perkSlotQuotaProvider } from '../../records/appSources.ts'
import { AsyncView } from '../../ui/controls/AsyncView.tsx'
import { Button } from '../../ui/controls/Button.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { FoldingRows } from '../../ui/controls/FoldingRows.tsx'
import { Content, Page } from '../../ui/controls/Page.tsx'
import { Spinner } from '../../ui/controls/Progress.tsx'
import { useFaultFocus } from '../../ui/focus.ts'
import { useText } from '../../ui/strings.ts'
import { OwnerOnlyView } from '../OwnerOnlyView.tsx'
import { SlotUsageBanner } from '../SlotUsageBanner.tsx'
import styles from './AppForm.module.css'
import { appFormErrors, type AppFormState, initAppFormState, prefillFromApp } from './appFormState.ts'
import { AppInfoSection } from './AppInfoSection.tsx'
import type { AppFormSection } from './formFields.ts'
import { saveAppForm } from './saveAppForm.ts'
import { StoreLinkSection } from './StoreLinkSection.tsx'
import { onPackageChanged, onStoreLinkChanged } from './storeLookup.ts'
import { TestAccountSection, TesterNotesSection } from './TesterSections.tsx'
import { useAppForm } from './useAppForm.tsx'

/** Where an owner posts an app for testing or, with its id, edits one. */
export function AppFormScreen({ appId }: { appId?: string }) {
  const t = useText()
  return (
    <Page title={appId === undefined ? t('Đăng app của tôi', 'Add my app') : t('Sửa app', 'Edit app')}>
      {appId === undefined ? <NewAppForm /> : <EditAppForm appId={appId} />}
    </Page>
  )
}

function EditAppForm({ appId }: { appId: string }) {
  const app = useSource(appDetailProvider(appId))
  const [isCurrent, setIsCurrent] = useState(false)
  // While the app is read again, the form would begin with what an edit a moment ago has replaced, and save it back.
  if (!isCurrent && !app.isFetching) setIsCurrent(true)
  if (!isCurrent) return <Spinner />
  return (
    <AsyncView value={app}>
      {(loaded) => (loaded.isOwner ? <FormView appId={appId} initial={() => prefillFromApp(loaded)} /> : <OwnerOnlyView />)}
    </AsyncView>
  )
}

function NewAppForm() {
  const quota = useSource(perkSlotQuotaProvider).data
  return <FormView initial={() => initAppFormState} quota={quota} />
}

interface FormViewProps {
  appId?: string
  initial: () => AppFormState
  quota?: PerkSlotQuota | undefined
}

function FormView({ appId, initial, quota }: FormViewProps) {
  const t = useText()
  const { form, state } = useAppForm(appId, initial)
  /** The form as it was when saving was last tried: what was wrong then shows until it is changed. */
  const [tried, setTried] = useState<AppFormState>()
  const place = useFaultFocus<HTMLFormElement>(tried)

  const field: AppFormSection['field'] = (name) => {
    const error = tried?.[name] === state[name] ? appFormErrors(tried)[name] : undefined
    return {
      value: state[name],
      onChange(value) {
        if (name === 'link') onStoreLinkChanged(form, value)
        else if (name === 'packageName') onPackageChanged(form, value)
        else form.change({ [name]: value })
      },
      error: error && t(...error),
      disabled: state.isSaving,
    }
  }

  function save() {
    // A new object also when nothing has changed: each try leads to the fault.
    setTried({ ...state })
    if (Object.keys(appFormErrors(state)).length === 0) void saveAppForm(form)
  }

  const isNew = appId === undefined
  const hasNoSlot = quota?.slots !== undefined && quota.apps >= quota.freeApps && quota.used >= quota.slots
  const section = { form, state, field }
  return (
    <Content>
      <form ref={place} className={styles.form} onSubmit={(event) => event.preventDefault()}>
        {isNew && <NewAppNotices quota={quota} />}
        <StoreLinkSection {...section} />
        <AppInfoSection {...section} />
        <TestAccountSection {...section} />
        <TesterNotesSection {...section} />
        <Button icon={isNew ? <MdPublish /> : <MdSave />} busy={state.isSaving} disabled={hasNoSlot} onClick={save}>
          {isNew ? t('Đăng app', 'Add app') : t('Lưu thay đổi', 'Save changes')}
        </Button>
      </form>
    </Content>
  )
}

/** What has to be done in the store first, and whether one more app is possible today. */
function NewAppNotices({ quota }: { quota: PerkSlotQuota | undefined }) {
  const t = useText()
  return (
    <div className={styles.section}>
      <Card className={styles.notice}>
        <MdOutlineGroups />
        <p>
          {t(
            `Trước khi đăng: trên Play Console → Testing → Closed testing → Testers, thêm Google Group ${communityGroupEmail} rồi phát hành bản test. Tester chỉ tải được app khi group đã được thêm.`,
            `Before adding: in Play Console → Testing → Closed testing → Testers, add the Google Group ${communityGroupEmail} and publish a test build. Testers can only download the app once the group is added.`,
          )}
        </p>
      </Card>
      <FoldingRows unfolds>
        {quota && quota.apps >= quota.freeApps && <SlotUsageBanner quota={quota} use="app" />}
        {quota && quota.apps > 0 && <QuotaGateLine action="newApp" />}
      </FoldingRows>
    </div>
  )
}
