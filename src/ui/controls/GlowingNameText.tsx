import { clsx } from 'clsx'
import { useGlowPhase } from '../effects/GlowPhaseScope.tsx'
import { GlowSpriteText } from '../effects/GlowSpriteText.tsx'
import { useIsDark } from '../theme/useIsDark.ts'
import { graphemesOf } from './graphemes.ts'
import styles from './GlowingNameText.module.css'
import { tooltipProps } from './tooltip.ts'

/** How much of a name glows: rank 1 wholly, rank 10 a tenth, at least one character. Blanks don't count. */
export function glowingShareOf(name: string, rank: number): [glowing: string, rest: string] {
  const share = rank >= 1 && rank <= 10 ? 110 - 10 * rank : 0
  const characters = graphemesOf(name)
  const isCounted = (character: string) => character.trim() !== ''
  const count = characters.filter(isCounted).length
  if (share === 0 || count === 0) return ['', name]
  let left = Math.max(1, Math.floor((share * count) / 100))
  const end = characters.findIndex((character) => isCounted(character) && --left === 0) + 1
  return [characters.slice(0, end).join(''), characters.slice(end).join('')]
}

interface GlowingNameTextProps {
  name: string
  /** Last week's rank; outside 1 to 10 nothing glows. */
  rank: number
  /** Follows the name, as " (you)" does. */
  suffix?: string
  tooltip?: string
  className?: string
}

/** The golden name of one of last week's best. Inside a `GlowPhaseScope` rings of light move out of it. */
export function GlowingNameText({ name, rank, suffix = '', tooltip, className }: GlowingNameTextProps) {
  const phase = useGlowPhase()
  const isDark = useIsDark()
  const [glowing, rest] = glowingShareOf(name, rank)
  if (glowing === '') return <span className={clsx('ellipsis', styles.plain, className)}>{name}{suffix}</span>
  const line = (
    <span className={clsx(styles.line, className)} {...(tooltip === undefined ? {} : tooltipProps(tooltip, { onTap: true }))}>
      <span className={clsx(styles.gold, !phase && styles.still)} data-text={glowing}>{glowing}</span>
      {rest}{suffix}
    </span>
  )
  return phase
    ? (
      <GlowSpriteText phase={phase} text={glowing} colour={isDark ? '#ffd54f' : '#ffa000'} intensity={isDark ? 0.75 : 1}>
        {line}
      </GlowSpriteText>
    )
    : line
}
