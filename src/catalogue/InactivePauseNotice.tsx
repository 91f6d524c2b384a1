/*
 * Explains to owners why their app is paused and offers the one next step that fits. Owners who
 * can't reopen yet are sent to the Today tab to test other apps; those who can are offered the
 * resume button, provided the caller supplies a handler. The notice changes nothing itself.
 */
import { clsx } from 'clsx'
import { MdBedtime, MdOutlineCalendarToday, MdPlayArrow } from 'react-icons/md'
import { Button } from '../ui/controls/Button.tsx'
import { useText } from '../ui/strings.ts'
import { useOpenHomeTab } from '../ui/useOpenHomeTab.ts'
import styles from './InactivePauseNotice.module.css'

interface InactivePauseNoticeProps {
  /** The owner has tested again since. */
  canReopen: boolean
  /**
   * Without this, the button leads to Today even when canReopen is true, though the text still
   * speaks of reopening.
   */
  onResume?: () => void
  /**
   * Disables the resume button only; going to Today stays possible while something runs.
   */
  busy: boolean
  /**
   * Drops the title with its icon and uses small text, for places that already make clear what the
   * notice is about.
   */
  compact?: boolean
}

/** For an app that is paused because its owner stopped testing. */
export function InactivePauseNotice({ canReopen, onResume, busy, compact = false }: InactivePauseNoticeProps) {
  const t = useText()
  const openHomeTab = useOpenHomeTab()
  return (
    <div className={clsx(styles.notice, compact && styles.compact)}>
      {!compact && (
        <p className={styles.title}>
          <MdBedtime />
          {t('App tạm dừng vì bạn không hoạt động', 'App paused: you’ve been inactive')}
        </p>
      )}
      <p className={compact ? 'body-small' : undefined}>
        {canReopen
          ? t(
            'Bạn đã nộp báo cáo — bấm "Mở lại nhận tester" để app quay lại tab Hôm nay.',
            'You’ve submitted a report — tap "Reopen for testers" to bring the app back to Today.',
          )
          : t(
            'Tạm dừng vì bạn ít hoạt động. Hãy trở lại quorvel cho những người khác, rồi bấm nút "Mở lại". App của bạn sẽ hiện ra để người khác nhìn thấy và test app của bạn.',
            'Paused because you’ve been less active. Come back and quorvel for others, then tap "Reopen". Your app will show up again so others can see and test it.',
          )}
      </p>
      {canReopen && onResume
        ? (
          <Button icon={<MdPlayArrow />} wide={false} disabled={busy} className={styles.button} onClick={onResume}>
            {t('Mở lại nhận tester', 'Resume accepting testers')}
          </Button>
        )
        : (
          <Button icon={<MdOutlineCalendarToday />} wide={false} className={styles.button} onClick={() => openHomeTab('today')}>
            {t('Đi test app khác', 'Test other apps')}
          </Button>
        )}
    </div>
  )
}
