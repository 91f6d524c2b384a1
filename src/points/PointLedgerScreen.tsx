import { MdReceiptLong } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { formatCompactCount } from '../core/formats.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { EmptyStateView } from '../ui/controls/EmptyStateView.tsx'
import { NextPage } from '../ui/controls/NextPage.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { endsBlockById, RowBlocks } from '../ui/controls/RowBlocks.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { useText } from '../ui/strings.ts'
import { type PointLedgerEntry, pointLedgerProvider } from './pointLedger.ts'
import styles from './points.module.css'
import { PointsLedgerRow } from './PointsLedgerRow.tsx'

/** Every change of the member's points, page by page. */
export function PointLedgerScreen() {
  const t = useText()
  const scope = useScope()
  const ledger = useSource(pointLedgerProvider)
  const profile = useSource(userProfileProvider).data
  const title = t('Sổ điểm', 'Point ledger')

  return (
    <Page
      title={title}
      actions={profile && (
        <span className={styles.balance}>{formatCompactCount(profile.points)} {t('Điểm', 'Points').toLowerCase()}</span>
      )}
      onRefresh={() => {
        pointLedgerProvider.beginAnew(scope)
        return scope.refresh(pointLedgerProvider)
      }}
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
          <Content label={title}>
            <LedgerRows entries={entries} />
            <NextPage of={pointLedgerProvider} />
          </Content>
        )}
      </AsyncView>
    </Page>
  )
}

const LedgerRows = ({ entries }: { entries: readonly PointLedgerEntry[] }) => (
  <Card flush>
    <RowBlocks rows={entries} rowHeight={60} endsBlock={endsBlockById}>
      {(entry) => <PointsLedgerRow key={entry.id} entry={entry} />}
    </RowBlocks>
  </Card>
)
