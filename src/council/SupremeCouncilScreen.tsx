/*
 * Shows the appeals in three groups, in this order: those that wait for the user's vote, other
 * open ones, and closed ones. One list from supremeCasesForMeProvider feeds the groups, each of
 * which filters it for itself and passes its share to AppealGroup. Refreshing the page reloads
 * that same provider.
 */
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { LazyRows } from '../ui/controls/LazyRows.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { useText } from '../ui/strings.ts'
import { CouncilKindGroupHeader } from './CouncilLists.tsx'
import { CouncilRulesButton } from './CouncilRulesSheet.tsx'
import { SupremeCaseListCard } from './SupremeCards.tsx'
import { needsMySupremeVote, type SupremeCase } from './supremeCase.ts'
import { supremeCasesForMeProvider } from './supremeSources.ts'

/** Appeals, grouped by what the user has to do. */
export function SupremeCouncilScreen() {
  // The second filter excludes what needsMySupremeVote accepts, so an open appeal stands under
  // either the first or the second title, not both. Filtering keeps the order of the loaded list
  // within each group.
  const t = useText()
  const scope = useScope()
  const appeals = useSource(supremeCasesForMeProvider)
  return (
    <Page
      title={t('Hội đồng Tối cao', 'Supreme Council')} actions={<CouncilRulesButton />}
      onRefresh={() => scope.refresh(supremeCasesForMeProvider)}
    >
      <AsyncView value={appeals} loading={<SkeletonList count={3} leadingSize={40} />}>
        {(list) => (
          <Content>
            {list.length === 0 && (
              <p className="muted" style={{ padding: 32, textAlign: 'center' }}>
                {t('Chưa có vụ nào ở Hội đồng Tối cao.', 'No Supreme Council cases yet.')}
              </p>
            )}
            <AppealGroup title={t('Cần bạn xử', 'Needs your vote')} appeals={list.filter(needsMySupremeVote)} />
            <AppealGroup title={t('Đang chờ', 'Waiting')} appeals={list.filter((appeal) => appeal.isOpen && !needsMySupremeVote(appeal))} />
            <AppealGroup title={t('Đã xong', 'Closed')} appeals={list.filter(({ isOpen }) => !isOpen)} />
          </Content>
        )}
      </AsyncView>
    </Page>
  )
}

/**
 * An empty group renders nothing, so no title appears with a count of 0. When the whole list is
 * empty, the three groups vanish and the sentence above them is what remains.
 */
const AppealGroup = ({ title, appeals }: { title: string; appeals: readonly SupremeCase[] }) => (appeals.length === 0 ? null : (
  <>
    <CouncilKindGroupHeader label={title} count={appeals.length} />
    <LazyRows items={appeals} rowHeight={80}>{(appeal) => <SupremeCaseListCard key={appeal.id} appeal={appeal} />}</LazyRows>
  </>
))
