/*
 * Cards that help to get an app onto the phone: a notice for one that is marked as installed but
 * not found here, an invitation to sign in, and a picture button that leads to the store page. The
 * notice offers two answers: one adds the app's id to installedElsewhereApps, which the check for
 * a missing app takes into account, the other leaves the change to the caller. The cards hold no
 * state of their own.
 */
import { useAtomValue } from 'jotai'
import { MdArrowForward, MdLogin, MdPhonelinkErase } from 'react-icons/md'
import googlePlay from '../../assets/images/google_play.svg'
import { useScope } from '../../backend/scope.ts'
import { addToStringSet } from '../../core/formats.ts'
import { AppIcon } from '../../records/AppIcon.tsx'
import type { AppListing } from '../../records/appListing.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { ExpandableCard } from '../../ui/controls/ExpandableCard.tsx'
import { NoticeCard } from '../../ui/controls/NoticeCard.tsx'
import { tooltipProps } from '../../ui/controls/tooltip.ts'
import { useOpenExternalLink } from '../../ui/externalLink.ts'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { isMissingOnThisDevice } from '../today/todayApps.ts'
import styles from './InstallNotices.module.css'
import { installedElsewhereApps, installedHereProvider } from './testLaunch.ts'

interface MissingInstallNoticeProps {
  app: AppListing
  /**
   * While it is true, neither answer can be given.
   */
  busy: boolean
  /** Takes the installed mark back. */
  onUninstalled: () => void
}

/** For an app that the user has installed, as far as the server knows, and that this phone doesn't have. */
export function MissingInstallNotice({ app, busy, onUninstalled }: MissingInstallNoticeProps) {
  const t = useText()
  const scope = useScope()
  // A hook has to run on every render, so the condition sits in its argument: the app's own
  // package name is asked about only when the user has marked it as installed.
  const installed = useAtomValue(installedHereProvider(app.installedByMe ? app.packageName : ''))
  // Subscribed, so the notice is judged again as soon as its first button adds this app to the
  // set.
  const elsewhere = useAtomValue(installedElsewhereApps)
  // Stays below the hooks, whose number and order must be the same on each render.
  if (!isMissingOnThisDevice(app, installed, elsewhere)) return null
  return (
    <NoticeCard
      tone="attention" icon={<MdPhonelinkErase />}
      title={t(`Không thấy ${app.name} trên máy này. Bạn đã gỡ app?`, `${app.name} is not on this device. Did you uninstall it?`)}
      actions={(
        <>
          <Button
            kind="text" disabled={busy} onClick={() => scope.set(installedElsewhereApps, addToStringSet(elsewhere, app.id))}
          >
            {t('Cài ở máy khác', 'Installed on another device')}
          </Button>
          <Button kind="text" disabled={busy} onClick={onUninstalled}><b>{t('Đã gỡ', 'Uninstalled')}</b></Button>
        </>
      )}
    />
  )
}

/**
 * Has no condition of its own: whoever places it decides that the viewer is a guest.
 */
export function GuestTestingCard() {
  const t = useText()
  const { push } = useNavigation()
  return (
    <Card>
      <p className="title-medium">{t('Test không cần đăng nhập', 'Testing without an account')}</p>
      <p className={styles.text}>
        {t(
          'Bạn có thể join Google Group, cài app qua Play, dùng thử và nộp báo cáo thử ngay (0 điểm). Đăng nhập để nhận điểm theo chuỗi ngày.',
          'You can join the Google Group, install the app from Play, try it and submit a trial report right away (0 points). Sign in to earn streak points.',
        )}
      </p>
      <Button icon={<MdLogin />} onClick={() => void push('/login')}>{t('Đăng nhập để tính điểm', 'Sign in to earn points')}</Button>
    </Card>
  )
}

/** The way to the app by hand: its store page, drawn so that nobody has to read. */
export function InstallBackupCard({ app }: { app: AppListing }) {
  const t = useText()
  const openExternalLink = useOpenExternalLink()
  // The button holds only pictures, so this text serves as its name for screen readers and as its
  // tooltip.
  const label = t('Mở Play Store để cài app', 'Open the Play Store to install the app')
  // The card starts open while the app isn't marked as installed and closed once it is, when the
  // way to the store is rarely needed.
  return (
    <ExpandableCard title={t('Cách cài đặt (dự phòng)', 'How to install (backup)')} defaultOpen={!app.installedByMe}>
      <button
        type="button" aria-label={label} className={`pressable ${styles.way}`} {...tooltipProps(label)}
        onClick={() => void openExternalLink(app.playUrl)}
      >
        <span className={styles.store}><img src={googlePlay} alt="" /></span>
        <MdArrowForward />
        <AppIcon app={app} size={48} />
      </button>
    </ExpandableCard>
  )
}
