import { MdAutoDelete } from 'react-icons/md'
import { InfoChip } from '../ui/controls/Chip.tsx'
import { MinuteTicker } from '../ui/controls/timers.tsx'
import { type Translate, useText } from '../ui/strings.ts'

/** In minutes for the last hour, before that in begun hours. */
export function removalCountdownText(t: Translate, removedAt: Date, now: number): string {
  const minutes = Math.max(1, Math.trunc((removedAt.getTime() - now) / 60_000))
  if (minutes < 60) return t(`Tự xóa sau ${minutes} phút`, `Removed in ${minutes} min`)
  const hours = Math.ceil(minutes / 60)
  return t(`Tự xóa sau ${hours} giờ`, `Removed in ${hours}h`)
}

/** How long something stays before it is removed by itself. */
export function RemovalCountdownChip({ removedAt, onClick }: { removedAt: Date; onClick?: () => void }) {
  const t = useText()
  return (
    <MinuteTicker>
      {(now) => <InfoChip icon={<MdAutoDelete />} label={removalCountdownText(t, removedAt, now)} onClick={onClick} />}
    </MinuteTicker>
  )
}
