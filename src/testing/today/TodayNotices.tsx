/*
 * Holds the lines and cards that tell the user about the state of the Today tab: how fresh the
 * list is, what a guest can do, and that the Google Group still has to be confirmed. The freshness
 * line reads the bundle behind the list itself and may draw nothing. The two cards don't check
 * whether they apply; `TodayLists` decides that before it shows them, and their actions lead to
 * the login and onboarding pages.
 */
import { clsx } from 'clsx'
import { MdCloudOff, MdGroups, MdLogin, MdPersonOutline } from 'react-icons/md'
import { useSource } from '../../backend/source.ts'
import { formatTime, formatTimeDayMonth } from '../../core/formats.ts'
import { todayBundleProvider } from '../../records/todayBundle.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { NoticeCard } from '../../ui/controls/NoticeCard.tsx'
import { ProgressRing } from '../../ui/controls/Progress.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import styles from './TodayNotices.module.css'

/**
 * Compares calendar days in local time, not hours. A copy written at 23:50 and looked at 20
 * minutes later already shows its day and month.
 */
const timeText = (time: Date): string =>
  (time.toDateString() === new Date().toDateString() ? formatTime(time) : formatTimeDayMonth(time))

/** Whether the list is the phone's copy, and how old it is. */
export function TodayFreshnessLine() {
  const t = useText()
  const { data, error, isFetching } = useSource(todayBundleProvider)
  const origin = data?.origin
  if (!origin) return null
  // A copy that is neither offline nor failed counts as updating even when no fetch is running
  // yet, so the offline text doesn't flash up beforehand. A new fetch also hides an earlier error
  // until it ends.
  if (isFetching || (!origin.offline && error === undefined)) {
    return <p className={clsx(styles.freshness, styles.updating)}><ProgressRing size={14} stroke={2} />{t('Đang cập nhật…', 'Updating…')}</p>
  }
  const time = timeText(origin.writtenAt)
  return (
    <p className={styles.freshness}>
      <MdCloudOff />
      <span>
        {t(
          `Mất mạng, đang xem bản lúc ${time} — kéo xuống để thử lại`,
          `Offline, showing data from ${time} — pull down to retry`,
        )}
      </span>
    </p>
  )
}

export function GuestTodayBanner() {
  const t = useText()
  const { push } = useNavigation()
  return (
    <NoticeCard
      icon={<MdPersonOutline />} title={t('Bạn đang xem với tư cách khách', 'You are browsing as a guest')}
      action={(
        <Button kind="text" icon={<MdLogin />} className={styles.signIn} onClick={() => void push('/login')}>
          {t('Đăng nhập', 'Sign in')}
        </Button>
      )}
    >
      {t(
        'Test các app: cài đặt và test thử thoải mái. Đăng nhập để đăng app của bạn và cùng những người khác test for test.',
        'Test apps: install and try them freely. Sign in to post your own app and test for test with other developers.',
      )}
    </NoticeCard>
  )
}

export function GoogleGroupNotice() {
  const t = useText()
  const { push } = useNavigation()
  return (
    <NoticeCard
      tone="attention" icon={<MdGroups />} onClick={() => void push('/onboarding')}
      title={t('Chưa xác nhận join Google Group', 'Google Group membership not confirmed')}
    >
      {t(
        'Bạn chỉ tải được app của người khác khi email của bạn nằm trong group.',
        'You can only download others’ apps once your email is in the group.',
      )}
    </NoticeCard>
  )
}
