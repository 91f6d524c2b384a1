/*
 * Creates an account from a display name, an email and a password typed twice. `useForm` holds the
 * values and their rules, and `useAuthForm` wraps the request and supplies the busy state and the
 * submit handler. What `signUp` returns decides the end: true means a session exists and this page
 * does nothing more, false means the address must be confirmed first, so the user gets a message
 * and is taken back.
 */
import { MdMailOutline, MdPersonOutline } from 'react-icons/md'
import { Button } from '../ui/controls/Button.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { useForm } from '../ui/useForm.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import { signUp } from './auth.ts'
import { AuthPageFrame } from './AuthPageFrame.tsx'
import { validateDisplayName, validateEmail, validatePassword, validatePasswordMatch } from './formChecks.ts'
import styles from './forms.module.css'
import { PasswordField } from './PasswordField.tsx'
import { useAuthForm } from './useAuthForm.ts'

export function SignUpScreen() {
  const t = useText()
  const { showToast } = useToast()
  const { pop } = useNavigation()
  const isMounted = useIsMounted()
  // A rule receives the other values as its second argument, which is how `again` is compared with
  // the current password. With 'secret1' and 'secret2' the message appears under the second field.
  const form = useForm({ name: '', email: '', password: '', again: '' }, {
    name: (value) => validateDisplayName(t, value),
    email: (value) => validateEmail(t, value),
    password: (value) => validatePassword(t, value),
    again: (value, { password }) => validatePasswordMatch(t, value, password),
  })

  const { busy, submit } = useAuthForm(form, async () => {
    // `again` is left out because it serves the comparison alone and is never sent.
    const { name, email, password } = form.values
    // With a session the page closes by itself.
    if (await signUp(name, email, password) || !isMounted()) return
    // Reached when there is no session yet and the page is still shown. If the user had already
    // left, `pop` would close some other page. When `signUp` throws, neither the toast nor `pop`
    // runs, so the form stays open with its input.
    showToast(t(
      'Đã gửi email xác nhận. Mở hộp thư để kích hoạt rồi đăng nhập.',
      'Confirmation email sent. Open your inbox to activate, then sign in.',
    ))
    // Goes back to the page that opened this one.
    pop()
  })

  return (
    <AuthPageFrame
      compact
      title={t('Tạo tài khoản', 'Create account')}
      subtitle={t(
        'Tên hiển thị sẽ hiện với tester khác. Đổi tên lần đầu miễn phí, lần sau trừ điểm.',
        'Your display name is shown to other testers. The first rename is free; later ones cost points.',
      )}
    >
      <form className={styles.form} onSubmit={(event) => event.preventDefault()}>
        <TextField
          {...form.field('name')} label={t('Tên hiển thị', 'Display name')} icon={<MdPersonOutline />}
          maxLength={40} autoComplete="nickname" autoCapitalize="words" enterKeyHint="next"
        />
        <TextField
          {...form.field('email')} label="Email" icon={<MdMailOutline />} type="email" autoComplete="email" enterKeyHint="next"
        />
        <PasswordField {...form.field('password')} autoComplete="new-password" enterKeyHint="next" />
        <PasswordField
          {...form.field('again')} label={t('Nhập lại mật khẩu', 'Confirm password')} autoComplete="new-password"
          enterKeyHint="done" onSubmit={submit}
        />
        <Button busy={busy} className={styles.send} onClick={submit}>{t('Đăng ký', 'Sign up')}</Button>
      </form>
    </AuthPageFrame>
  )
}
