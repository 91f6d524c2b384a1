import { MdApps, MdTag } from 'react-icons/md'
import { Button } from '../../ui/controls/Button.tsx'
import { TextField } from '../../ui/controls/TextField.tsx'
import { useText } from '../../ui/strings.ts'
import styles from './AppForm.module.css'
import { longestName } from './appFormState.ts'
import type { AppFormSection } from './formFields.ts'
import { IconSection } from './IconSection.tsx'

export function AppInfoSection(section: AppFormSection) {
  const t = useText()
  const { field } = section
  return (
    <section className={styles.section}>
      <h2 className="title-medium">{t('Thông tin app', 'App info')}</h2>
      <TextField
        {...field('packageName')} label="Package name" hint="com.congty.tenapp" icon={<MdTag />} autoComplete="off"
        enterKeyHint="next"
        helper={t('Tự lấy từ link. Giống applicationId trong Play Console.', 'Taken from the link. Same as applicationId in Play Console.')}
      />
      <TextField
        {...field('name')} label={t('Tên app (tùy chọn)', 'App name (optional)')} icon={<MdApps />} maxLength={longestName}
        autoComplete="off" enterKeyHint="next"
        helper={t(
          'Để trống cũng được: khi bạn cài app lên máy này rồi mở nó trong "App của tôi", app tự lấy tên + icon điền vào. Bot tester cũng điền sau ≤ 1 tiếng.',
          'You can leave it blank: once you install the app on this device and open it under "My apps", the name and icon are filled in automatically. The tester bot also fills them in within about an hour.',
        )}
      />
      <StoreNameLine {...section} />
      <IconSection {...section} />
    </section>
  )
}

/** The store may know the app under another name. */
function StoreNameLine({ form, state: { storeName, name, isSaving } }: AppFormSection) {
  const t = useText()
  if (storeName === undefined || storeName.trim() === '' || storeName === name.trim()) return null
  return (
    <div className={styles.storeName}>
      <span>{t('Tên trên Play: ', 'Name on Play: ')}{storeName}</span>
      <Button kind="text" disabled={isSaving} onClick={() => form.change({ name: storeName })}>
        {t('Dùng tên này', 'Use this name')}
      </Button>
    </div>
  )
}
