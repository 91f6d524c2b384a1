/*
 * Shows the server's settings in groups and saves each change by itself. The values arrive as
 * loose JSON, serverSettingGroups decides which keys can be edited, and a few more are listed
 * read-only at the end. A flag is saved as soon as it is switched; numbers and texts go through a
 * prompt, whose input is checked first. Both ways end in saveServerSetting, which marks that one
 * key as saving and then refreshes the sources that hold settings and the profile.
 */
import { phone } from '#phone'
import { useScope } from '../backend/scope.ts'
import { appSettingsRowProvider } from '../backend/serverSettings.ts'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { formatTimeAndDate } from '../core/formats.ts'
import { type JsonObject, parseDateTimeOrNull } from '../core/json.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { ProgressRing } from '../ui/controls/Progress.tsx'
import { showTextPromptDialog } from '../ui/controls/Prompts.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { SwitchTile } from '../ui/controls/Switch.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { updateServerSettings } from './adminCalls.ts'
import { AdminRefreshButton, AdminSectionTitle, RowsCard, showAdminConfirmDialog } from './adminParts.tsx'
import { adminSettingsProvider } from './adminSources.ts'
import { jsonAsText } from './adminTexts.ts'
import { type SettingKey, serverSettingGroups } from './settingGroups.ts'

/** The community's rules, each in force for everybody at once. */
export function ServerSettingsScreen() {
  const scope = useScope()
  const settings = useSource(adminSettingsProvider)
  return (
    <Page title="Admin: cấu hình" actions={<AdminRefreshButton onRefresh={() => scope.refresh(adminSettingsProvider)} />}>
      <AsyncView noRetry value={settings} loading={<SkeletonList count={8} leadingSize={24} />}>
        {(values) => <SettingsList values={values} />}
      </AsyncView>
    </Page>
  )
}

function SettingsList({ values }: { values: JsonObject }) {
  // Called once for the whole list, so the rows share one set of busy keys, and each row asks for
  // its own by setting.key.
  const { editServerSetting, saveServerSetting, isSaving } = useSettingChanges()
  return (
    <Content>
      <p className="body-small muted">
        Thay đổi có hiệu lực ngay cho mọi RPC/job (được ghi vào nhật ký admin). Cập nhật lần
        cuối: {formatTimeAndDate(parseDateTimeOrNull(jsonAsText(values.updated_at)))}.
      </p>
      {serverSettingGroups.map(({ title, keys }) => (
        <section key={title}>
          <AdminSectionTitle>{title}</AdminSectionTitle>
          <RowsCard rows={keys} keyOf={({ key }) => key}>
            {(setting) => (
              <ServerSettingRow
                setting={setting} value={values[setting.key]} saving={isSaving(setting.key)}
                onSwitch={(on) => void saveServerSetting(setting.key, on)} onEdit={() => void editServerSetting(setting, values[setting.key])}
              />
            )}
          </RowsCard>
        </section>
      ))}
      <AdminSectionTitle>Chỉ đọc</AdminSectionTitle>
      <RowsCard
        rows={[
          { title: 'admin_emails', value: jsonAsText(values.admin_emails) },
          { title: 'image_cloud_name / image_folder', value: `${jsonAsText(values.image_cloud_name)} / ${jsonAsText(values.image_folder)}` },
        ]}
      >
        {({ title, value }) => <ListTile title={title} subtitle={value} />}
      </RowsCard>
    </Content>
  )
}

interface ServerSettingRowProps {
  setting: SettingKey
  /**
   * As the server sent it, of no checked type; undefined when the answer lacks the key.
   */
  value: unknown
  saving: boolean
  onSwitch: (on: boolean) => void
  onEdit: () => void
}

function ServerSettingRow({ setting: { key, kind, label }, value, saving, onSwitch, onEdit }: ServerSettingRowProps) {
  const name = <span className="body-small">{key}</span>
  // Just a literal true counts as on, so the string 'true' shows a switch that is off. The switch
  // hands over its new position, which is saved without a prompt.
  if (kind === 'flag') return <SwitchTile title={label} subtitle={name} checked={value === true} disabled={saving} onChange={onSwitch} />
  return (
    <ListTile
      title={label} subtitle={name} onClick={saving ? undefined : onEdit}
      trailing={saving ? <ProgressRing size={20} stroke={2} label="Đang lưu" /> : <span className="accent">{shownValue(value) ?? '—'}</span>}
    />
  )
}

/**
 * null and undefined both become undefined, which the row shows as a dash and the prompt takes as
 * no initial text. 0 and false are values and go on to jsonAsText.
 */
const shownValue = (value: unknown): string | undefined => ((value ?? null) === null ? undefined : jsonAsText(value))

function useSettingChanges() {
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()

  async function saveServerSetting(key: string, value: number | boolean | string) {
    // The key names the busy action, and isSaving asks by the same key, so the other rows stay
    // usable meanwhile.
    await run(key, async () => {
      // Has to succeed first: a refusal or a lost connection skips the refreshes and the toast.
      await updateServerSettings(key, value)
      // None of the three refreshes is awaited, so the toast does not wait for the new values to
      // be read.
      void scope.refresh(adminSettingsProvider)
      void scope.refresh(appSettingsRowProvider)
      void scope.refresh(userProfileProvider)
      showToast(`Đã lưu ${key} = ${value}`)
    })
  }

  async function editServerSetting(setting: SettingKey, before: unknown) {
    const { key, kind, label } = setting
    const typed = await showTextPromptDialog(dialogs, {
      title: label, maxLength: 64, confirmLabel: 'Lưu', initialText: shownValue(before), keyboard: kind === 'number' ? 'numeric' : 'text',
      hint: kind === 'number' ? `${setting.minimum}–${setting.maximum}` : kind === 'text' ? setting.hint : '',
    })
    // A dismissed prompt and a blank input both end as '' and change nothing, so a text setting
    // cannot be emptied from here.
    const text = typed?.trim() ?? ''
    if (text === '') return
    if (kind === 'text') return saveServerSetting(key, text)
    // Takes digits with an optional sign: " 45 " was trimmed and passes, "4.5" is refused. The
    // minimum and maximum appear as a hint in the prompt and are not checked here.
    if (!/^[-+]?\d+$/.test(text)) return showToast('Phải là số nguyên', { error: true })
    const value = Number(text)
    // For every other key the left side is already true and no question is asked. When the
    // question about min_build is declined, nothing is saved.
    if (key !== 'min_build' || await isSureOfMinBuild(value)) await saveServerSetting(key, value)
  }

  /** Above this phone's own build, the demand to update would cover the console as well. */
  async function isSureOfMinBuild(minBuild: number): Promise<boolean> {
    // When the phone cannot tell its build, '?' turns into NaN below. No number is <= NaN, so the
    // administrator is asked rather than waved through.
    const { buildNumber } = await phone.packageInfo().catch(() => ({ buildNumber: '?' }))
    // On build 120 a minimum of 120 is saved without a question, while 121 asks first.
    return minBuild <= Number(buildNumber) || showAdminConfirmDialog(dialogs, 'Vẫn lưu', `Bắt buộc bản ${minBuild} trở lên?`, {
      destructive: true,
      message: `Máy này đang chạy bản ${buildNumber}: bạn cũng phải cập nhật mới mở lại được trang này.`,
    })
  }

  return { editServerSetting, saveServerSetting, isSaving: (key: string) => isBusy(key) }
}
