import { clsx } from 'clsx'
import { useSyncExternalStore } from 'react'
import { Tooltip } from '../controls/Tooltip.tsx'
import styles from './GlowingNameText.module.css'
import { useGlowPhase } from './GlowPhaseScope.tsx'
import { GlowSpriteText } from './GlowSpriteText.tsx'

/** The first rank's whole name glows, the tenth's first tenth, counted in visible characters. */
export function glowingShareOf(name: string, rank: number): readonly [glowing: string, rest: string] {
  const share = rank >= 1 && rank <= 10 ? 110 - 10 * rank : 0
  const characters = Array.from(new Intl.Segmenter().segment(name))
  const visible = characters.filter(({ segment }) => segment.trim() !== '')
  if (share === 0 || visible.length === 0) return ['', name]
  const last = visible[Math.max(1, Math.floor((share * visible.length) / 100)) - 1]
  const end = last ? last.index + last.segment.length : 0
  return [name.slice(0, end), name.slice(end)]
}

function onThemeChange(listener: () => void): () => void {
  const observer = new MutationObserver(listener)
  observer.observe(document.documentElement, { attributes: true, attributeFilter: ['data-theme'] })
  return () => observer.disconnect()
}

const isDarkTheme = (): boolean => document.documentElement.dataset.theme === 'dark'

interface GlowingNameTextProps {
  name: string
  /** Last week's rank. */
  rank: number
  suffix?: string
  tooltip?: string
  className?: string
}

/** The golden, glowing name of one of last week's top ten. */
export function GlowingNameText({ name, rank, suffix = '', tooltip, className }: GlowingNameTextProps) {
  const phase = useGlowPhase()
  const isDark = useSyncExternalStore(onThemeChange, isDarkTheme)
  const [glowing, rest] = glowingShareOf(name, rank)
  if (glowing === '') return <span className={clsx(styles.line, className)}>{name}{suffix}</span>

  // the gold is a picture behind transparent letters, so their shadows need a copy of the letters below it
  const line = (
    <span className={clsx(styles.line, styles.shaded, phase === undefined && styles.still)} data-text={glowing}>
      <span className={styles.gold}>{glowing}</span>{rest}{suffix}
    </span>
  )
  const view = phase
    ? (
      <GlowSpriteText
        isMoving={phase === 'moving'} text={glowing} colour={isDark ? '#ffd54f' : '#ffa000'} intensity={isDark ? 0.75 : 1}
      >
        {line}
      </GlowSpriteText>
      )
    : line
  return tooltip === undefined
    ? <span className={clsx(styles.whole, className)}>{view}</span>
    : <Tooltip text={tooltip} className={clsx(styles.whole, className)}>{view}</Tooltip>
}
