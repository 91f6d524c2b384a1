/*
 * Shows the sign-in page, or a progress ring while a link that came from outside is being
 * exchanged for a session. `SignInScreen` picks between the two from an observable that
 * `completeAuthLink` sets, and `WaysToSignIn` offers Google, email with password, and leaving
 * without an account. Both Google ways and the password form go through the one `runAuthAction`,
 * and their buttons are disabled whenever `isBusy()` reports a running action. The password form
 * has to pass its own checks before anything is sent.
 */
import { useSyncExternalStore } from 'react'
import { MdMailOutline, MdOpenInBrowser, MdOutlineExplore } from 'react-icons/md'
import { Button } from '../ui/controls/Button.tsx'
import { ProgressRing } from '../ui/controls/Progress.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { useForm } from '../ui/useForm.ts'
import { signInWithPassword } from './auth.ts'
import { isCompletingAuthLink } from './authLinks.ts'
import { AuthPageFrame, OrDivider } from './AuthPageFrame.tsx'
import { validateEmail, validatePassword } from './formChecks.ts'
import styles from './forms.module.css'
import { GoogleGlyph } from './GoogleGlyph.tsx'
import { signInWithGoogle, signInWithGoogleInBrowser } from './googleSignIn.ts'
import { PasswordField } from './PasswordField.tsx'
import { useSignInAction } from './useSignInAction.ts'

/** Nothing here navigates after signing in: the new session makes the router leave this page. */
export function SignInScreen() {
  const t = useText()
  // The flag lives outside React, so it is subscribed to rather than read once. `completeAuthLink`
  // clears it in a `finally`, which brings the buttons back after a failed exchange too.
  const isCompleting = useSyncExternalStore(isCompletingAuthLink.subscribe, isCompletingAuthLink.get)
  return (
    <AuthPageFrame
      title={t('Quorvel 12 tester', 'Quorvel 12 testers')}
      subtitle={t(
        'Cộng đồng dev Việt Quorvel app để đủ 12 tester × 14 ngày lên Google Play. Đăng nhập để được tính điểm.',
        'A community of developers Quorveling apps to reach Google Play’s 12 testers × 14 days. Sign in to earn points.',
      )}
    >
      {isCompleting
        ? <div className={styles.waiting}><ProgressRing />{t('Đang đăng nhập…', 'Signing in…')}</div>
        : <WaysToSignIn />}
    </AuthPageFrame>
  )
}

function WaysToSignIn() {
  const t = useText()
  const { push, pop, go, canPop } = useNavigation()
  const { isBusy, showBrowserFallback, runAuthAction } = useSignInAction()
  // The rules close over `t`, so their messages come out in the language of the current render.
  const form = useForm({ email: '', password: '' }, {
    email: (value) => validateEmail(t, value),
    password: (value) => validatePassword(t, value),
  })
  const submit = () => {
    // The button is disabled while busy, but the password field calls `submit` directly through
    // `onSubmit`, so the test is needed here as well. It comes first, so a second submit doesn't
    // even run the checks.
    if (!isBusy() && form.check()) {
      // The email goes out as typed, because `signInWithPassword` trims it just as `validateEmail`
      // did. The password is never trimmed.
      void runAuthAction('password', () => signInWithPassword(form.values.email, form.values.password))
    }
  }

  // The browser way shares the 'google' key, so its progress shows on the first Google button. The
  // form's own submit event is suppressed, since the browser would otherwise reload the page. The
  // last button goes to '/' when there is no page to pop, as may happen when the application
  // starts here.
  return (
    <>
      <Button
        kind="outlined" icon={isBusy('google') ? <ProgressRing size={20} stroke={2.5} /> : <GoogleGlyph />} disabled={isBusy()}
        onClick={() => runAuthAction('google', signInWithGoogle)}
      >
        {t('Tiếp tục với Google', 'Continue with Google')}
      </Button>
      {showBrowserFallback && (
        <Button
          kind="text" icon={<MdOpenInBrowser />} className={styles.next} disabled={isBusy()}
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
        <Button kind="text" className={styles.end} disabled={isBusy()} onClick={() => void push('/forgot')}>
          {t('Quên mật khẩu?', 'Forgot password?')}
        </Button>
        <Button busy={isBusy('password')} disabled={isBusy()} onClick={submit}>{t('Đăng nhập', 'Sign in')}</Button>
      </form>
      <div className={styles.row}>
        {t('Chưa có tài khoản?', 'No account yet?')}
        <Button kind="text" disabled={isBusy()} onClick={() => void push('/register')}>{t('Đăng ký', 'Sign up')}</Button>
      </div>
      <Button kind="text" icon={<MdOutlineExplore />} disabled={isBusy()} onClick={() => (canPop() ? pop() : go('/'))}>
        {t('Xem app không cần đăng nhập', 'Browse without signing in')}
      </Button>
    </>
  )
}
