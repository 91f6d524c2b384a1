import { clsx } from 'clsx'
import { useSource } from '../backend/source.ts'
import { GlowingNameText } from '../ui/effects/GlowingNameText.tsx'
import { useText } from '../ui/strings.ts'
import { glowNamesProvider } from './glowNames.ts'
import styles from './MemberName.module.css'

interface MemberNameProps {
  id: string
  name: string
  /** Tells that it is the reader. */
  isMe?: boolean
  /** A longer name is cut; one that glows has a single line. */
  lines?: 1 | 2
  /** For its type and colour: whatever cuts the name would cut its glow, too. */
  className?: string
}

/** A member's name wherever it is shown; it glows for those who were last week's best. */
export function MemberName({ id, name, isMe = false, lines = 1, className }: MemberNameProps) {
  const t = useText()
  const rank = useSource(glowNamesProvider).data?.get(id)
  const suffix = isMe ? t(' (bạn)', ' (you)') : ''
  if (rank === undefined) return <span className={clsx(lines === 2 ? 'two-lines' : styles.name, className)}>{name}{suffix}</span>
  return (
    <GlowingNameText
      name={name} rank={rank} suffix={suffix} className={className}
      tooltip={t(`Top ${rank} tuần trước 🔥`, `Top ${rank} last week 🔥`)}
    />
  )
}
