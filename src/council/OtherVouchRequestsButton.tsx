/*
 * A button that leads to the list of vouch requests and shows how many others are open. The count
 * is worked out on each render from the shared list, and both the badge and the label follow from
 * it.
 */
import { MdGroups } from 'react-icons/md'
import { useSource } from '../backend/source.ts'
import { Badge } from '../ui/controls/Badge.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import styles from './OtherVouchRequestsButton.module.css'
import { vouchListProvider } from './vouchSources.ts'

/** From one request to those of everybody else. */
export function OtherVouchRequestsButton({ requestId }: { requestId: string }) {
  const t = useText()
  const { push } = useNavigation()
  // Without data the list is empty, so the label without a number is shown.
  const requests = useSource(vouchListProvider).data?.cases ?? []
  // Leaves out the user's own requests, those no longer open and the one being viewed.
  const count = requests.filter(({ id, isMine, status }) => !isMine && status === 'open' && id !== requestId).length
  const label = count === 0
    ? t('Xem người khác cần bảo lãnh', 'See others who need a vouch')
    : t(
      `Xem ${count} người khác cần bảo lãnh`,
      count === 1 ? 'See 1 other person who needs a vouch' : `See ${count} others who need a vouch`,
    )
  return (
    <button type="button" title={label} aria-label={label} className={`pressable ${styles.button}`} onClick={() => void push('/bail')}>
      <Badge value={count}><MdGroups /></Badge>
      <span className={styles.label}>{label}</span>
    </button>
  )
}
