import { clsx } from 'clsx'
import { memo } from 'react'
import { formatCompactCount } from '../../core/formats.ts'
import { DonorBadge } from '../../ui/controls/DonorBadge.tsx'
import { ListTile } from '../../ui/controls/ListTile.tsx'
import { Avatar } from '../../ui/controls/ProfileAvatar.tsx'
import { Tooltip } from '../../ui/controls/Tooltip.tsx'
import { GoldBarCountBadge } from '../../ui/effects/GoldBarCountBadge.tsx'
import type { LeaderboardEntry } from './leaderboard.ts'
import styles from './leaderboard.module.css'
import { MemberName } from '../MemberName.tsx'
import { RankMedal } from '../RankMedal.tsx'

/** One member's place in a ranking. */
export const LeaderboardRow = memo(function LeaderboardRow({ entry }: { entry: LeaderboardEntry }) {
  const { rank, userId, displayName, avatarUrl, points, isMe, goldBars } = entry
  return (
    <ListTile
      selected={isMe} className={styles.row}
      icon={(
        <span className={styles.leading}>
          <span className={styles.medal}><RankMedal rank={rank} size={24} /></span>
          <span className={styles.person}>
            <Avatar address={avatarUrl} name={displayName} radius={18} />
            {goldBars > 0 && <GoldBarCountBadge count={goldBars} />}
          </span>
        </span>
      )}
      title={<MemberName id={userId} name={displayName} isMe={isMe} lines={2} className={clsx(isMe && styles.me)} />}
      subtitle={<Merits entry={entry} />}
      trailing={<Tooltip isWhole onTap text={String(points)}><b className="title-small">{formatCompactCount(points)}</b></Tooltip>}
    />
  )
})

function Merits({ entry: { longestStreak, stars, hearts, chips, donateShow } }: { entry: LeaderboardEntry }) {
  const merits = [`${longestStreak} 🔥`, stars > 0 && `${stars} ⭐`, hearts > 0 && `${hearts} ❤️`]
  return (
    <span className="body-small">
      {merits.filter((merit) => merit !== false).join(' · ')}
      {chips > 0 && donateShow !== 'off' && <> · <DonorBadge count={chips} mode="badge" size={16} /></>}
    </span>
  )
}
