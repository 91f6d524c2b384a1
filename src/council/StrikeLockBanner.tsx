/*
 * Shows a warning card with the end of the strike lock and the strike count, and opens the lock
 * screen on a tap. It renders nothing while the profile carries no lock time.
 */
import type { UserProfile } from '../backend/userProfile.ts'
import { formatTimeDayMonth } from '../core/formats.ts'
import { WarningCard } from '../ui/controls/WarningCard.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { StrikeLockEmblem } from './StrikeLockEmblem.tsx'

/** As long as the status carries the lock: the server lifts it, not the phone's clock. */
export function StrikeLockBanner({ profile: { strikeLockedUntil, strikes, strikeLimit } }: { profile: UserProfile }) {
  const t = useText()
  const { push } = useNavigation()
  // This return comes after the hooks, so they run in the same order whether or not there is a
  // lock.
  if (!strikeLockedUntil) return null
  const time = formatTimeDayMonth(strikeLockedUntil)
  return (
    <WarningCard icon={<StrikeLockEmblem size={40} />} onClick={() => void push('/strike-lock')}>
      {t(
        `Khóa cảnh báo tới ${time} · ${strikes.length}/${strikeLimit} cảnh báo. Chỉ test được app trong nhóm của bạn.`,
        `Strike lock until ${time} · ${strikes.length}/${strikeLimit} strikes. You can only test apps in your group.`,
      )}
    </WarningCard>
  )
}
