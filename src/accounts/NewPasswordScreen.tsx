/*
 * Lets the user who came through a recovery link choose a new password, typed twice. Saving
 * updates the password, confirms it with a toast and leaves; choosing to do it later leaves at
 * once. Both ways out go through the same function, which ends the pending recovery.
 */
import { passwordRecoveryPending } from '../backend/session.ts'
import { Button } from '../ui/controls/Button.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { useForm } from '../ui/useForm.ts'
import { updatePassword } from './auth.ts'
import { AuthPageFrame } from './AuthPageFrame.tsx'
import { validatePassword, validatePasswordMatch } from './formChecks.ts'
import styles from './forms.module.css'
import { PasswordField } from './PasswordField.tsx'
import { useAuthForm } from './useAuthForm.ts'

/** Where a recovery link holds the user until there is a new password, or the user wants it later. */
export function NewPasswordScreen() {
  const t = useText()
  const { showToast } = useToast()
  const { go } = useNavigation()
  const form = useForm({ password: '', again: '' }, {
    password: (value) => validatePassword(t, value),
    // The repeat is compared with the password among the form's current values, which useForm
    // passes as the second argument.
    again: (value, { password }) => validatePasswordMatch(t, value, password),
  })
  // The flag is cleared before the move, so whatever reads it on the way to '/' already finds the
  // recovery ended.
  const leave = () => {
    passwordRecoveryPending.set(false)
    go('/')
  }
  // A rejected update skips both the toast and leave, so the recovery stays pending and the user
  // can try again here.
  const { busy, submit } = useAuthForm(form, async () => {
    await updatePassword(form.values.password)
    showToast(t('Đã đổi mật khẩu', 'Password changed'))
    leave()
  })

  return (
    <AuthPageFrame title={t('Đặt mật khẩu mới', 'Set a new password')}>
      <form className={styles.form} onSubmit={(event) => event.preventDefault()}>
        <PasswordField
          {...form.field('password')} label={t('Mật khẩu mới', 'New password')} autoComplete="new-password" enterKeyHint="next"
        />
        <PasswordField
          {...form.field('again')} label={t('Nhập lại mật khẩu mới', 'Confirm new password')} autoComplete="new-password"
          enterKeyHint="done" onSubmit={submit}
        />
        <Button busy={busy} className={styles.send} onClick={submit}>{t('Lưu mật khẩu', 'Save password')}</Button>
        <Button kind="text" disabled={busy} onClick={leave}>{t('Để sau', 'Later')}</Button>
      </form>
    </AuthPageFrame>
  )
}
