import { goldGlyph } from '../ui/controls/GlyphText.tsx'
import type { Translate } from '../ui/strings.ts'
import type { GroupMinimums, TestingGroup } from './group.ts'

/** How a group is called. Only self-run groups have a name of their own. */
export function groupTitle({ kind, seq, title = '' }: Pick<TestingGroup, 'kind' | 'seq' | 'title'>, t: Translate): string {
  if (kind === 'custom') return t(`Nhóm #${seq} · ${title}`, `Group #${seq} · ${title}`)
  return kind === 'mam_non' ? t(`Nhóm Mầm non #${seq}`, `Starter group #${seq}`) : t(`Nhóm #${seq}`, `Group #${seq}`)
}

export function groupStatusLabel({ status, dayIndex, totalDays }: TestingGroup, t: Translate): string {
  switch (status) {
    case 'forming': return t('Đang tạo nhóm', 'Forming')
    case 'installing': return t('Đang cài app (24h)', 'Installing apps (24h)')
    case 'active': return t(`Đang test · ngày ${dayIndex}/${totalDays}`, `Testing · day ${dayIndex}/${totalDays}`)
    case 'completed': return t('Đã hoàn thành', 'Completed')
    case 'dissolved': return t('Đã tan rã', 'Dissolved')
    default: return status
  }
}

/** What founding a self-run group costs: no gems while they are switched off. */
export const gemsAndPointsText = (gems: number, points: number, t: Translate): string =>
  gems > 0 ? t(`${gems} ngọc + ${points} điểm`, `${gems} gems + ${points} points`) : t(`${points} điểm`, `${points} points`)

/** What a self-run group asks of those who join, in one line. */
export function groupMinimumsText({ minPoints, minStars, minHearts, minGold }: GroupMinimums, t: Translate): string {
  const parts = [
    minPoints > 0 && t(`≥ ${minPoints} điểm`, `≥ ${minPoints} points`),
    minStars > 0 && `≥ ${minStars} ⭐`,
    minHearts > 0 && `≥ ${minHearts} ❤️`,
    minGold > 0 && `≥ ${minGold} ${goldGlyph}`,
  ].filter(Boolean)
  return parts.length === 0 ? t('Không đặt mức tối thiểu', 'No minimum requirements') : parts.join(' · ')
}
