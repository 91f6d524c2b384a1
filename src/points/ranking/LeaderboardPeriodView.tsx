import { MdEmojiEvents, MdLeaderboard } from 'react-icons/md'
import { useScope } from '../../backend/scope.ts'
import { useSource } from '../../backend/source.ts'
import { formatCompactCount, formatDayKeyShort, formatTime } from '../../core/formats.ts'
import { AsyncView } from '../../ui/controls/AsyncView.tsx'
import { Button } from '../../ui/controls/Button.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { EmptyStateView } from '../../ui/controls/EmptyStateView.tsx'
import { ListTile } from '../../ui/controls/ListTile.tsx'
import { Content } from '../../ui/controls/Page.tsx'
import { PullToRefresh } from '../../ui/controls/PullToRefresh.tsx'
import { RowBlocks } from '../../ui/controls/RowBlocks.tsx'
import { SkeletonList } from '../../ui/controls/Skeleton.tsx'
import { ChipFlipScope } from '../../ui/effects/IceCreamChipIcon.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { type Translate, useText } from '../../ui/strings.ts'
import { type LeaderboardPage, type LeaderboardPeriod, leaderboardProvider } from './leaderboard.ts'
import styles from './leaderboard.module.css'
import { LeaderboardRow } from './LeaderboardRow.tsx'

export function LeaderboardPeriodView({ period }: { period: LeaderboardPeriod }) {
  const scope = useScope()
  const source = leaderboardProvider(period)
  const ranking = useSource(source)
  return (
    <PullToRefresh onRefresh={() => scope.refresh(source)}>
      <AsyncView value={ranking} loading={<SkeletonList count={8} header />}>
        {(page) => page && <RankingBody page={page} period={period} />}
      </AsyncView>
    </PullToRefresh>
  )
}

interface RankingProps {
  page: LeaderboardPage
  period: LeaderboardPeriod
}

function RankingBody({ page, period }: RankingProps) {
  const t = useText()
  return (
    <Content>
      <LeaderboardHeader page={page} period={period} />
      {page.entries.length === 0
        ? (
          <EmptyStateView
            scrollable icon={<MdLeaderboard />}
            title={period === 'all'
              ? t('Chưa ai có điểm', 'Nobody has points yet')
              : t('Chưa ai kiếm được điểm trong kỳ này', 'Nobody earned points in this period yet')}
            subtitle={t('Bảng xếp hạng cập nhật ngay khi có điểm mới.', 'The leaderboard updates as soon as points are earned.')}
          />
        )
        : (
          <ChipFlipScope>
            <Card flush>
              <RowBlocks rows={page.entries} rowHeight={64}>
                {(entry) => <LeaderboardRow key={entry.userId} entry={entry} />}
              </RowBlocks>
            </Card>
          </ChipFlipScope>
        )}
      <p className={styles.footer}>{footerText(t, page, period)}</p>
    </Content>
  )
}

/** The member's own place. */
function LeaderboardHeader({ page, period }: RankingProps) {
  const t = useText()
  const { push } = useNavigation()
  const { myRank, total } = page
  return (
    <Card flush className={styles.header}>
      <ListTile
        icon={myRank === undefined ? <MdLeaderboard /> : <MdEmojiEvents className={styles.trophy} />}
        title={myRank === undefined
          ? t('Bạn chưa có trong bảng', 'You’re not on the board yet')
          : <b>{t('Hạng của bạn: #', 'Your rank: #')}{myRank}{'\u00A0/\u00A0'}{total}</b>}
        subtitle={standingText(t, page, period)}
        trailing={<Button kind="text" onClick={() => void push('/hub')}>My Hub</Button>}
      />
    </Card>
  )
}

function standingText(t: Translate, { myRank, myPoints = 0, myStars, myHearts, entries }: LeaderboardPage, period: LeaderboardPeriod): string {
  const points = formatCompactCount(myPoints)
  const isListed = entries.some(({ isMe }) => isMe)
  return [
    myRank !== undefined && t(`${points} điểm`, `${points} points`),
    myRank !== undefined && !isListed && t(`ngoài top ${entries.length}`, `outside top ${entries.length}`),
    myRank === undefined && (period === 'all'
      ? t('Kiếm điểm bằng cách test app mỗi ngày.', 'Earn points by testing apps every day.')
      : t('Kiếm điểm trong kỳ này để lên bảng.', 'Earn points this period to get on the board.')),
    myStars > 0 && `${myStars} ⭐`,
    myHearts > 0 && `${myHearts} ❤️`,
  ].filter((part) => part !== false).join(' · ')
}

function footerText(t: Translate, { entries, total, periodStart, refreshedAt }: LeaderboardPage, period: LeaderboardPeriod): string {
  const shown = entries.length
  const start = periodStart === undefined ? '' : ` (${formatDayKeyShort(periodStart)})`
  const rules = {
    week: t(
      `Tuần tính từ thứ 2${start} theo giờ VN, điểm = tổng điểm kiếm được trong tuần.`,
      `Week starts Monday${start} (Vietnam time); points = total earned this week.`,
    ),
    month: t(
      'Tháng theo giờ VN, điểm = tổng điểm kiếm được trong tháng.',
      'Calendar month (Vietnam time); points = total earned this month.',
    ),
    all: t(
      'Xếp theo tổng điểm hiện có; phụ: chuỗi dài nhất, số app đã giúp xong.',
      'Ranked by current total points; tie-breakers: longest streak, apps helped to completion.',
    ),
  }
  const time = refreshedAt && formatTime(refreshedAt)
  return [
    shown < total && t(`Hiện top ${shown}/${total}.`, `Showing top ${shown}/${total}.`),
    rules[period],
    time !== undefined && t(`Đọc lúc ${time}.`, `Read at ${time}.`),
  ].filter((part) => part !== false).join(' ')
}
