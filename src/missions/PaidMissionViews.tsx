/*
 * Draws two cards for paid missions: the owner's view of escrow and open payments, and the list of
 * what a tester needs to join. The owner's card contains the second one, fed from the same mission
 * info. Both only display what they are given; moving to the escrow or payment screen happens
 * here, while cancelling is left to the caller.
 */
import {
  MdCancel, MdCheckCircle, MdChecklist, MdGppMaybe, MdHourglassTop, MdPayments, MdQrCode2, MdUndo, MdVerifiedUser,
} from 'react-icons/md'
import { formatVnd, formatVndDigits } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { TokenIconLine } from '../ui/controls/NoteLine.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import type { Mission } from './mission.ts'
import styles from './MissionCards.module.css'
import { hasEscrowDetails, type VndJoinRequirements, type VndMissionInfo } from './vndMission.ts'

interface PaidOwnerMissionCardProps {
  mission: Mission
  vnd: VndMissionInfo
  /**
   * Disables only the cancel button; the ways to the other screens stay open meanwhile.
   */
  busy: boolean
  onCancel: () => void
}

/**
 * One of two conditions for the cancel button, the other being that nobody has joined. A paused
 * mission with 0 members can be cancelled here, an open one with 1 member can't, and a status
 * outside this list hides the button.
 */
const cancellable = ['pending_approval', 'scheduled', 'open', 'paused']

/** What the owner of a paid mission has deposited and still owes. */
export function PaidOwnerMissionCard({ mission: { id, status, membersCount }, vnd, busy, onCancel }: PaidOwnerMissionCardProps) {
  const t = useText()
  const { push } = useNavigation()
  // Only for display: the icon and colour beside it follow the escrowFull flag, not a comparison
  // of these two amounts.
  const received = `${formatVnd(vnd.escrowReceived)} / ${formatVnd(vnd.escrowTotal)}`
  return (
    <Card className={styles.stack}>
      <h2 className="title-medium">{t('Nhiệm vụ của bạn', 'Your mission')}</h2>
      {status === 'pending_approval' && (
        <TokenIconLine
          icon={<MdHourglassTop />} color="var(--gold-text)"
          text={t(
            'Chờ admin duyệt — duyệt xong nhiệm vụ mới hiện cho tester.',
            'Awaiting admin approval — testers see the mission once it is approved.',
          )}
        />
      )}
      {vnd.rejectReason && (
        <TokenIconLine
          icon={<MdCancel />} color="var(--error)"
          text={t(`Admin từ chối: ${vnd.rejectReason}`, `Rejected by admin: ${vnd.rejectReason}`)}
        />
      )}
      <TokenIconLine
        icon={vnd.escrowFull ? <MdVerifiedUser /> : <MdGppMaybe />} color={vnd.escrowFull ? 'var(--success)' : 'var(--error)'}
        text={t(`Đã nhận ${received}`, `Received ${received}`)}
      />
      {vnd.payoutsOpen > 0 && (
        <TokenIconLine
          icon={<MdPayments />} color="var(--primary)"
          text={t(`${vnd.payoutsOpen} khoản chưa xong`, `${vnd.payoutsOpen} open ${plural(vnd.payoutsOpen, 'payment', 'payments')}`)}
        />
      )}
      <JoinRequirementsCard req={vnd.req} />
      <p className="body-small muted">
        {t(
          'Bài được duyệt thì bạn chuyển khoản cho tester (khi tài khoản tester đủ điều kiện) rồi tải ảnh lên ở mục Tiền VND.',
          'When a report is accepted, transfer the money to the tester (once their account qualifies) and upload a screenshot in the VND money screen.',
        )}
      </p>
      <div className={styles.actions}>
        {hasEscrowDetails(vnd) && (
          <Button kind="outlined" icon={<MdQrCode2 />} onClick={() => void push(pathTo('/missions/:id/escrow', { id }))}>
            {t('Chốt', 'Escrow')}
          </Button>
        )}
        <Button kind="outlined" icon={<MdPayments />} onClick={() => void push('/vnd?tab=owe')}>{t('Tiền VND', 'VND payments')}</Button>
        {cancellable.includes(status) && membersCount === 0 && (
          <Button kind="text" icon={<MdUndo />} disabled={busy} onClick={onCancel}>{t('Hủy nhiệm vụ', 'Cancel mission')}</Button>
        )}
      </div>
    </Card>
  )
}

/** The least that a tester must have to join, beside what the viewer has; nothing when the owner asks for nothing. */
export function JoinRequirementsCard({ req }: { req: VndJoinRequirements }) {
  const t = useText()
  // Absent when nothing is known about the viewer. The minimums are then listed without a verdict.
  const { mine } = req
  // Each entry brings its own format, used for both the minimum and what the viewer has. Hearts
  // need a fallback of their own: a known viewer without a hearts value counts as having 0, while
  // an unknown viewer must stay undefined. Minimums of 0 are dropped, as they ask for nothing.
  const lines = [
    { minimum: req.minPoints, label: t('Điểm xếp hạng', 'Ranking points'), format: formatVndDigits, has: mine?.points },
    { minimum: req.minHearts, label: '❤️', format: formatVndDigits, has: mine && (mine.hearts ?? 0) },
    { minimum: req.minGold, label: '[gold]', format: String, has: mine?.gold },
    { minimum: req.minStreak, label: '🔥', format: formatVndDigits, has: mine?.streak },
  ].filter(({ minimum }) => minimum > 0)
  // Without this an empty card with only its heading would be left.
  if (lines.length === 0) return null
  return (
    <Card className={styles.stack}>
      <h3 className="title-small">{t('Điều kiện tham gia', 'Requirements to join')}</h3>
      {lines.map(({ minimum, label, format, has }) => {
        // A gold minimum of 5 reads "[gold] ≥ 5".
        const needed = `${label} ≥ ${format(minimum)}`
        // Has to come before the comparison: undefined >= 5 is false, so an unknown value would be
        // shown as a missed requirement instead of a neutral line.
        if (has === undefined) return <TokenIconLine key={label} icon={<MdChecklist />} color="var(--on-surface-variant)" text={needed} />
        // Having exactly the minimum is enough: 5 of 5 is met, 4 of 5 isn't.
        const isMet = has >= minimum
        return (
          <TokenIconLine
            key={label} icon={isMet ? <MdCheckCircle /> : <MdCancel />} color={isMet ? 'var(--success)' : 'var(--error)'}
            text={t(`${needed} · bạn có ${format(has)}`, `${needed} · you have ${format(has)}`)}
          />
        )
      })}
    </Card>
  )
}
