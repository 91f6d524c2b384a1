/*
 * Cards through which a member acts on a group: what they may do while it fills, the leader's
 * buttons, and the vote to dissolve it. The components hold no state and do no backend work. They
 * read the group detail from props, decide from its status, kind and votes what to show, and
 * report taps through callbacks to the parent. The parent's busy flag disables the buttons that
 * change the group, so a second tap can't start another action meanwhile.
 */
import {
  MdDelete, MdExitToApp, MdFlag, MdHowToVote, MdLock, MdLockOpen, MdMilitaryTech, MdPlayArrow, MdShare, MdSwapHoriz, MdThumbDown,
  MdThumbUp, MdTimer,
} from 'react-icons/md'
import { formatTimeDayMonth } from '../core/formats.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { Tooltip } from '../ui/controls/Tooltip.tsx'
import { useText } from '../ui/strings.ts'
import { activeMembersOf, type GroupDetail, type GroupVote, hasLeft, openVoteOf } from './groupDetail.ts'
import { GroupButtonRow, GroupChip, GroupChipWrap, GroupColumn, GroupHeaderRow } from './GroupParts.tsx'
import { votesNeeded } from './groupRules.ts'
import { StartVote } from './StartVote.tsx'

interface PanelProps {
  detail: GroupDetail
  busy: boolean
}

interface FormingGroupPanelProps extends PanelProps {
  onVote: (startNow: boolean) => void
  onChangeApp: () => void
  onLeave: () => void
}

/** What a member may still do while the group fills. */
export function FormingGroupPanel({ detail: { group }, busy, onVote, onChangeApp, onLeave }: FormingGroupPanelProps) {
  const t = useText()
  // For kinds other than custom, earlyVoteOpen decides between the vote itself and a hint that
  // names earlyMin. Nothing here compares the member count with earlyMin, so the two can't
  // disagree about when voting starts. Custom groups get neither, just the two buttons below.
  const { kind, earlyMin, earlyVoteOpen } = group
  return (
    <Card>
      <GroupColumn>
        {kind !== 'custom' && (earlyVoteOpen
          ? <StartVote vote={group} busy={busy} onVote={onVote} />
          : (
            <p className="body-medium muted">
              {t(
                `Đủ ${earlyMin} người thì mọi người biểu quyết "Test luôn" được.`,
                `At ${earlyMin} members everyone can vote "Start now".`,
              )}
            </p>
          ))}
        <GroupButtonRow>
          <Button kind="outlined" icon={<MdSwapHoriz />} disabled={busy} onClick={onChangeApp}>{t('Đổi app', 'Change app')}</Button>
          <Button kind="outlined" icon={<MdExitToApp />} disabled={busy} onClick={onLeave}>{t('Rời hàng đợi', 'Leave queue')}</Button>
        </GroupButtonRow>
      </GroupColumn>
    </Card>
  )
}

interface LeaderToolsPanelProps extends PanelProps {
  onStart: () => void
  onPassword: () => void
  onCancel: () => void
  /**
   * The invite button is the one that ignores busy, so inviting stays possible while another
   * action runs.
   */
  onInvite: () => void
}

/**
 * Start, invite and cancel appear while the group is forming; the password button stays in other
 * statuses too. The panel doesn't check who the user is, so the parent has to decide whether to
 * show it.
 */
export function LeaderToolsPanel({ detail, busy, onStart, onPassword, onCancel, onInvite }: LeaderToolsPanelProps) {
  const t = useText()
  const { status, hasPassword } = detail.group
  const isForming = status === 'forming'
  // Counts what activeMembersOf returns instead of reading group.memberCount. With 1 such member
  // the start button is disabled and the subtitle says why; with 2 the button works and the
  // subtitle is empty, which the header row leaves out.
  const canStart = activeMembersOf(detail).length >= 2
  return (
    <Card>
      <GroupColumn>
        <GroupHeaderRow
          icon={<MdMilitaryTech />} tone="third" title={t('Trưởng nhóm', 'Leader tools')}
          subtitle={isForming && !canStart ? t('Cần ít nhất 2 người để bắt đầu', 'At least 2 members are needed to start') : ''}
        />
        {isForming && (
          <GroupButtonRow>
            <Button icon={<MdPlayArrow />} disabled={!canStart || busy} onClick={onStart}>{t('Bắt đầu luôn', 'Start now')}</Button>
            <Button kind="tonal" wide icon={<MdShare />} onClick={onInvite}>{t('Mời', 'Invite')}</Button>
          </GroupButtonRow>
        )}
        <GroupButtonRow>
          <Button kind="outlined" icon={hasPassword ? <MdLock /> : <MdLockOpen />} disabled={busy} onClick={onPassword}>
            {t('Mật mã', 'Password')}
          </Button>
          {isForming && (
            <Button kind="outlined" danger icon={<MdDelete />} disabled={busy} onClick={onCancel}>{t('Hủy nhóm', 'Cancel group')}</Button>
          )}
        </GroupButtonRow>
      </GroupColumn>
    </Card>
  )
}

interface DissolveVotePanelProps extends PanelProps {
  onOpen: () => void
  /**
   * Gets the vote along with the answer, so the parent knows which vote the ballot belongs to
   * without looking it up again.
   */
  onCast: (vote: GroupVote, agree: boolean) => void
}

/** The vote that ends a running group before its time, or the way to open one. */
export function DissolveVotePanel({ detail, busy, onOpen, onCast }: DissolveVotePanelProps) {
  // An open vote comes before the status check: whoever can load the detail sees it, even after
  // leaving the group.
  const vote = openVoteOf(detail)
  const isVoter = !hasLeft(detail)
  if (vote) {
    // Somebody who has left gets no callback, and OpenVote takes the missing callback as the sign
    // to hide both ballot buttons while still showing the counts.
    const cast = isVoter ? (agree: boolean) => onCast(vote, agree) : undefined
    return <OpenVote vote={vote} memberCount={detail.group.memberCount} busy={busy} onCast={cast} />
  }
  // Without an open vote, a new one can be started while the group is installing or active. In
  // other statuses, or for somebody who left, the expression below is false, which React renders
  // as nothing.
  const isRunning = detail.group.status === 'installing' || detail.group.status === 'active'
  return isRunning && isVoter && <VoteOpener canOpen={detail.canOpenVote} busy={busy} onOpen={onOpen} />
}

/**
 * When canOpen is false the card stays, with a disabled button and a subtitle that explains the
 * wait. The flag comes from the detail; no time is calculated here.
 */
function VoteOpener({ canOpen, busy, onOpen }: { canOpen: boolean; busy: boolean; onOpen: () => void }) {
  const t = useText()
  return (
    <Card>
      <GroupHeaderRow
        icon={<MdHowToVote />} tone="second" title={t('Biểu quyết tan rã', 'Dissolve vote')}
        subtitle={canOpen ? '' : t('Vừa có biểu quyết kết thúc, chờ 24h.', 'A vote just ended; wait 24h.')}
        trailing={(
          <Tooltip
            text={t('Quá bán cả nhóm đồng ý trong 48h → tan rã.', 'Majority of the group agrees within 48h → dissolved.')}
          >
            <Button kind="tonal" disabled={!canOpen || busy} onClick={onOpen}>{t('Mở', 'Open')}</Button>
          </Tooltip>
        )}
      />
    </Card>
  )
}

interface OpenVoteProps {
  vote: GroupVote
  memberCount: number
  busy: boolean
  /** For those who may vote. */
  onCast?: (agree: boolean) => void
}

function OpenVote({ vote, memberCount, busy, onCast }: OpenVoteProps) {
  const t = useText()
  // The fallback name applies when openedByName is undefined, and needs t from the line before.
  // myBallot has three states: true, false, or undefined before voting. The labels below therefore
  // compare with true and false strictly, or a missing ballot would read as a disagreement. Both
  // buttons stay enabled after a ballot, so a tap on either reports an answer again.
  const { openedByName = t('Một thành viên', 'A member'), reason, agree, disagree, closesAt, myBallot } = vote
  // The threshold is worked out from the whole member count, not from the ballots cast so far: 3
  // ballots in a group of 12 still show votesNeeded(12) followed by /12.
  const needed = `${votesNeeded(memberCount)}/${memberCount}`
  return (
    <Card>
      <GroupColumn>
        <GroupHeaderRow icon={<MdHowToVote />} tone="alarm" title={t('Biểu quyết tan rã đang mở', 'Dissolve vote in progress')} />
        <p className="body-medium muted">{openedByName}{reason !== undefined && `: ${reason}`}</p>
        <GroupChipWrap>
          <GroupChip icon={<MdThumbUp />} tone="danger" label={String(agree)} tooltip={t('Đồng ý tan rã', 'Agree to dissolve')} />
          <GroupChip icon={<MdThumbDown />} label={String(disagree)} tooltip={t('Giữ nhóm', 'Keep the group')} />
          <GroupChip icon={<MdFlag />} label={t(`Cần ${needed}`, `Needs ${needed}`)} />
          {closesAt && (
            <GroupChip icon={<MdTimer />} label={t(`Hạn ${formatTimeDayMonth(closesAt)}`, `Due ${formatTimeDayMonth(closesAt)}`)} />
          )}
        </GroupChipWrap>
        {onCast && (
          <GroupButtonRow>
            <Button kind="outlined" danger icon={<MdThumbUp />} disabled={busy} onClick={() => onCast(true)}>
              {myBallot === true ? t('Đã đồng ý', 'Agreed') : t('Đồng ý tan rã', 'Agree to dissolve')}
            </Button>
            <Button kind="outlined" icon={<MdThumbDown />} disabled={busy} onClick={() => onCast(false)}>
              {myBallot === false ? t('Đã không đồng ý', 'Disagreed') : t('Giữ nhóm', 'Keep the group')}
            </Button>
          </GroupButtonRow>
        )}
      </GroupColumn>
    </Card>
  )
}
