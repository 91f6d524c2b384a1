import { useSource } from '../backend/source.ts'
import { GlowingNameText } from '../ui/effects/GlowingNameText.tsx'
import { useText } from '../ui/strings.ts'
import { glowNamesProvider } from './glowNames.ts'

interface MemberNameProps {
  id: string
  name: string
  /** Tells that it is the reader. */
  isMe?: boolean
  className?: string
}

/** A member's name wherever it is shown; it glows for those who were last week's best. */
export function MemberName({ id, name, isMe = false, className }: MemberNameProps) {
  const t = useText()
  const rank = useSource(glowNamesProvider).data?.get(id)
  const suffix = isMe ? t(' (bạn)', ' (you)') : ''
  if (rank === undefined) return <span className={className}>{name}{suffix}</span>
  return (
    <GlowingNameText
      name={name} rank={rank} suffix={suffix} className={className}
      tooltip={t(`Top ${rank} tuần trước 🔥`, `Top ${rank} last week 🔥`)}
    />
  )
}
