import { clsx } from 'clsx'
import { Fragment } from 'react'
import { MdChevronRight, MdExpandMore, MdReceiptLong } from 'react-icons/md'
import { useSource } from '../backend/source.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { Divider } from '../ui/controls/Divider.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { pointLedgerProvider } from './pointLedger.ts'
import styles from './points.module.css'
import { PointsLedgerRow } from './PointsLedgerRow.tsx'

const shownEntries = 5

interface PointLedgerCardProps {
  expanded: boolean
  onToggle: () => void
}

/** The latest changes of the points, read only once they are wanted. */
export function PointLedgerCard({ expanded, onToggle }: PointLedgerCardProps) {
  const t = useText()
  const { push } = useNavigation()
  return (
    <Card flush>
      <div className={styles.head}>
        <MdExpandMore className={clsx(styles.arrow, expanded && styles.open)} />
        <button type="button" aria-expanded={expanded} className="pressable stretched title-medium" onClick={onToggle}>
          {t('Sổ điểm', 'Point ledger')}
        </button>
        <Button kind="text" className={styles.viewAll} onClick={() => void push('/ledger')}>{t('Xem tất cả', 'View all')}</Button>
      </div>
      {expanded && <LatestEntries />}
    </Card>
  )
}

function LatestEntries() {
  const t = useText()
  const { push } = useNavigation()
  const ledger = useSource(pointLedgerProvider)
  return (
    <AsyncView
      value={ledger}
      inline
      loading={<SkeletonList count={3} leadingSize={32} padding="0 12px 12px" />}
      empty={<p className={clsx('muted', styles.nothing)}>{t('Chưa có giao dịch điểm nào.', 'No point transactions yet.')}</p>}
    >
      {(entries) => (
        <>
          {entries.slice(0, shownEntries).map((entry) => (
            <Fragment key={entry.id}>
              <Divider />
              <PointsLedgerRow entry={entry} />
            </Fragment>
          ))}
          {entries.length > shownEntries && (
            <>
              <Divider />
              <ListTile
                icon={<MdReceiptLong />} title={t('Xem tất cả', 'View all')} trailing={<MdChevronRight />}
                onClick={() => void push('/ledger')}
              />
            </>
          )}
        </>
      )}
    </AsyncView>
  )
}
