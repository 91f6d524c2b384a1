/*
 * Shows points, longest streak and gems side by side. Points and the longest streak come with the
 * profile, while the current streak has its own source, which is fetched again whenever the
 * application returns to the foreground. That streak also picks the size of the flame.
 */
import { useEffect } from 'react'
import { MdStar } from 'react-icons/md'
import { phone } from '#phone'
import { useScope } from '../../backend/scope.ts'
import { useSource } from '../../backend/source.ts'
import type { UserProfile } from '../../backend/userProfile.ts'
import { formatCompactCount } from '../../core/formats.ts'
import { FlameView } from '../../ui/effects/FlameView.tsx'
import { useText } from '../../ui/strings.ts'
import { GemsTile } from './GemsTile.tsx'
import { quotaStreakProvider } from './quotaStreak.ts'
import { StatTile, StatTiles } from './StatTile.tsx'
import styles from './tiles.module.css'

/** The member's three headline numbers. */
export function ProfileTiles({ profile }: { profile: UserProfile }) {
  const t = useText()
  const scope = useScope()
  // Undefined as long as there is no streak to show: the caption is then left out and the flame
  // takes its smallest size. A streak of 0 does get a caption.
  const streak = useSource(quotaStreakProvider).data
  const { points, rankAll, longestStreak } = profile
  // The arrow function returns what onForegroundChange returns, so React ends the subscription on
  // unmount or when the scope changes. Braces without a return would leave the listener behind.
  useEffect(() => phone.onForegroundChange((isForeground) => {
    if (isForeground) void scope.refresh(quotaStreakProvider)
  }), [scope])
  return (
    <StatTiles>
      <StatTile icon={<MdStar />} value={formatCompactCount(points)} label={t('Điểm', 'Points')}>
        {rankAll !== undefined && <span className={styles.caption}>{t(`hạng #${rankAll}`, `rank #${rankAll}`)}</span>}
      </StatTile>
      <StatTile icon={<StreakFlameIcon streak={streak} />} value={longestStreak} label={t('Chuỗi dài nhất', 'Longest streak')}>
        {streak !== undefined && <span className={styles.caption}>{t(`hiện tại: ${streak}`, `current: ${streak}`)}</span>}
      </StatTile>
      <GemsTile profile={profile} />
    </StatTiles>
  )
}

/** The longer the current streak, the larger its flame; the largest rises above its place. */
function flameOf(streak: number | undefined): { width: number; height: number; level: number } {
  // The limits belong to the smaller flame: 7 days is still the smallest, 8 to 14 the middle one,
  // and 15 the first with the largest.
  if (streak === undefined || streak <= 7) return { width: 20, height: 24, level: 1 }
  return streak <= 14 ? { width: 28, height: 34, level: 1 } : { width: 58, height: 50, level: 1.4 }
}

/**
 * The key is the width, which differs between the three sizes, so FlameView is mounted anew when
 * the size changes and kept while it stays the same.
 */
const StreakFlameIcon = ({ streak }: { streak: number | undefined }) => {
  const flame = flameOf(streak)
  return <span className={styles.flame}><FlameView key={flame.width} {...flame} /></span>
}
