/*
 * Shows test reports in one of three modes: the user's own ('mine'), those waiting for review
 * ('inbox') or those of one app ('app'), the last for all testers or a single one. The screen
 * reads the source for its mode, works out from the first page which toggles to offer, and hands
 * the resulting arrangement down with the reports. The inner list turns both into rows through
 * buildReportRows and renders them lazily as headings, cards or photo comparisons. Grouping and
 * photo comparison live in component state, while the review-first choice comes from the app
 * settings.
 */
import { useAtomValue } from 'jotai'
import { useMemo, useState } from 'react'
import { MdCalendarToday, MdChecklist, MdCompare, MdInbox, MdPeople, MdUnfoldMore, MdViewAgenda } from 'react-icons/md'
import type { PagedSource } from '../../backend/pagedSource.ts'
import { useScope } from '../../backend/scope.ts'
import { remoteAppSettingsProvider } from '../../backend/serverSettings.ts'
import { appSettingsProvider } from '../../backend/settings.ts'
import { useSource } from '../../backend/source.ts'
import { formatDayKeyLong } from '../../core/formats.ts'
import { QuotaGateLine, QuotaLockedNotice, usePendingQuota } from '../../quota/QuotaNotices.tsx'
import { testerReportsPath } from '../../records/appRules.ts'
import { isOwnerAwaitingReport, type TestReport } from '../../records/report.ts'
import { AsyncView } from '../../ui/controls/AsyncView.tsx'
import { Button } from '../../ui/controls/Button.tsx'
import { EmptyStateView } from '../../ui/controls/EmptyStateView.tsx'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { LazyRows } from '../../ui/controls/LazyRows.tsx'
import { Content, Page } from '../../ui/controls/Page.tsx'
import { RefreshButton } from '../../ui/controls/RefreshButton.tsx'
import { SkeletonList } from '../../ui/controls/Skeleton.tsx'
import { ReviewFirstToggle } from '../../ui/effects/ReviewFirstToggle.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { type AppStrings, type Translate, useAppStrings, useText } from '../../ui/strings.ts'
import { plural } from '../../ui/strings/english.ts'
import { useNextPage } from '../../ui/useNextPage.ts'
import { HandledReportsDivider, ReportDayHeader, TesterGroupHeader, TesterReportsSummary } from './ReportListHeaders.tsx'
import { ReportCompareRow } from './ReportPhotos.tsx'
import { buildReportRows, countDays, countTesters, type ReportRow } from './reportRows.ts'
import styles from './ReportsListScreen.module.css'
import { reportsPageSize } from './reportSources.ts'
import {
  appReportPagesFor, type ReportList, reportListSourceFor, setReportsPendingFirst, useReloadReports, useReviewActions,
} from './reviewActions.ts'
import { TestReportCard } from './TestReportCard.tsx'

/** How a list is shown: by tester instead of by day, one tester's photos side by side, what awaits review first. */
interface Arrangement {
  /**
   * Can be true only for a whole app's list, as one tester's list has nothing to group.
   */
  byTester: boolean
  /**
   * Swaps the full cards for comparison rows and drops the headings, so it overrides byTester.
   */
  comparesPhotos: boolean
  /**
   * The stored setting after it has been limited to an owner's view of a whole app.
   */
  awaitingFirst: boolean
}

/** Every list of test reports: an owner reviews them here, a tester looks back. */
export function ReportsListScreen(list: ReportList) {
  const t = useText()
  const scope = useScope()
  // Reports passes the source of the same list to useReviewActions, so both must be derived from
  // the same `list`.
  const source = useSource(reportListSourceFor(list))
  // One reload serves the page, the refresh button and the retry after a failed load, where it
  // replaces the source's own retry.
  const reloadReports = useReloadReports(list)
  // When this yields a requirement and the viewer is in the inbox or owns the app, a notice
  // replaces the list and the toggles below disappear.
  const quota = usePendingQuota('viewReports')
  const settings = useAtomValue(appSettingsProvider)
  const [isGroupedByTester, setIsGroupedByTester] = useState(false)
  const [comparesPhotos, setComparesPhotos] = useState(false)

  // The toggles and the lock are decided from the first 50 reports only, so loading older pages
  // doesn't make buttons appear or vanish. Before data arrives this is empty, which leaves the
  // toggles hidden.
  const firstPage = source.data?.slice(0, reportsPageSize) ?? []
  // Ownership is read off the reports themselves, so an app list without reports counts as not
  // owned and is not locked.
  const isOwner = list.mode === 'app' && firstPage.some((report) => report.isOwner)
  // Testers may always look at their own reports.
  const lock = list.mode === 'inbox' || isOwner ? quota : undefined
  // False for one tester's list, which gets the photo comparison instead of grouping and
  // review-first.
  const isWholeApp = list.mode === 'app' && list.testerId === undefined
  const offersAwaitingFirst = !lock && isWholeApp && isOwner
  // The setting outlives this screen, so it is combined with the offer: left on, it still has no
  // effect in lists that don't show its toggle.
  const awaitingFirst = offersAwaitingFirst && settings.reportsPendingFirst
  // Grouping needs at least two testers: 50 reports from one person give a count of 1 and no
  // button.
  const offersGrouping = !lock && isWholeApp && countTesters(firstPage) > 1
  const byTester = isWholeApp && isGroupedByTester
  // Comparing days makes sense only within one tester's reports on one app.
  const offersComparison = !lock && list.mode === 'app' && !isWholeApp

  return (
    <Page
      title={titleOf(list, t)}
      onRefresh={reloadReports}
      actions={(
        <>
          {offersAwaitingFirst && (
            <ReviewFirstToggle isOn={awaitingFirst} onToggle={() => setReportsPendingFirst(scope, !awaitingFirst)} />
          )}
          {offersGrouping && (
            <IconButton
              icon={byTester ? <MdCalendarToday /> : <MdPeople />}
              label={byTester ? t('Gom theo ngày', 'Group by day') : t('Gom theo người test', 'Group by tester')}
              onClick={() => setIsGroupedByTester(!byTester)}
            />
          )}
          {offersComparison && (
            <IconButton
              icon={comparesPhotos ? <MdViewAgenda /> : <MdCompare />}
              label={comparesPhotos ? t('Xem báo cáo đầy đủ', 'Full reports') : t('So ảnh các ngày', 'Compare photos by day')}
              onClick={() => setComparesPhotos(!comparesPhotos)}
            />
          )}
          <RefreshButton onRefresh={reloadReports} />
        </>
      )}
    >
      <AsyncView value={{ ...source, retry: () => void reloadReports() }} loading={<SkeletonList count={4} leadingSize={40} />}>
        {(reports) => (
          <Content>
            {lock
              ? <QuotaLockedNotice requirement={lock} />
              : <Reports list={list} reports={reports} arrangement={{ byTester, comparesPhotos: offersComparison && comparesPhotos, awaitingFirst }} />}
          </Content>
        )}
      </AsyncView>
    </Page>
  )
}

/**
 * The two early returns narrow `list` to the 'app' variant, the one from which the tester fields
 * are then read. Without a testerId the title is the general one; with a testerId but no name, the
 * name part stays blank.
 */
function titleOf(list: ReportList, t: Translate): string {
  if (list.mode === 'mine') return t('Báo cáo của tôi', 'My reports')
  if (list.mode === 'inbox') return t('Duyệt báo cáo', 'Review reports')
  const { testerId, testerName = '' } = list
  return testerId === undefined ? t('Báo cáo test', 'Test reports') : t(`Báo cáo của ${testerName}`, `${testerName}’s reports`)
}

interface ReportsProps {
  list: ReportList
  reports: readonly TestReport[]
  /**
   * Already limited by the screen to what this list offers, so it is applied here without further
   * checks.
   */
  arrangement: Arrangement
}

function Reports({ list, reports, arrangement }: ReportsProps) {
  const t = useText()
  const { byTester, comparesPhotos, awaitingFirst } = arrangement
  // Busy state is looked up by report id, so answering one report marks that card and not the
  // whole list.
  const { actions, isBusy } = useReviewActions(reportListSourceFor(list))
  // 2 stands in while the remote settings are not there or carry no bonus.
  const reviewBonus = useAtomValue(remoteAppSettingsProvider).data?.reviewBonusPoints ?? 2
  // Headings belong to the 'app' mode alone, and the photo comparison goes without them too. One
  // tester's list therefore falls through to 'day', since byTester is false there.
  const headers = list.mode !== 'app' || comparesPhotos ? 'none' : byTester ? 'tester' : 'day'
  // Rows are rebuilt only when the reports or the arrangement change, not when a card turns busy.
  // The options object is made inside the callback because a fresh one among the dependencies
  // would defeat the memo.
  const rows = useMemo(() => buildReportRows(reports, { headers, awaitingFirst }), [reports, headers, awaitingFirst])
  // Everything in the inbox counts as awaiting, so its length is enough; other lists have to test
  // each report.
  const awaitsReview = list.mode === 'inbox' ? reports.length > 0 : reports.some(isOwnerAwaitingReport)
  return (
    <>
      {awaitsReview && <QuotaGateLine action="review" className={styles.line} />}
      {list.mode === 'inbox' && <p className={styles.line}>{inboxText(reports.length, t)}</p>}
      {list.mode === 'app' && reports.length > 0 && (list.testerId === undefined
        ? <ListSummary reports={reports} byTester={byTester} list={appReportPagesFor(list)} />
        : <TesterReportsSummary reports={reports} comparesPhotos={comparesPhotos} />)}
      <LazyRows items={rows} rowHeight={list.mode === 'mine' ? 300 : 560}>
        {(row) => (row.kind === 'report'
          ? comparesPhotos
            ? <ReportCompareRow key={row.key} report={row.report} reports={reports} />
            : (
              <TestReportCard
                key={row.key} report={row.report} mode={list.mode} isBusy={isBusy(row.report.id)} reviewBonus={reviewBonus}
                actions={actions}
              />
            )
          : <HeaderRow key={row.key} row={row} list={list} />)}
      </LazyRows>
      {reports.length === 0 && <NoReports list={list} />}
      {list.mode === 'app' && <OlderReportsButton list={appReportPagesFor(list)} />}
    </>
  )
}

/**
 * Used for 'app' lists only, which arrive page by page. Once there are no more pages it returns
 * false, which React renders as nothing.
 */
function OlderReportsButton({ list }: { list: PagedSource<TestReport> }) {
  const t = useText()
  const { hasMore, isLoading, loadMore } = useNextPage(list)
  return hasMore && (
    <Button kind="text" wide icon={<MdUnfoldMore />} busy={isLoading} className={styles.older} onClick={loadMore}>
      {t('Tải thêm ngày cũ hơn', 'Load older days')}
    </Button>
  )
}

/**
 * Zero gets its own sentence without the review rules. The English text picks its noun by count,
 * as in "1 report" and "3 reports", while the Vietnamese one needs no plural form.
 */
const inboxText = (count: number, t: Translate): string => (count === 0
  ? t('Không có báo cáo nào chờ duyệt.', 'No reports awaiting review.')
  : t(
    `${count} báo cáo chờ duyệt. Không duyệt trong 24h = tự chấp nhận. Chỉ từ chối khi ảnh không phải thao tác thật trong app.`,
    `${count} ${plural(count, 'report', 'reports')} awaiting review. Not reviewed within 24h = auto-accepted. Only reject when the screenshots aren’t real usage of the app.`,
  ))

/**
 * Stands below the empty rows, with a text for each mode; only the tester's own list adds a hint
 * on how to get started.
 */
function NoReports({ list }: { list: ReportList }) {
  const t = useText()
  switch (list.mode) {
    case 'mine': return (
      <EmptyStateView
        scrollable icon={<MdChecklist />} title={t('Bạn chưa nộp báo cáo nào', 'You haven’t submitted any reports')}
        subtitle={t(
          'Vào tab Hôm nay, chọn app và nộp báo cáo đầu tiên.', 'Open the Today tab, pick an app and submit your first report.',
        )}
      />
    )
    case 'inbox': return (
      <EmptyStateView scrollable icon={<MdInbox />} title={t('Không có báo cáo chờ duyệt', 'No reports awaiting review')} />
    )
    case 'app': return <EmptyStateView scrollable icon={<MdChecklist />} title={t('Chưa có báo cáo nào', 'No reports yet')} />
  }
}

interface ListSummaryProps {
  reports: readonly TestReport[]
  byTester: boolean
  /**
   * Read only for whether more pages exist.
   */
  list: PagedSource<TestReport>
}

/**
 * Counts cover the loaded reports, not the app's whole history. With 50 loaded from 3 testers over
 * 20 days and more to come, the grouped text reads "3 testers · 20 days (50 reports loaded)".
 */
function ListSummary({ reports, byTester, list }: ListSummaryProps) {
  const t = useText()
  const strings = useAppStrings()
  // Subscribing to this atom makes the "loaded" remark and the grouping hint go away once the last
  // page is in.
  const isPart = useAtomValue(list.hasMore)
  const [testers, days] = [countTesters(reports), countDays(reports)]
  return (
    <>
      <p className={styles.line}>
        {byTester ? t(`${testers} người test · ${days} ngày`, `${testers} testers · ${days} days`) : strings.reportsSummary(days, testers)}
        {isPart && t(` (đã tải ${reports.length} báo cáo)`, ` (${reports.length} reports loaded)`)}
      </p>
      {byTester && isPart && (
        <p className={styles.line}>
          {t(
            'Chỉ gom trong các báo cáo đã tải — bấm "Tải thêm ngày cũ hơn" nếu còn thiếu.',
            'Groups only the reports loaded so far — tap "Load older days" if someone is missing.',
          )}
        </p>
      )}
    </>
  )
}

/**
 * Takes each row kind except 'report', which the list draws itself, so a new kind of heading needs
 * a case here.
 */
function HeaderRow({ row, list }: { row: Exclude<ReportRow, { kind: 'report' }>; list: ReportList }) {
  const strings = useAppStrings()
  const t = useText()
  const { push } = useNavigation()
  switch (row.kind) {
    case 'handled': return <HandledReportsDivider count={row.count} />
    case 'day': return (
      <ReportDayHeader day={row.day}>{dayLabel(row, list, strings, t)}</ReportDayHeader>
    )
    case 'tester': {
      // A tester row keeps its reports in the server's order even when those awaiting review are
      // listed first, so the first one is the newest and supplies the name for the link. The check
      // below satisfies the type, as groups are never built empty.
      const [newest] = row.reports
      if (!newest) return null
      const { appId, testerId, testerName } = newest
      return <TesterGroupHeader reports={row.reports} onTap={() => void push(testerReportsPath(appId, testerId, testerName))} />
    }
  }
}

/**
 * A day row carries both a tester count and a streak, and the list decides which is meaningful.
 * One tester's list ends in " · day 3", any other in " · 2 testers"; the streak comes from a
 * single report and would mislead where several testers share the day.
 */
function dayLabel(
  { day, testers, streakDay }: Extract<ReportRow, { kind: 'day' }>, list: ReportList, strings: AppStrings, t: Translate,
): string {
  const isOneTester = list.mode === 'app' && list.testerId !== undefined
  return formatDayKeyLong(day, strings.localeName) + (isOneTester
    ? t(` · ngày thứ ${streakDay}`, ` · day ${streakDay}`)
    : t(` · ${testers} tester`, ` · ${testers} ${plural(testers, 'tester', 'testers')}`))
}
