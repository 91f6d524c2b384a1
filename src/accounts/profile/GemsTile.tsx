/*
 * Shows a member's report count with their gems on the icon and the progress to the next gem
 * below. One value, gems, decides the form: without it the badge shows 0, the progress is left out
 * and the tile can't be clicked. The small components below only draw the numbers they are handed.
 */
import { showGemHelpDialog } from '../../catalogue/perkLimits.tsx'
import type { UserProfile } from '../../backend/userProfile.ts'
import { areGemsOff, availableGems, type GemBalance } from '../../core/balances.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { GemIcon } from '../../ui/controls/GemIcon.tsx'
import { GemGlyphText, gemGlyph } from '../../ui/controls/GlyphText.tsx'
import { Tooltip } from '../../ui/controls/Tooltip.tsx'
import { plural } from '../../ui/strings/english.ts'
import { useText } from '../../ui/strings.ts'
import { StatTile } from './StatTile.tsx'
import styles from './tiles.module.css'

/** The reports that the member sent, and the gems they earned. */
export function GemsTile({ profile }: { profile: UserProfile }) {
  const t = useText()
  const dialogs = useDialogs()
  // Everything about gems below depends on this value, not on profile.gems. The report count is
  // the exception: it still prefers profile.gems and falls back to reportsTotal.
  const gems = areGemsOff(profile.gems) ? undefined : profile.gems
  const available = gems ? availableGems(gems) : 0
  return (
    <StatTile
      icon={(
        <Tooltip text={t(`${available} viên ngọc`, `${available} ${plural(available, 'gem', 'gems')}`)}>
          <GemIcon size={30} faded={available === 0} />
          <GemCountBadge count={available} />
        </Tooltip>
      )}
      value={profile.gems?.reports ?? profile.reportsTotal}
      label={t('Báo cáo', 'Reports')}
      onClick={gems && (() => void showGemHelpDialog(dialogs, gems))}
    >
      {gems && <NextGem gems={gems} />}
    </StatTile>
  )
}

/**
 * With perGem 5 and missing 2, the share is (5 − 2) / 5, so the bar is 60% full and the caption
 * says "2 more".
 */
function NextGem({ gems: { perGem, missing } }: { gems: GemBalance }) {
  const t = useText()
  return (
    <>
      <GemProgressBar share={(perGem - missing) / perGem} />
      <GemGlyphText className={styles.caption} text={t(`còn ${missing} → +1 ${gemGlyph}`, `${missing} more → +1 ${gemGlyph}`)} />
    </>
  )
}

/**
 * Hidden from screen readers, since the tooltip around it has the same count in words. An
 * undefined data-empty leaves the attribute out, so that styles can match its mere presence.
 */
const GemCountBadge = ({ count }: { count: number }) => (
  <span className={styles.gemCount} data-empty={count === 0 || undefined} aria-hidden>{count}</span>
)

/**
 * The share is held between 0 and 1, so a missing count above perGem gives an empty bar and not a
 * negative width.
 */
const GemProgressBar = ({ share }: { share: number }) => (
  <span className={styles.gemTrack}>
    <span style={{ width: `${100 * Math.min(1, Math.max(0, share))}%` }} />
  </span>
)
