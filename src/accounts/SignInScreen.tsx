import { useAtomValue } from 'jotai'
import { useState } from 'react'
import { MdMailOutline, MdOpenInBrowser, MdOutlineExplore } from 'react-icons/md'
import { remoteAppSettingsProvider } from '../backend/serverSettings.ts'
import { AuthFailure } from '../core/failures.ts'
import { Button } from '../ui/controls/Button.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { signInWithPassword } from './auth.ts'
import { AuthPageFrame, OrDivider } from './AuthPageFrame.tsx'
import { validateEmail, validatePassword } from './formChecks.ts'
import styles from './forms.module.css'
import { GoogleGlyph } from './GoogleGlyph.tsx'
import { signInWithGoogle, signInWithGoogleInBrowser } from './googleSignIn.ts'
import { PasswordField } from './PasswordField.tsx'
import { useAuthErrorToast } from './useAuthErrorToast.ts'
import { useForm } from './useForm.ts'

/** Nothing here navigates after signing in: the new session makes the router leave this page. */
export function SignInScreen() {
  const t = useText()
  const { push, pop, go, canPop } = useNavigation()
  const { busy, showBrowserFallback, runAuthAction } = useAuthAction()
  const form = useForm({ email: '', password: '' }, {
    email: (value) => validateEmail(t, value),
    password: (value) => validatePassword(t, value),
  })
  const isBusy = busy !== undefined
  const submit = () => {
    if (!isBusy && form.check()) {
      void runAuthAction('password', () => signInWithPassword(form.values.email, form.values.password))
    }
  }

  return (
    <AuthPageFrame
      title={t('Quorvel 12 tester', 'Quorvel 12 testers')}
      subtitle={t(
        'Cộng đồng dev Việt Quorvel app để đủ 12 tester × 14 ngày lên Google Play. Đăng nhập để được tính điểm.',
        'A community of developers Quorveling apps to reach Google Play’s 12 testers × 14 days. Sign in to earn points.',
      )}
    >
      <Button
        kind="outlined" icon={<GoogleGlyph />} busy={busy === 'google'} disabled={isBusy}
        onClick={() => runAuthAction('google', signInWithGoogle)}
      >
        {t('Tiếp tục với Google', 'Continue with Google')}
      </Button>
      {showBrowserFallback && (
        <Button
          kind="text" icon={<MdOpenInBrowser />} disabled={isBusy}
          onClick={() => runAuthAction('google', signInWithGoogleInBrowser)}
        >
          {t('Đăng nhập Google qua trình duyệt', 'Sign in with Google via browser')}
        </Button>
      )}
      <OrDivider />
      <form className={styles.form} onSubmit={(event) => event.preventDefault()}>
        <TextField
          {...form.field('email')} label="Email" icon={<MdMailOutline />} type="email" autoComplete="email" enterKeyHint="next"
        />
        <PasswordField
          {...form.field('password')} autoComplete="current-password" enterKeyHint="done" onSubmit={submit}
        />
        <Button kind="text" className={styles.end} disabled={isBusy} onClick={() => void push('/forgot')}>
          {t('Quên mật khẩu?', 'Forgot password?')}
        </Button>
        <Button busy={busy === 'password'} disabled={isBusy} onClick={submit}>{t('Đăng nhập', 'Sign in')}</Button>
      </form>
      <div className={styles.row}>
        {t('Chưa có tài khoản?', 'No account yet?')}
        <Button kind="text" disabled={isBusy} onClick={() => void push('/register')}>{t('Đăng ký', 'Sign up')}</Button>
      </div>
      <Button kind="text" icon={<MdOutlineExplore />} disabled={isBusy} onClick={() => (canPop() ? pop() : go('/'))}>
        {t('Xem app không cần đăng nhập', 'Browse without signing in')}
      </Button>
    </AuthPageFrame>
  )
}

type AuthActionKind = 'google' | 'password'

/** Runs one way of signing in at a time, and offers the browser when Google's own picker lets the user down. */
function useAuthAction() {
  const t = useText()
  const { showToast } = useToast()
  const showAuthError = useAuthErrorToast()
  const isOffered = useAtomValue(remoteAppSettingsProvider).data?.oauthFallback === true
  const [isNeeded, setIsNeeded] = useState(false)
  const [busy, setBusy] = useState<AuthActionKind>()

  async function runAuthAction(kind: AuthActionKind, action: () => Promise<void>) {
    setBusy(kind)
    try {
      await action()
    } catch (error) {
      const failure = error instanceof AuthFailure ? error : undefined
      const wasCanceled = failure?.silent === true && failure.code === 'googleCanceled'
      if (failure?.browserFallback || failure?.code === 'googleNotReady' || failure?.code === 'googleOther' || wasCanceled) {
        setIsNeeded(true)
      }
      if (wasCanceled) {
        showToast(t(
          'Google chưa hoàn tất đăng nhập. Nếu bạn không tự hủy, thử "Đăng nhập Google qua trình duyệt" bên dưới.',
          'Google did not finish signing in. If you did not cancel it yourself, try "Sign in with Google via browser" below.',
        ))
      } else if (!failure?.silent) showAuthError(error)
    } finally {
      setBusy(undefined)
    }
  }
  return { busy, showBrowserFallback: isOffered || isNeeded, runAuthAction }
}
