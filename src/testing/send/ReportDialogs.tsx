/*
 * Shows two dialogs of the report flow, one with the result of a send and one for an app that is
 * no longer on the phone. Each is opened through the dialogs object the caller passes in and hands
 * back a promise, so the flow can wait for the tester before its next step.
 */
import { MdOutlineCheckCircle, MdPhonelinkErase, MdWarningAmber } from 'react-icons/md'
import { Button } from '../../ui/controls/Button.tsx'
import { DialogBody } from '../../ui/controls/DialogBody.tsx'
import type { Dialogs } from '../../ui/controls/dialogs.tsx'
import { useText } from '../../ui/strings.ts'
import styles from './ReportDialogs.module.css'

/**
 * Title and message come finished from the caller; isSuspect changes nothing but the icon.
 */
interface SentResult {
  title: string
  message: string
  /** A screenshot looks like an earlier one. */
  isSuspect: boolean
}

/** Done once the tester has read it. */
export const showReportResultDialog = (dialogs: Dialogs, { title, message, isSuspect }: SentResult): Promise<void> =>
  dialogs.alert({
    title,
    icon: isSuspect ? <MdWarningAmber className={styles.warning} /> : <MdOutlineCheckCircle className={styles.icon} />,
    body: <p className={styles.message}>{message}</p>,
  })

/**
 * With 'other' the tester has the app on another device and submits anyway; 'uninstalled' asks to
 * remove the installed mark. The third button has no value here and comes back as undefined.
 */
export type AppGoneAnswer = 'other' | 'uninstalled'

/** The app is marked as installed and isn't on this phone. Without an answer the tester installs it again first. */
export const showAppGoneDialog = (dialogs: Dialogs, appName: string): Promise<AppGoneAnswer | undefined> =>
  dialogs.open<AppGoneAnswer>((close) => <AppGoneDialog appName={appName} onClose={close} />)

/**
 * Each button closes the dialog, and the value given to onClose becomes the answer. The last
 * button wraps the call in a function of its own, since passing onClose directly would hand over
 * the click event as the answer.
 */
function AppGoneDialog({ appName, onClose }: { appName: string; onClose: (answer?: AppGoneAnswer) => void }) {
  const t = useText()
  return (
    <DialogBody
      icon={<MdPhonelinkErase className={styles.warning} />}
      title={t(`${appName} không còn trên máy này`, `${appName} is no longer on this device`)}
      actions={(
        <>
          <Button kind="text" onClick={() => onClose('other')}>
            {t('Cài ở máy khác — vẫn nộp', 'Installed elsewhere — submit anyway')}
          </Button>
          <Button kind="text" onClick={() => onClose('uninstalled')}>{t('Đã gỡ', 'Uninstalled')}</Button>
          <Button onClick={() => onClose()}>{t('Để tôi cài lại', 'Let me reinstall')}</Button>
        </>
      )}
    >
      {t(
        'Muốn test thì cài lại app rồi nộp. Nếu bạn đã gỡ hẳn, bấm "Đã gỡ" để bỏ đánh dấu đã cài; nếu bạn test trên máy khác, vẫn nộp được.',
        'To test, reinstall the app and then submit. If you removed it for good, tap "Uninstalled" to unmark it; if you test on another device, you can still submit.',
      )}
    </DialogBody>
  )
}
