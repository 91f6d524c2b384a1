/*
 * Draws one vouching request as a card with the person, the strike count, a status and a progress
 * bar, and opens the request's own page on a click. The wording of the status comes from
 * statusText, the length of the bar from vouchProgress, both from the same request.
 */
import { formatCompactCount } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { Card } from '../ui/controls/Card.tsx'
import { LinearProgress } from '../ui/controls/Progress.tsx'
import { Avatar } from '../ui/controls/ProfileAvatar.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { type Translate, useText } from '../ui/strings.ts'
import { type VouchCase, vouchProgress } from './vouch.ts'
import styles from './VouchCaseCard.module.css'

/** A request in the list. */
export function VouchCaseCard({ request }: { request: VouchCase }) {
  const t = useText()
  const { push } = useNavigation()
  const { id, displayName, avatarUrl, strikes, strikeLimit } = request
  // Computed once because it serves twice: as the visible status and as the label of the progress
  // bar.
  const status = statusText(t, request)
  return (
    <Card className={styles.card} onClick={() => void push(pathTo('/bail/:id', { id }))}>
      <div className={styles.head}>
        <Avatar address={avatarUrl} name={displayName} radius={18} />
        <div className={styles.names}>
          <p className="title-small ellipsis">{displayName}</p>
          <p className="body-small muted">{t(`${strikes}/${strikeLimit} cảnh báo`, `${strikes}/${strikeLimit} strikes`)}</p>
        </div>
        <b className={styles.status}>{status}</b>
      </div>
      <LinearProgress label={status} value={vouchProgress(request)} />
    </Card>
  )
}

/**
 * A status other than 'open' or 'done' reads as closed and refunded, so a new kind of status would
 * need its own case here.
 */
function statusText(t: Translate, { status, need }: VouchCase): string {
  if (status === 'open') return t(`Còn thiếu ${formatCompactCount(need)} điểm`, `${formatCompactCount(need)} points to go`)
  return status === 'done' ? t('Đã chuộc xong', 'Redeemed') : t('Đã đóng · đã hoàn điểm', 'Closed · refunded')
}
