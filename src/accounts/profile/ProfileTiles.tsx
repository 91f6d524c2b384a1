import { useEffect, type ReactNode } from 'react'
import { MdStar } from 'react-icons/md'
import { phone } from '#phone'
import { useScope } from '../../backend/scope.ts'
import { useSource } from '../../backend/source.ts'
import type { UserProfile } from '../../backend/userProfile.ts'
import { formatCompactCount } from '../../core/formats.ts'
import { Card } from '../../ui/controls/Card.tsx'
import { FlameView } from '../../ui/effects/FlameView.tsx'
import { useText } from '../../ui/strings.ts'
import { GemsTile } from './GemsTile.tsx'
import { quotaStreakProvider } from './quotaStreak.ts'
import styles from './tiles.module.css'

/** The member's three headline numbers. */
export function ProfileTiles({ profile }: { profile: UserProfile }) {
  const t = useText()
  const scope = useScope()
  const streak = useSource(quotaStreakProvider).data
  useEffect(() => phone.onForegroundChange((isForeground) => {
    if (isForeground) void scope.refresh(quotaStreakProvider)
  }), [scope])
  return (
    <div className={styles.tiles}>
      <ProfileStatTile
        icon={<MdStar />} value={formatCompactCount(profile.points)} label={t('Điểm', 'Points')}
        caption={profile.rankAll === undefined ? undefined : t(`hạng #${profile.rankAll}`, `rank #${profile.rankAll}`)}
      />
      <ProfileStatTile
        icon={<StreakFlameIcon streak={streak} />} value={profile.longestStreak} label={t('Chuỗi dài nhất', 'Longest streak')}
        caption={streak === undefined ? undefined : t(`hiện tại: ${streak}`, `current: ${streak}`)}
      />
      <GemsTile profile={profile} />
    </div>
  )
}

interface ProfileStatTileProps {
  icon: ReactNode
  value: ReactNode
  label: string
  caption?: string
}

const ProfileStatTile = ({ icon, value, label, caption }: ProfileStatTileProps) => (
  <Card flush className={styles.tile}>
    <span className={styles.icon}>{icon}</span>
    <span className={styles.value}>{value}</span>
    <span className={styles.label}>{label}</span>
    {caption !== undefined && <span className={styles.caption}>{caption}</span>}
  </Card>
)

/** The longer the current streak, the larger its flame; the largest rises above its place. */
export function flameOf(streak: number | undefined): { width: number; height: number; level: number } {
  if (streak === undefined || streak <= 7) return { width: 20, height: 24, level: 1 }
  return streak <= 14 ? { width: 28, height: 34, level: 1 } : { width: 58, height: 50, level: 1.4 }
}

const StreakFlameIcon = ({ streak }: { streak: number | undefined }) => {
  const flame = flameOf(streak)
  return <span className={styles.flame}><FlameView key={flame.width} {...flame} /></span>
}
