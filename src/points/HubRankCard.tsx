import { formatCompactCount } from '../core/formats.ts'
import { Card } from '../ui/controls/Card.tsx'
import { useText } from '../ui/strings.ts'
import styles from './HubRankCard.module.css'
import type { HubRank, MyHubStats } from './myHub.ts'
import { RankMedal } from './RankMedal.tsx'

/** The member's place in each ranking. */
export function HubRankCard({ stats: { ranks } }: { stats: MyHubStats }) {
  const t = useText()
  return (
    <Card className={styles.card}>
      <h2 className="title-medium">{t('Hạng của bạn', 'Your rank')}</h2>
      <div>
        <RankColumn label={t('Tuần', 'Week')} rank={ranks.week} />
        <RankColumn label={t('Tháng', 'Month')} rank={ranks.month} />
        <RankColumn label={t('Mọi lúc', 'All time')} rank={ranks.all} />
      </div>
    </Card>
  )
}

function RankColumn({ label, rank }: { label: string; rank: HubRank | undefined }) {
  const t = useText()
  return (
    <div className={styles.rank}>
      <span className={styles.period}>{label}</span>
      {rank
        ? (
          <>
            <span className={styles.place}><RankMedal rank={rank.rank} size={22} /><small>/{rank.total}</small></span>
            <span className="body-small">{formatCompactCount(rank.points)}{t(' đ', ' pts')}</span>
          </>
        )
        : <span className={styles.place}>—</span>}
    </div>
  )
}
