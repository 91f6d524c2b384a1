import { useState } from 'react'
import { MdAutorenew } from 'react-icons/md'
import { useScope } from '../../backend/scope.ts'
import { useSource } from '../../backend/source.ts'
import { userProfileProvider } from '../../backend/userProfile.ts'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { TabPages } from '../../ui/controls/TabPages.tsx'
import { Tabs } from '../../ui/controls/Tabs.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'
import { type LeaderboardPeriod, refreshLeaderboards, refreshLeaderboardsNow } from './leaderboard.ts'
import styles from './leaderboard.module.css'
import { LeaderboardPeriodView } from './LeaderboardPeriodView.tsx'

/** Where everybody stands this week, this month and altogether. */
export function LeaderboardScreen() {
  const t = useText()
  const [period, setPeriod] = useState<LeaderboardPeriod>('all')
  const isAdmin = useSource(userProfileProvider).data?.isAdmin === true
  return (
    <main className={styles.screen}>
      <div className={styles.strip}>
        {isAdmin && <RecomputeButton />}
        <Tabs
          value={period} onChange={setPeriod} label={t('Xếp hạng', 'Ranking')}
          options={[
            { value: 'week', label: t('Tuần', 'Week') },
            { value: 'month', label: t('Tháng', 'Month') },
            { value: 'all', label: t('Mọi lúc', 'All time') },
          ]}
        />
      </div>
      <TabPages
        value={period} onChange={setPeriod}
        pages={{
          week: <LeaderboardPeriodView period="week" />,
          month: <LeaderboardPeriodView period="month" />,
          all: <LeaderboardPeriodView period="all" />,
        }}
      />
    </main>
  )
}

function RecomputeButton() {
  const t = useText()
  const scope = useScope()
  const { showToast, showErrorToast } = useToast()
  async function recompute() {
    try {
      await refreshLeaderboardsNow()
      void refreshLeaderboards(scope)
      showToast(t('Đã tính lại bảng xếp hạng', 'Leaderboard recomputed'))
    } catch (error) {
      showErrorToast(error)
    }
  }
  return <IconButton icon={<MdAutorenew />} label={t('Admin: tính lại ngay', 'Admin: recompute now')} onClick={() => void recompute()} />
}
