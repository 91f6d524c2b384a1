/*
 * Loads the member's hub statistics from one source and lays them out as a page. MyHubScreen
 * handles loading and refreshing, and HubBody runs only once there are statistics. From then on a
 * single stats object flows down to the rank card, tiles, chart and lists, so that all of them
 * show the same fetch.
 */
import { MdChecklist, MdLocalFireDepartment, MdOutlineVerified, MdStar } from 'react-icons/md'
import { useScope } from '../../backend/scope.ts'
import { useSource } from '../../backend/source.ts'
import { formatCompactCount } from '../../core/formats.ts'
import { HubRankCard } from '../../points/HubRankCard.tsx'
import { type DailyPointsSummary, myHubProvider, type MyHubStats } from '../../points/myHub.ts'
import { QuotaRestoreCard } from '../../points/QuotaRestoreCard.tsx'
import { AsyncView } from '../../ui/controls/AsyncView.tsx'
import { Button } from '../../ui/controls/Button.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { Content, Page } from '../../ui/controls/Page.tsx'
import { RefreshButton } from '../../ui/controls/RefreshButton.tsx'
import { SkeletonDetailPage } from '../../ui/controls/Skeleton.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { DailyPointsChart } from './DailyPointsChart.tsx'
import styles from './hub.module.css'
import { PenaltyHistory, PointsBySource, TestingStats } from './HubLists.tsx'
import { HubSection } from './HubSection.tsx'
import { StatTile, StatTiles } from './StatTile.tsx'

/** The member's own statistics. */
export function MyHubScreen() {
  const scope = useScope()
  const hub = useSource(myHubProvider)
  // The button and the page's own refresh gesture share this function, and both get its result
  // back, so they can follow the refresh to its end.
  const refresh = () => scope.refresh(myHubProvider)
  return (
    <Page
      title="My Hub"
      actions={<RefreshButton onRefresh={refresh} />}
      onRefresh={refresh}
    >
      <AsyncView value={hub} loading={<SkeletonDetailPage />}>
        {(stats) => stats && <HubBody stats={stats} />}
      </AsyncView>
    </Page>
  )
}

/**
 * The sections read from the same stats without fetching anything here. The restore card is handed
 * to PenaltyHistory as a child, which places it between the summary and the penalty days, and only
 * while quotaRestore is present and its lost is above 0.
 */
function HubBody({ stats }: { stats: MyHubStats }) {
  const t = useText()
  const { push } = useNavigation()
  const { quotaRestore } = stats
  return (
    <Content>
      <HubRankCard stats={stats} />
      <StatTiles>
        <StatTile icon={<MdStar />} value={formatCompactCount(stats.points)} label={t('Điểm', 'Points')} />
        <StatTile icon={<MdLocalFireDepartment />} value={stats.longestStreak} label={t('Chuỗi dài nhất', 'Longest streak')} />
        <StatTile icon={<MdOutlineVerified />} value={stats.appsCompleted} label={t('App đã giúp xong', 'Apps helped to completion')} />
      </StatTiles>
      <HubSection title={t('Điểm 30 ngày gần đây', 'Points in the last 30 days')} summary={<PointsSummary days={stats.days} />}>
        <Card><DailyPointsChart days={stats.days} /></Card>
      </HubSection>
      <HubSection title={t('Thống kê test', 'Testing stats')}><TestingStats stats={stats} /></HubSection>
      <PenaltyHistory stats={stats}>
        {quotaRestore && quotaRestore.lost > 0 && <QuotaRestoreCard status={quotaRestore} />}
      </PenaltyHistory>
      <PointsBySource byReason={stats.byReason} />
      <Button kind="text" icon={<MdChecklist />} className={styles.reports} onClick={() => void push('/reports/mine')}>
        {t('Xem báo cáo test của tôi', 'View my test reports')}
      </Button>
    </Content>
  )
}

/**
 * Sums up the days that the chart draws. Losses arrive as zero or negative numbers, so the net is
 * a plain addition: 120 earned and -30 lost give "+120 earned · -30 lost · net +90". Without any
 * days all three sums stay 0.
 */
function PointsSummary({ days }: { days: readonly DailyPointsSummary[] }) {
  const t = useText()
  const earned = days.reduce((sum, day) => sum + day.earned, 0)
  const lost = days.reduce((sum, day) => sum + day.lost, 0)
  const net = earned + lost
  // A negative number brings its own sign, so the plus is added only from 0 upwards; 0 reads "+0".
  const signedNet = net >= 0 ? `+${net}` : net
  return t(`+${earned} kiếm được · ${lost} mất · ròng ${signedNet}`, `+${earned} earned · ${lost} lost · net ${signedNet}`)
}
