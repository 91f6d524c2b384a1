import { MdKey, MdPersonOutline } from 'react-icons/md'
import { TextField } from '../../ui/controls/TextField.tsx'
import { useText } from '../../ui/strings.ts'
import styles from './AppForm.module.css'
import type { AppFormSection } from './formFields.ts'

export function TestAccountSection({ field }: AppFormSection) {
  const t = useText()
  return (
    <section className={styles.section}>
      <TestAccountHeading />
      <TextField
        {...field('testUsername')} label={t('Tên đăng nhập', 'Username')} icon={<MdPersonOutline />} maxLength={100}
        autoComplete="off" enterKeyHint="next"
      />
      <TextField
        {...field('testPassword')} label={t('Mật khẩu', 'Password')} icon={<MdKey />} maxLength={100} autoComplete="off"
        enterKeyHint="next"
        helper={t(
          'App không cần đăng nhập thì bỏ trống. Chỉ nhập tài khoản thử, tester nào cũng thấy.',
          'Leave blank if the app needs no sign-in. Use a throwaway account: every tester can see it.',
        )}
      />
    </section>
  )
}

function TestAccountHeading() {
  const t = useText()
  return (
    <h2 className="title-medium">
      {t('Tài khoản test ', 'Test account: ')}
      <span className={styles.required}>{t('bắt buộc', 'required')}</span>
      {t(' nếu app cần đăng nhập', ' if the app needs sign-in')}
    </h2>
  )
}

export function TesterNotesSection({ field }: AppFormSection) {
  const t = useText()
  return (
    <section className={styles.section}>
      <h2 className="title-medium">{t('Ghi chú cho tester', 'Notes for testers')}</h2>
      <TextField
        {...field('notes')} label={t('Ghi chú (tùy chọn)', 'Notes (optional)')} multiline rows={4} maxLength={1000}
        hint={t(
          'App làm gì, mục đích\nCách dùng, màn nào nên thử…', 'What the app does, its purpose\nHow to use it, which screens to try…',
        )}
        helper={t('Tester sẽ đọc phần này ở trang chi tiết app.', 'Testers read this on the app details page.')}
      />
    </section>
  )
}
