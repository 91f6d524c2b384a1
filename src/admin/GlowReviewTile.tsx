/*
 * Draws one row of the weekly glow ranking: its rank, the name with the glow it would get, a line
 * of facts, a line of warnings and the decision buttons. statusOf turns the row into a label and a
 * tone; the label goes on into factsOf, and the tone styles both text lines once the row is no
 * longer pending. The tile keeps no state and saves nothing, it hands the chosen status to
 * onDecide.
 */
import { clsx } from 'clsx'
import { MdCancel, MdCheckCircle, MdUndo } from 'react-icons/md'
import { formatCompactCount } from '../core/formats.ts'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { Avatar } from '../ui/controls/ProfileAvatar.tsx'
import { ProgressRing } from '../ui/controls/Progress.tsx'
import { GlowingNameText } from '../ui/effects/GlowingNameText.tsx'
import type { GlowStatus } from './adminCalls.ts'
import styles from './GlowReview.module.css'
import type { GlowReviewRow } from './glowWeek.ts'

interface GlowReviewTileProps {
  row: GlowReviewRow
  /** Only then can anything be decided. */
  isActive: boolean
  /**
   * This row's own decision is being saved: a ring replaces its buttons, while isAnyBusy merely
   * disables them.
   */
  isDeciding: boolean
  isAnyBusy: boolean
  /**
   * Gets 'pending' to undo a decision. Approval is offered for a pending row in the top, so a
   * rejected row has to be undone before it can be approved.
   */
  onDecide: (status: GlowStatus) => void
}

/** A name as it will glow, what speaks against it, and the decisions that are left. */
export function GlowReviewTile({ row, isActive, isDeciding, isAnyBusy, onDecide }: GlowReviewTileProps) {
  // Where the two ranks differ both are shown: effective 1 and raw 2 read "#1" and "gốc #2". A row
  // without an effective rank shows a dash instead.
  const { displayName, effectiveRank, rawRank, inTop, status } = row
  const warnings = warningsOf(row)
  const { label, tone } = statusOf(row)
  return (
    <div className={styles.tile}>
      <div className={styles.rank}>
        <b>{effectiveRank === undefined ? '—' : `#${effectiveRank}`}</b>
        {effectiveRank !== rawRank && <span>gốc #{rawRank}</span>}
      </div>
      <Avatar address={row.avatarUrl} name={displayName} radius={18} />
      <div className={styles.texts}>
        <GlowingNameText name={displayName} rank={glowRankOf(row)} />
        <p className={clsx('body-small', status !== 'pending' && styles[tone])}>{factsOf(row, label).join(' · ')}</p>
        {warnings.length > 0 && <p className={clsx('body-small', status !== 'pending' && styles[tone])}>⚠ {warnings.join(', ')}</p>}
      </div>
      {isActive && (
        <div className={styles.decisions}>
          {isDeciding && <ProgressRing size={20} stroke={2} label="Đang lưu" className={styles.deciding} />}
          {!isDeciding && status === 'pending' && inTop && (
            <IconButton icon={<MdCheckCircle className={styles.good} />} label="Duyệt" disabled={isAnyBusy} onClick={() => onDecide('approved')} />
          )}
          {!isDeciding && status !== 'rejected' && (
            <IconButton icon={<MdCancel className="danger" />} label="Loại" disabled={isAnyBusy} onClick={() => onDecide('rejected')} />
          )}
          {!isDeciding && status !== 'pending' && (
            <IconButton icon={<MdUndo />} label="Bỏ quyết định" disabled={isAnyBusy} onClick={() => onDecide('pending')} />
          )}
        </div>
      )}
    </div>
  )
}

/**
 * Outside the top, or without an effective rank, this is 0, which factsOf reads as no glow to
 * mention.
 */
const glowRankOf = ({ inTop, effectiveRank = 0 }: GlowReviewRow): number => (inTop ? effectiveRank : 0)

function factsOf(row: GlowReviewRow, status: string): string[] {
  const rank = glowRankOf(row)
  const facts = [`${formatCompactCount(row.points)} điểm`]
  // Rank 1 gives 100%, rank 2 gives 90% and rank 10 gives 10%. From rank 12 on the formula would
  // turn negative, hence the fixed 0 beyond 10.
  if (rank >= 1) facts.push(`sáng ${rank <= 10 ? 110 - 10 * rank : 0}%`)
  facts.push(status)
  // A pending row leaves the reviewer out, even if it still carries a name.
  if (row.reviewerName !== undefined && row.status !== 'pending') facts.push(row.reviewerName)
  return facts
}

/**
 * The order matters: a rejection wins whether or not the row is in the top, and whatever is not
 * approved counts as waiting. The place in the top makes a difference for approved rows alone.
 */
function statusOf({ status, inTop, notified }: GlowReviewRow): { label: string; tone: 'good' | 'quiet' | 'bad' | 'waiting' } {
  if (status === 'rejected') return { label: 'Đã loại', tone: 'bad' }
  if (status !== 'approved') return { label: 'Chờ duyệt', tone: 'waiting' }
  return inTop
    ? { label: `Đã duyệt${notified ? ', đã báo' : ''}`, tone: 'good' }
    : { label: 'Đã duyệt, ngoài top → không sáng', tone: 'quiet' }
}

/**
 * Each condition adds one text or none, so a row with nothing against it gives an empty list and
 * the tile drops the whole line.
 */
const warningsOf = ({ banned, reportsRejected, reportsSuspect }: GlowReviewRow): string[] => [
  ...(banned ? ['đang bị khóa'] : []),
  ...(reportsRejected > 0 ? [`${reportsRejected} báo cáo bị từ chối`] : []),
  ...(reportsSuspect > 0 ? [`${reportsSuspect} báo cáo nghi vấn`] : []),
]
