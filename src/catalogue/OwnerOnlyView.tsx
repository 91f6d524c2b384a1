import { useText } from '../ui/strings.ts'
import styles from './OwnerOnlyView.module.css'

/** In place of a page of somebody else's app that only its owner works with. */
export function OwnerOnlyView() {
  const t = useText()
  return <p className={styles.text}>{t('Chỉ chủ app xem được trang này.', 'Only the app owner can view this page.')}</p>
}
