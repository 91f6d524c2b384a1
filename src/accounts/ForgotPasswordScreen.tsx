/*
 * Asks for an email address and sends a password reset link to it. The form and the confirmation
 * share one page frame, and isSent chooses between them. Submitting from the keyboard and pressing
 * the button both run the same submit function from useAuthForm.
 */
import { useState } from 'react'
import { MdMailOutline, MdMarkEmailRead } from 'react-icons/md'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { useText } from '../ui/strings.ts'
import { useForm } from '../ui/useForm.ts'
import { sendPasswordReset } from './auth.ts'
import { AuthPageFrame } from './AuthPageFrame.tsx'
import { validateEmail } from './formChecks.ts'
import styles from './forms.module.css'
import { useAuthForm } from './useAuthForm.ts'

export function ForgotPasswordScreen() {
  const t = useText()
  const form = useForm({ email: '' }, { email: (value) => validateEmail(t, value) })
  // Trimmed once here, so the address that is sent and the one shown in the confirmation are the
  // same, whatever spaces stand around the typed value.
  const email = form.values.email.trim()
  const [isSent, setIsSent] = useState(false)
  // The confirmation depends on the request: if sendPasswordReset rejects, the next line is not
  // reached and the form stays with its input, ready for another attempt.
  const { busy, submit } = useAuthForm(form, async () => {
    await sendPasswordReset(email)
    setIsSent(true)
  })

  return (
    <AuthPageFrame
      compact
      title={t('Quên mật khẩu', 'Forgot password')}
      subtitle={t(
        'Nhập email đã đăng ký. Chúng tôi sẽ gửi link để đặt lại mật khẩu — mở link trên chính điện thoại này.',
        'Enter your registered email. We will send a reset link — open it on this same phone.',
      )}
    >
      {isSent
        ? (
          <Card className={styles.sent}>
            <MdMarkEmailRead />
            <p role="status">
              {t(`Đã gửi tới ${email}. Kiểm tra cả thư mục Spam.`, `Sent to ${email}. Check your Spam folder too.`)}
            </p>
          </Card>
        )
        : (
          <form className={styles.form} onSubmit={(event) => event.preventDefault()}>
            <TextField
              {...form.field('email')} label="Email" icon={<MdMailOutline />} type="email" autoComplete="email"
              enterKeyHint="send" onSubmit={submit}
            />
            <Button busy={busy} className={styles.send} onClick={submit}>{t('Gửi link đặt lại', 'Send reset link')}</Button>
          </form>
        )}
    </AuthPageFrame>
  )
}
