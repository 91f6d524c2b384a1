import { Fragment, useEffect, useEffectEvent, useRef, useState } from 'react'
import { MdReceiptLong } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { formatCompactCount } from '../core/formats.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { Divider } from '../ui/controls/Divider.tsx'
import { EmptyStateView } from '../ui/controls/EmptyStateView.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { ProgressRing } from '../ui/controls/Progress.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { type PointLedgerEntry, pointLedgerProvider } from './pointLedger.ts'
import styles from './points.module.css'
import { PointsLedgerRow } from './PointsLedgerRow.tsx'

/** Every change of the member's points, page by page. */
export function PointLedgerScreen() {
  const t = useText()
  const scope = useScope()
  const ledger = useSource(pointLedgerProvider)
  const profile = useSource(userProfileProvider).data
  const [hasMore, setHasMore] = useState(true)
  const { run, isBusy } = useBusyAction()
  const title = t('Sổ điểm', 'Point ledger')

  const refresh = () => {
    setHasMore(true)
    return scope.refresh(pointLedgerProvider)
  }
  const loadMore = () => void run(async () => setHasMore(await pointLedgerProvider.loadMore(scope)))

  return (
    <Page
      title={title}
      actions={profile && (
        <span className={styles.balance}>{formatCompactCount(profile.points)} {t('Điểm', 'Points').toLowerCase()}</span>
      )}
      onRefresh={refresh}
    >
      <AsyncView
        value={ledger}
        loading={<SkeletonList count={10} leadingSize={32} />}
        empty={
          <EmptyStateView
            scrollable icon={<MdReceiptLong />} title={title}
            subtitle={t('Chưa có giao dịch điểm nào.', 'No point transactions yet.')}
          />
        }
      >
        {(entries) => (
          <Content>
            <LedgerRows entries={entries} />
            {isBusy() && <div className={styles.more}><ProgressRing size={28} /></div>}
            {hasMore && entries.length >= pointLedgerProvider.pageSize && <EndOfPage key={entries.length} onNear={loadMore} />}
          </Content>
        )}
      </AsyncView>
    </Page>
  )
}

const LedgerRows = ({ entries }: { entries: readonly PointLedgerEntry[] }) => (
  <Card flush>
    {entries.map((entry, index) => (
      <Fragment key={entry.id}>
        {index > 0 && <Divider />}
        <PointsLedgerRow entry={entry} />
      </Fragment>
    ))}
  </Card>
)

/** Tells when the end of the list comes near; after a failure, when it comes near once more. */
function EndOfPage({ onNear }: { onNear: () => void }) {
  const end = useRef<HTMLDivElement>(null)
  const whenNear = useEffectEvent(onNear)
  useEffect(() => {
    if (!end.current) return
    const root = end.current.closest('main')
    const observer = new IntersectionObserver(
      ([entry]) => { if (entry?.isIntersecting) whenNear() }, { root, rootMargin: '0px 0px 200px' },
    )
    observer.observe(end.current)
    return () => observer.disconnect()
  }, [])
  return <div ref={end} />
}
