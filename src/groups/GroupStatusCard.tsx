/*
 * Draws the card that sums up a group: title and status, a progress bar, a row of chips and some
 * notes. Everything is derived from one group object on each render, mostly by its status, and
 * nothing is stored or sent. Whether the user is out of the group affects the notes alone. The
 * small chips for deadline, days, deposit and penalty are exported for use outside this card too.
 */
import type { ReactNode } from 'react'
import {
  MdCalendarMonth, MdDownload, MdGroupOff, MdGroups, MdHourglassTop, MdLock, MdMilitaryTech, MdRule, MdTimer, MdToday, MdVerified,
  MdWarningAmber,
} from 'react-icons/md'
import { formatDayKeyShort, formatTimeDayMonth } from '../core/formats.ts'
import { Card } from '../ui/controls/Card.tsx'
import { goldGlyph } from '../ui/controls/GlyphText.tsx'
import { LinearProgress } from '../ui/controls/Progress.tsx'
import { type Translate, useText } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import type { TestingGroup } from './group.ts'
import { GroupChip, GroupChipWrap, GroupColumn, GroupHeaderRow, GroupMemberCount } from './GroupParts.tsx'
import { hasMinimums } from './groupRules.ts'
import { groupMinimumsText, groupStatusLabel, groupTitle } from './groupTexts.ts'

/**
 * Statuses with a look of their own. Others, such as installing and active, fall back to
 * runningLook, so an unlisted status still gets an icon. The const assertion keeps each tone a
 * literal, which the header row's type asks for.
 */
const looks = {
  forming: { icon: <MdHourglassTop />, tone: 'third' },
  completed: { icon: <MdVerified />, tone: 'third' },
  dissolved: { icon: <MdGroupOff />, tone: 'alarm' },
} as const
const runningLook = { icon: <MdGroups />, tone: 'accent' } as const
/**
 * The cast holds because the check with "in" comes first.
 */
const lookOf = ({ status }: TestingGroup) => (status in looks ? looks[status as keyof typeof looks] : runningLook)

/** How far a group is: with seats, with installs, or with its days. */
function progressOf(group: TestingGroup): readonly [done: number, total: number] {
  // The pair means something different per status: 4 of 10 seats while forming, 4 of 10 apps while
  // installing, day 4 of 10 while active. Finished and dissolved groups return two zeros, which
  // the card takes as "no bar".
  switch (group.status) {
    case 'forming': return [group.memberCount, group.size]
    case 'installing': return [group.appsInstalled, group.appsTotal]
    case 'active': return [group.dayIndex, group.totalDays]
    default: return [0, 0]
  }
}

/** At the top of a group's page: where it stands, and what the member has to do, unless the user is out of it. */
export function GroupStatusCard({ group, isOut }: { group: TestingGroup; isOut: boolean }) {
  const t = useText()
  // The bar is drawn when total isn't 0, which also avoids dividing by zero: an installing group
  // with no apps to install has no bar instead of a value of NaN.
  const [done, total] = progressOf(group)
  const status = groupStatusLabel(group, t)
  return (
    <Card>
      <GroupColumn>
        <GroupHeaderRow
          {...lookOf(group)} title={groupTitle(group, t)} subtitle={status}
          trailing={<GroupMemberCount count={group.memberCount} size={group.size} />}
        />
        {total !== 0 && <LinearProgress label={status} value={done / total} />}
        <StatusChips group={group} />
        {notesOf(group, isOut, t).map((note) => <p key={note} className="body-medium muted">{note}</p>)}
      </GroupColumn>
    </Card>
  )
}

function StatusChips({ group }: { group: TestingGroup }) {
  const t = useText()
  const { status, startDay, endDay, installDeadline, leaderName } = group
  const isCustom = group.kind === 'custom'
  // Conditions that fail leave false or undefined in the array, which React skips. The others need
  // a key because they are rendered from an array. The order here is the order in the row,
  // deadline first and penalty last.
  const chips: ReactNode[] = [
    status === 'installing' && installDeadline && <DeadlineChip key="due" tone="danger" at={installDeadline} />,
    status === 'installing' && (
      <GroupChip
        key="installed" icon={<MdDownload />}
        label={t(`Cài ${group.appsInstalled}/${group.appsTotal}`, `Installed ${group.appsInstalled}/${group.appsTotal}`)}
      />
    ),
    status === 'active' && startDay !== undefined && endDay !== undefined && <DaysChip key="days" from={startDay} to={endDay} />,
    status === 'active' && (
      <GroupChip
        key="today" icon={<MdToday />}
        label={t(`Hôm nay ${group.todayDone}/${group.todayRequired}`, `Today ${group.todayDone}/${group.todayRequired}`)}
      />
    ),
    isCustom && leaderName !== undefined && (
      <GroupChip
        key="leader" icon={<MdMilitaryTech />} label={group.isLeader ? t('Bạn là trưởng nhóm', 'You are the leader') : leaderName}
        tooltip={t(`Trưởng nhóm: ${leaderName}`, `Leader: ${leaderName}`)}
      />
    ),
    isCustom && group.hasPassword && <GroupChip key="password" icon={<MdLock />} label={t('Mật mã', 'Password')} />,
    isCustom && hasMinimums(group) && <GroupChip key="least" icon={<MdRule />} label={groupMinimumsText(group, t)} />,
    group.goldHeld > 0 && <DepositChip key="deposit" bars={group.goldHeld} />,
    group.penalized && <PenalizedChip key="penalized" />,
  ]
  // Without this check a group with no chips would still get an empty wrap as a part of the
  // column.
  return chips.some(Boolean) && <GroupChipWrap>{chips}</GroupChipWrap>
}

/**
 * The tone is left to the caller: the install deadline above is shown as danger, and without a
 * tone the chip is neutral.
 */
export function DeadlineChip({ at, tone }: { at: Date; tone?: 'danger' }) {
  const t = useText()
  const time = formatTimeDayMonth(at)
  return <GroupChip icon={<MdTimer />} tone={tone} label={t(`Hạn ${time}`, `Due ${time}`)} />
}

/**
 * Takes day keys, which are strings, and not Date objects as DeadlineChip does.
 */
export const DaysChip = ({ from, to }: { from: string; to: string }) => (
  <GroupChip icon={<MdCalendarMonth />} label={`${formatDayKeyShort(from)} → ${formatDayKeyShort(to)}`} />
)

/**
 * useText is called inside the JSX but is still a hook. Render this as an element, as StatusChips
 * does, and don't call it as a function: behind a condition that would change the caller's order
 * of hooks.
 */
export const DepositChip = ({ bars }: { bars: number }) => (
  <GroupChip icon={<MdLock />} label={useText()(`Cọc ${bars}${goldGlyph}`, `Deposit ${bars}${goldGlyph}`)} />
)

export const PenalizedChip = () => (
  <GroupChip icon={<MdWarningAmber />} tone="danger" label={useText()('Bị phạt', 'Penalized')} />
)

/**
 * Builds the sentences under the chips, in the order of the checks below. Each text becomes a
 * React key in the card, so they have to differ. An installing group matches none of the checks
 * and gets an empty list.
 */
function notesOf(group: TestingGroup, isOut: boolean, t: Translate): string[] {
  const { status, appsInstalled, appsTotal, needsRating, dissolvedAt, startDay, refundIfCancel } = group
  // A completed group returns here and skips the later checks. Somebody who is out gets no thanks
  // and no request to rate.
  if (status === 'completed') {
    if (isOut) return []
    // Covers zero and anything below it, so the sentence with a number starts at 1 app.
    if (needsRating < 1) return [t('Cảm ơn bạn! Đã đánh giá đủ.', 'Thank you! All rated.')]
    return [t(
      `Cảm ơn bạn! Còn ${needsRating} app chưa đánh giá — bấm ⭐ ở từng thành viên.`,
      `Thank you! ${needsRating} ${plural(needsRating, 'app', 'apps')} still to rate — tap ⭐ on each member.`,
    )]
  }
  const notes: string[] = []
  // Concerns a group that is already active while installedAllAt is still empty, for example with
  // 4 of 6 apps installed. Somebody who is out has nothing left to install and doesn't see it.
  if (status === 'active' && !group.installedAllAt && !isOut) {
    notes.push(t(
      `Bạn chưa cài đủ app (${appsInstalled}/${appsTotal}) — cài cho đủ rồi test.`,
      `You haven’t installed all apps (${appsInstalled}/${appsTotal}) — install the rest to test.`,
    ))
  }
  // Day index 0 is the time before the first counted day, when the progress bar is still empty.
  // This note can follow the one about missing apps, so a member may see both.
  if (status === 'active' && group.dayIndex === 0 && startDay !== undefined) {
    const day = formatDayKeyShort(startDay)
    notes.push(t(`Quota nhóm bắt đầu tính từ ${day}.`, `Group quota starts on ${day}.`))
  }
  if (status === 'dissolved' && dissolvedAt) {
    const time = formatTimeDayMonth(dissolvedAt)
    notes.push(t(`Tan rã lúc ${time}. App của bạn đã về Pool.`, `Dissolved at ${time}. Your app is back in the Pool.`))
  }
  // Compared with undefined and not tested for truth, since a refund of 0 points is exactly what a
  // leader should learn before cancelling. With cancelDays at 10 the text says that 1/10 is lost
  // per day.
  if (status === 'forming' && group.kind === 'custom' && group.isLeader && refundIfCancel !== undefined) {
    notes.push(t(
      `Hủy hôm nay hoàn ${refundIfCancel} điểm (mỗi ngày mất 1/${group.cancelDays}).`,
      `Cancel today: ${refundIfCancel} points back (1/${group.cancelDays} lost per day).`,
    ))
  }
  return notes
}
