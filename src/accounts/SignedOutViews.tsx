/*
 * Provides what is shown while there is no member profile to display: an account tab with an
 * invitation, a narrow banner that leads to sign-in, and a loading view. None of the components
 * takes props or checks the session, so whoever renders them decides when each applies. Their
 * buttons and the rules tile just push a route, and the result of `push` is deliberately not
 * awaited.
 */
import { MdChevronRight, MdLogin, MdMenuBook, MdPersonAddAlt, MdPersonOutline } from 'react-icons/md'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { Divider } from '../ui/controls/Divider.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { Content } from '../ui/controls/Page.tsx'
import { ProgressRing } from '../ui/controls/Progress.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { AppLogoMark } from './AuthPageFrame.tsx'
import { AppearanceTile, LanguageTile } from './SettingsTiles.tsx'
import styles from './SignedOutViews.module.css'

/** The account tab of whoever has no account yet. */
export function SignedOutCard() {
  // Rules, appearance and language stay reachable from here, so they don't depend on having an
  // account.
  const t = useText()
  const { push } = useNavigation()
  return (
    <Content>
      <div className={styles.invitation}>
        <AppLogoMark size={72} />
        <h2>{t('Chưa đăng nhập', 'Not signed in')}</h2>
        <p>
          {t(
            'Tạo tài khoản miễn phí để đăng app của bạn và nhận điểm khi test. Không đăng nhập vẫn cài và nộp báo cáo thử được, nhưng 0 điểm.',
            'Create a free account to add your app and earn points for testing. Without signing in you can still install and submit trial reports, but for 0 points.',
          )}
        </p>
        <Button icon={<MdLogin />} onClick={() => void push('/login')}>{t('Đăng nhập', 'Sign in')}</Button>
        <Button kind="outlined" icon={<MdPersonAddAlt />} onClick={() => void push('/register')}>{t('Đăng ký', 'Sign up')}</Button>
      </div>
      <Card flush>
        <ListTile
          icon={<MdMenuBook />} title={t('Luật chơi & câu hỏi thường gặp', 'Rules & FAQ')}
          trailing={<MdChevronRight />} onClick={() => void push('/rules')}
        />
        <Divider />
        <AppearanceTile />
        <Divider />
        <LanguageTile />
      </Card>
    </Content>
  )
}

export function SignInToPostBanner() {
  const t = useText()
  const { push } = useNavigation()
  // The whole banner is one native button, so it takes keyboard focus and activation without extra
  // code. The explicit type keeps it from submitting a form it might be placed in.
  return (
    <button type="button" className={styles.banner} onClick={() => void push('/login')}>
      <MdPersonOutline />
      <span className="two-lines">{t('Đăng nhập để đăng app của bạn', 'Sign in to post your app')}</span>
      <MdChevronRight />
    </button>
  )
}

/**
 * There is no time limit or retry in here: the view stays for as long as its parent renders it.
 */
export function ProfileLoadingView() {
  const t = useText()
  return (
    <div className={styles.loading}>
      <AppLogoMark size={80} />
      <ProgressRing />
      {t('Đang tải hồ sơ…', 'Loading profile…')}
    </div>
  )
}
