/*
 * Draws one group member as a card with their app, a main state chip and further chips. The main
 * chip comes from a chain of checks in which the first match wins; the others are independent and
 * may appear together. Tapping the card opens the app, while the button at its end kicks, rates or
 * merely hints at the link, depending on the group and on what the parent passes. The row keeps no
 * state and hands the member back through callbacks.
 */
import { clsx } from 'clsx'
import { memo, type ReactNode } from 'react'
import {
  MdCheck, MdChevronRight, MdDownload, MdInstallMobile, MdLocalFireDepartment, MdMilitaryTech, MdPause, MdPersonRemove,
  MdQuestionMark, MdRocketLaunch, MdSchedule, MdStar, MdStarBorder, MdToday, MdWarningAmber,
} from 'react-icons/md'
import { formatTimeDayMonth } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { MemberName } from '../points/MemberName.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { type Translate, useText } from '../ui/strings.ts'
import type { TestingGroup } from './group.ts'
import type { GroupMember } from './groupDetail.ts'
import styles from './GroupMemberRow.module.css'
import { GroupChip, GroupChipWrap, GroupMemberAvatar } from './GroupParts.tsx'

interface GroupMemberRowProps {
  member: GroupMember
  group: TestingGroup
  /** The user and this member are both in the group, or were to its end: they test and rate one another's apps. */
  isMutual: boolean
  /**
   * Disables kicking and rating while a group action runs; opening the app stays possible.
   */
  busy: boolean
  /**
   * Receives the member, so the parent can use one function for all rows.
   */
  onRate: (member: GroupMember) => void
  /** For the leader of a self-run group. */
  onKick?: (member: GroupMember) => void
}

/** One member with the app that they brought, and what the user has done with it. */
export const GroupMemberRow = memo(function GroupMemberRow({ member, group, isMutual, busy, onRate, onKick }: GroupMemberRowProps) {
  const t = useText()
  const { push } = useNavigation()
  const { app, isMe, myStars, userId, displayName } = member
  // Undefined for a member without an app, so neither the card nor the chips lead anywhere and the
  // card has no label. The chips get the same function, which keeps a tap on them from being a
  // dead spot.
  const open = app && (() => void push(pathTo('/apps/:id', { id: app.id })))
  // The end of the row holds one thing at most. Kicking comes first; then rating, for a completed
  // group and another member's app with whom the user shared it to the end; otherwise an arrow, or
  // nothing if there is no app. A filled star marks an app that the user has already rated, and it
  // can still be tapped.
  return (
    <Card label={app && `${displayName} · ${app.name}`} onClick={open}>
      <div className={styles.row}>
        <GroupMemberAvatar member={member} />
        <div className={styles.texts}>
          <MemberName id={userId} name={displayName} className="body-large" />
          <p className="body-medium muted ellipsis">{app?.name ?? '—'}</p>
          <GroupChipWrap onTap={open}>
            <StateChip member={member} group={group} isMutual={isMutual} />
            <FurtherChips member={member} group={group} />
          </GroupChipWrap>
        </div>
        {onKick
          ? <IconButton icon={<MdPersonRemove className="danger" />} label="Kick" disabled={busy} onClick={() => onKick(member)} />
          : app && (group.status === 'completed' && !isMe && isMutual
            ? (
              <IconButton
                icon={myStars === undefined ? <MdStarBorder /> : <MdStar className={styles.rated} />}
                label={t('Đánh giá sao', 'Rate with stars')} disabled={busy} onClick={() => onRate(member)}
              />
            )
            : <MdChevronRight className={clsx(styles.more, 'muted')} />)}
      </div>
    </Card>
  )
})

type StateProps = Pick<GroupMemberRowProps, 'member' | 'group' | 'isMutual'>
/**
 * Tooltip comes last, so states without a colour but with a tooltip must put undefined in the
 * tone's place.
 */
type RowState = [icon: ReactNode, label: string, tone?: 'accent' | 'success' | 'danger', tooltip?: string]

/** The first thing to know about a member; the order matters. */
function stateOf({ member, group: { status }, isMutual }: StateProps, t: Translate): RowState {
  const { kickedAt, kickReason, joinedAt, startNow, doneToday, requiredToday, myStreak } = member
  // Checked before anything else, because a kick matters more than whatever the group's status is.
  // The reason goes into the tooltip if there is one; otherwise the label is repeated there.
  if (kickedAt) {
    const label = t('Bị kick', 'Kicked')
    return [<MdPersonRemove key="icon" />, label, 'danger', kickReason === undefined ? label : `${label}: ${kickReason}`]
  }
  // Before the start nobody has tests to do, so each row, the user's own included, shows the
  // member's wish about starting. That is why this comes ahead of the check for the own row.
  if (status === 'forming') {
    const time = joinedAt ? formatTimeDayMonth(joinedAt) : '?'
    const joined = t(`Vào lúc ${time}`, `Joined ${time}`)
    // Compared with true, so a member who has not answered is shown as waiting, the same as one
    // who said no.
    return startNow === true
      ? [<MdRocketLaunch key="icon" />, t('Test luôn', 'Start now'), undefined, joined]
      : [<MdSchedule key="icon" />, t('Đợi đủ người', 'Wait for a full group'), undefined, joined]
  }
  // The later checks ask what the user has done with another's app, which makes no sense for their
  // own row. It shows their progress instead: 3 of 11 apps reads 3/11.
  if (member.isMe) {
    const today = `${doneToday}/${requiredToday}`
    return [<MdToday key="icon" />, today, 'accent', t(`Bạn · hôm nay ${today} app`, `You · today ${today} apps`)]
  }
  if (!member.app) return [<MdQuestionMark key="icon" />, t('Không có app', 'No app')]
  // Stands before the install check: a test done today is the stronger news and ends the chain.
  if (member.testedByMeToday) {
    return [<MdCheck key="icon" />, t('Đã test', 'Tested'), 'accent',
      t(`Đã test hôm nay · ngày ${myStreak}`, `Tested today · day ${myStreak}`)]
  }
  if (!member.installedByMe) return [<MdDownload key="icon" />, t('Chưa cài', 'Not installed'), 'danger']
  // Installed but not tested today. In an active group with mutual testing that is an open duty
  // and shown in the danger tone; in a completed group, or once either side has left, the same
  // facts read as a plain success.
  return status === 'active' && isMutual
    ? [<MdLocalFireDepartment key="icon" />, t('Chưa nộp', 'Not submitted'), 'danger', t('Đã cài · nộp hôm nay', 'Installed · submit today')]
    : [<MdInstallMobile key="icon" />, t('Đã cài', 'Installed'), 'success']
}

function StateChip(props: StateProps) {
  const t = useText()
  // States without a tooltip of their own reuse the label, so the chip has one in every case.
  const [icon, label, tone, tooltip = label] = stateOf(props, t)
  return <GroupChip icon={icon} label={label} tone={tone} tooltip={tooltip} />
}

/**
 * Adds facts that can hold beside the main state, so several chips may follow one another or none
 * at all.
 */
function FurtherChips({ member, group: { status } }: { member: GroupMember; group: TestingGroup }) {
  const t = useText()
  const { app, isMe, isLeader, leftAt, installedAllAt, penalized, doneToday, requiredToday } = member
  // The member's own progress for today, not what the user has done with their app. It is left out
  // on the user's row, where the main chip of an active group shows the same figures, and in
  // groups that are not active.
  const today = `${doneToday}/${requiredToday}`
  return (
    <>
      {isLeader && <GroupChip icon={<MdMilitaryTech />} tone="accent" label={t('Trưởng nhóm', 'Leader')} />}
      {app?.status === 'draft' && <GroupChip icon={<MdPause />} label={t('Đang dừng', 'Paused')} />}
      {status !== 'forming' && !leftAt && installedAllAt && (
        <GroupChip icon={<MdInstallMobile />} tone="accent" label={t('Cài đủ', 'All installed')} />
      )}
      {penalized && <GroupChip icon={<MdWarningAmber />} tone="danger" label={t('Bị phạt', 'Penalized')} />}
      {!isMe && status === 'active' && (
        <GroupChip icon={<MdToday />} label={today} tooltip={t(`Hôm nay ${today}`, `Today ${today}`)} />
      )}
    </>
  )
}
