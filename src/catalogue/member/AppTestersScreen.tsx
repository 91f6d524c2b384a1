/*
 * Lists the people who have an app installed for its owner, with a sort menu and a short tally
 * above the rows. The screen loads the testers and asks separately whether the viewer still has a
 * quota to meet; while one is pending, a notice takes the place of the list and the sort menu goes
 * away. The chosen order is held by the screen because both the menu in the header and the list in
 * the body need it. Sorting happens locally, so a new order costs no reload.
 */
import { useCallback, useMemo, useState } from 'react'
import { MdOutlinePeople, MdSort } from 'react-icons/md'
import { useScope } from '../../backend/scope.ts'
import { useSource } from '../../backend/source.ts'
import { type TesterSort, testerSorts } from '../../core/kinds.ts'
import { QuotaLockedNotice, usePendingQuota } from '../../quota/QuotaNotices.tsx'
import type { AppTester } from '../../records/appRecords.ts'
import { testerReportsPath } from '../../records/appRules.ts'
import { appTestersProvider } from '../../records/appSources.ts'
import { AsyncView } from '../../ui/controls/AsyncView.tsx'
import { EmptyStateView } from '../../ui/controls/EmptyStateView.tsx'
import { LazyRows } from '../../ui/controls/LazyRows.tsx'
import { Menu } from '../../ui/controls/Menu.tsx'
import { Content, Page } from '../../ui/controls/Page.tsx'
import { RefreshButton } from '../../ui/controls/RefreshButton.tsx'
import { SkeletonList } from '../../ui/controls/Skeleton.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { plural } from '../../ui/strings/english.ts'
import { TesterRow } from '../TesterRow.tsx'
import styles from './AppTestersScreen.module.css'
import { sortTesters, testerSortLabel } from './testerSort.ts'

/** For an app's owner: who has it installed, and how they are doing. */
export function AppTestersScreen({ appId }: { appId: string }) {
  const t = useText()
  const scope = useScope()
  const testers = useSource(appTestersProvider(appId))
  // The quota is checked apart from the testers, whose source is read either way. Once the
  // requirement is gone, the list can appear without waiting for a load of its own. `AsyncView`
  // sits outside this check, so loading comes before the notice.
  const requirement = usePendingQuota('viewTesters')
  // Kept in component state only: a reload of the testers leaves the order alone, while leaving
  // the screen and coming back starts at 'recent' again.
  const [testerSort, setTesterSort] = useState<TesterSort>('recent')
  // Serves both the button in the header and the page's own refresh. It refreshes the same
  // provider, with the same `appId`, that `useSource` reads above; the two must stay alike or a
  // refresh would not reach this list.
  const reloadAppTesters = () => scope.refresh(appTestersProvider(appId))
  return (
    <Page
      title={t('Người đang cài', 'Current testers')}
      actions={(
        <>
          {!requirement && (
            <Menu
              icon={<MdSort />} label={t('Sắp xếp', 'Sort')}
              items={testerSorts.map((sort) => ({
                label: testerSortLabel(sort, t), checked: sort === testerSort, onClick: () => setTesterSort(sort),
              }))}
            />
          )}
          <RefreshButton onRefresh={reloadAppTesters} />
        </>
      )}
      onRefresh={reloadAppTesters}
    >
      <AsyncView value={testers} loading={<SkeletonList count={5} leadingSize={44} />}>
        {(list) => (
          <Content>
            {requirement
              ? <QuotaLockedNotice requirement={requirement} />
              : <TesterList appId={appId} testers={list} testerSort={testerSort} />}
          </Content>
        )}
      </AsyncView>
    </Page>
  )
}

/**
 * The testers come in as loaded and are read-only; the order is passed beside them rather than
 * applied beforehand.
 */
interface TesterListProps {
  appId: string
  testers: readonly AppTester[]
  testerSort: TesterSort
}

/**
 * Shows tally, explanation and rows. The explanation stays even with no testers, when the tally
 * gives way to the empty state.
 */
function TesterList({ appId, testers, testerSort }: TesterListProps) {
  const t = useText()
  const { push } = useNavigation()
  // Sorted again only for a new list or another order, so unrelated renders hand `LazyRows` the
  // same array.
  const sorted = useMemo(() => sortTesters(testerSort, testers), [testerSort, testers])
  // One stable handler for the whole list: the row passes its tester in, so no closure per row is
  // needed. The display name travels in the path beside the id, which gives the next page a name
  // without looking it up.
  const openReports = useCallback(
    ({ testerId, displayName }: AppTester) => void push(testerReportsPath(appId, testerId, displayName)), [appId, push])
  const count = testers.length
  // Counted from the unsorted list, as order makes no difference. With five testers of whom two
  // have `testedToday` set, the line reads "5 people currently installed · 2 tested today"; a
  // single tester makes it "1 person".
  const testedToday = testers.filter((tester) => tester.testedToday).length
  const label = testerSortLabel(testerSort, t)
  return (
    <>
      {count > 0 && (
        <p className={styles.summary}>
          {t(
            `${count} người đang cài · ${testedToday} đã test hôm nay · Sắp xếp: ${label}`,
            `${count} ${plural(count, 'person', 'people')} currently installed · ${testedToday} tested today · Sorted: ${label}`,
          )}
        </p>
      )}
      <p className={styles.note}>
        {t(
          'Theo lời khai của tester: đã bấm “Đã cài” và chưa xác nhận “Đã gỡ”. Người gỡ app mà không mở lại app này vẫn còn trong danh sách — hãy nhìn số ngày không báo cáo.',
          'Self-reported: testers who tapped “Installed” and haven’t confirmed “Uninstalled”. Someone who removed the app without reopening this one stays listed — check the days without reports.',
        )}
      </p>
      {count === 0 && (
        <EmptyStateView
          scrollable icon={<MdOutlinePeople />} title={t('Chưa có ai cài app này', 'Nobody has installed this app yet')}
        />
      )}
      <LazyRows items={sorted} rowHeight={92}>
        {(tester) => <TesterRow key={tester.testerId} tester={tester} onTap={openReports} />}
      </LazyRows>
    </>
  )
}
