/*
 * Lays out the guest's home as an app bar, two tabs and a navigation bar, all driven by one tab
 * state. Taps in the navigation bar pass through useTabTaps, while "back" sets the state directly.
 * The sign-in button, by contrast, opens a separate page on top of this one.
 */
import { useState } from 'react'
import { MdLogin, MdOutlineToday, MdPerson, MdPersonOutline, MdToday } from 'react-icons/md'
import { SignedOutCard, SignInToPostBanner } from '../accounts/SignedOutViews.tsx'
import { useSomeNameGlows } from '../points/glowNames.ts'
import { TodayTab } from '../testing/today/TodayTab.tsx'
import { AppBar } from '../ui/controls/AppBar.tsx'
import { Button } from '../ui/controls/Button.tsx'
import { NavigationBar } from '../ui/controls/NavigationBar.tsx'
import { Page } from '../ui/controls/Page.tsx'
import { ScrollerTopContext } from '../ui/controls/Scroller.tsx'
import { GlowPhaseScope } from '../ui/effects/GlowPhaseScope.tsx'
import { useBackHandler, useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import styles from './HomeShell.module.css'
import { LazyTabStack } from './LazyTabStack.tsx'
import { ScrollToTopTitle } from './ScrollToTopTitle.tsx'
import { useTabTaps } from './tabTaps.ts'

/** The home of whoever has no account: today's apps to browse, and the way to an account. */
export function GuestHomeShell() {
  const t = useText()
  const { push } = useNavigation()
  // Kept in the component, so a newly mounted shell starts on today's tab.
  const [tab, setTab] = useState<'today' | 'account'>('today')
  const tapTab = useTabTaps(tab, setTab)
  const someNameGlows = useSomeNameGlows()
  // Active only away from today's tab: there "back" returns to it, and on today's tab this handler
  // stays out of the way.
  useBackHandler(tab !== 'today', () => setTab('today'))
  // Both names are used twice, in the app bar's title and in the navigation bar, so they are
  // translated once here.
  const today = t('Hôm nay', 'Today')
  const account = t('Tài khoản', 'Account')
  // Only today's title is wrapped for scrolling to the top; the account title is plain text. The
  // sign-in banner reaches the list through ScrollerTopContext, so it is drawn by a scroller
  // inside the tab and not by this shell.
  return (
    <div className={styles.shell}>
      <AppBar
        back={false}
        title={tab === 'today' ? <ScrollToTopTitle>{today}</ScrollToTopTitle> : account}
        actions={
          <Button kind="text" icon={<MdLogin size={18} />} onClick={() => void push('/login')}>{t('Đăng nhập', 'Sign in')}</Button>
        }
      />
      <LazyTabStack
        selected={tab} eager
        tabs={{
          today: (
            <ScrollerTopContext value={<SignInToPostBanner />}>
              <GlowPhaseScope enabled={someNameGlows}><TodayTab /></GlowPhaseScope>
            </ScrollerTopContext>
          ),
          account: <Page><SignedOutCard /></Page>,
        }}
      />
      <NavigationBar
        label={t('Trang chính', 'Home')}
        value={tab}
        onChange={tapTab}
        items={[
          { value: 'today', label: today, icon: <MdOutlineToday />, selectedIcon: <MdToday /> },
          { value: 'account', label: account, icon: <MdPersonOutline />, selectedIcon: <MdPerson /> },
        ]}
      />
    </div>
  )
}
