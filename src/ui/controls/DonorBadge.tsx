/*
 * Draws the ice cream mark beside a name, with or without a number, and a preview of it for the
 * user's own name. The preview goes through the same `DonorBadge`, so both obey the same mode and
 * animation setting.
 */
import { useAtomValue } from 'jotai'
import { appSettingsProvider } from '../../backend/settings.ts'
import { formatCompactCountShort } from '../../core/formats.ts'
import { type DonateShow, isUiToggleOn } from '../../core/kinds.ts'
import { IceCreamChipIcon } from '../effects/IceCreamChipIcon.tsx'
import { RandomGlitch } from '../effects/RandomGlitch.tsx'
import { useText } from '../strings.ts'
import styles from './DonorBadge.module.css'
import { Avatar } from './ProfileAvatar.tsx'

/**
 * Subscribes to the settings atom, so its callers render again when the settings change.
 */
export const useChipAnimation = (): boolean => isUiToggleOn(useAtomValue(appSettingsProvider), 'chipAnimation')

interface DonorBadgeProps {
  /** Chips that somebody has given. */
  count: number
  mode: DonateShow
  size?: number
}

/** Beside the name of somebody who supports the application. */
export function DonorBadge({ count, mode, size = 16 }: DonorBadgeProps) {
  // Also picks the separator for the short count: a comma in Vietnamese, a point in English.
  const t = useText()
  const animate = useChipAnimation()
  // Must stay below the hooks: `count` and `mode` can change between renders, and React needs the
  // same hooks called each time.
  if (count <= 0 || mode === 'off') return null
  return (
    <span className={styles.badge}>
      {mode === 'count' && formatCompactCountShort(count, t(',', '.'))}
      <RandomGlitch enabled={animate} minGap={40} maxGap={90}>
        <IceCreamChipIcon size={size} animate={animate} />
      </RandomGlitch>
    </span>
  )
}

interface DonorPreviewChipProps {
  profile: { avatarUrl: string | undefined; displayName: string }
  /**
   * Below 1 the preview passes 20 instead, as `DonorBadge` draws nothing for 0; a count of 3 stays
   * 3. Mode `off` still hides the badge.
   */
  count: number
  mode: DonateShow
}

/** How the user's name will look to others. The badge shows even before the first chip. */
export const DonorPreviewChip = ({ profile, count, mode }: DonorPreviewChipProps) => (
  <span className={styles.preview}>
    <Avatar address={profile.avatarUrl} name={profile.displayName} radius={10} letterSize={11} />
    <span className={styles.name}>{profile.displayName === '' ? '…' : profile.displayName}</span>
    <DonorBadge count={count < 1 ? 20 : count} mode={mode} />
  </span>
)
