/*
 * Turns a failure into a message with an optional retry button, laid out as a single row or as a
 * status column. A network error gets its own icon and text; anything else is worded by
 * `errorMessageFor`.
 */
import { MdErrorOutline, MdRefresh, MdWifiOff } from 'react-icons/md'
import { isNetworkError } from '../../core/backendErrors.ts'
import { errorMessageFor } from '../errorMessages.ts'
import { useAppStrings, useText } from '../strings.ts'
import { Button } from './Button.tsx'
import styles from './StatusColumn.module.css'
import { StatusColumn } from './StatusColumn.tsx'

interface ErrorRetryPanelProps {
  /**
   * Unknown because anything can be thrown or rejected with; `isNetworkError` and
   * `errorMessageFor` sort it out.
   */
  error: unknown
  /**
   * Left out, neither layout draws a button.
   */
  onRetry?: () => void
  /** At the top of a scrolling list instead of the middle of the free space. */
  scrollable?: boolean
  /** One row among other content. */
  inline?: boolean
}

export function ErrorRetryPanel({ error, onRetry, scrollable, inline = false }: ErrorRetryPanelProps) {
  const strings = useAppStrings()
  const t = useText()
  const offline = isNetworkError(error)
  const message = offline ? t('Không có kết nối mạng', 'No network connection') : errorMessageFor(strings, error)
  const icon = offline ? <MdWifiOff /> : <MdErrorOutline />
  const retry = t('Thử lại', 'Retry')
  // The row ignores `scrollable` and leaves out the offline hint. Here the whole row is the alert,
  // while in the column only the message is, so the hint stays outside the announcement.
  if (inline) {
    return (
      <div role="alert" className={styles.inline}>
        {icon}
        <span>{message}</span>
        {onRetry && <Button kind="text" onClick={onRetry}>{retry}</Button>}
      </div>
    )
  }
  return (
    <StatusColumn scrollable={scrollable}>
      <span className={styles.errorIcon} data-offline={offline || undefined}>{icon}</span>
      <p role="alert" className="body-large">{message}</p>
      {offline && (
        <p className={styles.hint}>{t('Kiểm tra Wi-Fi / 4G rồi thử lại.', 'Check Wi-Fi / mobile data and try again.')}</p>
      )}
      {onRetry && (
        <Button kind="tonal" icon={<MdRefresh />} className={styles.action} onClick={onRetry}>{retry}</Button>
      )}
    </StatusColumn>
  )
}
