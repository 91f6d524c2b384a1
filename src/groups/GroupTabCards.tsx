/*
 * Shows two cards: the group that runs, with its progress, and the last one that ended, with what
 * it left behind. Both take a parsed TestingGroup, keep no state and open the group's page through
 * groupRoutePath. The first measures installs or today's tests, depending on the status. The
 * second gets its line from completedLine or dissolvedLine, which turn the ratings, the deposit's
 * result and the penalty into words.
 */
import { MdArrowForward, MdChevronRight, MdGroupOff, MdGroups, MdHowToVote, MdVerified } from 'react-icons/md'
import { formatDayKeyShort } from '../core/formats.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { LinearProgress } from '../ui/controls/Progress.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { type Translate, useText } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import type { TestingGroup } from './group.ts'
import { GroupChip, GroupChipWrap, GroupColumn, GroupHeaderRow, GroupMemberCount } from './GroupParts.tsx'
import { groupRoutePath } from './groupRules.ts'
import { DaysChip, DeadlineChip, DepositChip, PenalizedChip } from './GroupStatusCard.tsx'
import { groupStatusLabel, groupTitle } from './groupTexts.ts'

/** The group in which the user tests now. */
export function CurrentGroupCard({ group }: { group: TestingGroup }) {
  const t = useText()
  const { push } = useNavigation()
  // Shared by the card and the button in it, so both lead to the same page.
  const open = () => void push(groupRoutePath(group.id))
  const { status, startDay, endDay } = group
  const isInstalling = status === 'installing'
  // One pair feeds both the bar and its text. Any status but "installing" counts today's tests:
  // todayDone 3 and todayRequired 12 give "Today 3/12 apps" and a bar at 0.25.
  const [done, total] = isInstalling ? [group.appsInstalled, group.appsTotal] : [group.todayDone, group.todayRequired]
  const progress = isInstalling
    ? t(`Đã cài ${done}/${total} app`, `Installed ${done}/${total} apps`)
    : t(`Hôm nay ${done}/${total} app`, `Today ${done}/${total} apps`)
  // A total of 0, which is also what a missing count reads as, would make the bar's value 0 / 0 =
  // NaN, hence the guard. myBallot is compared with undefined because false is a ballot too: a
  // plain truth test would tell a member who voted against that no vote was cast. The note on the
  // quota needs dayIndex 0 in an active group.
  return (
    <Card label={groupTitle(group, t)} onClick={open}>
      <GroupColumn>
        <GroupHeaderRow
          icon={<MdGroups />} title={groupTitle(group, t)} subtitle={groupStatusLabel(group, t)}
          trailing={<GroupMemberCount count={group.memberCount} size={group.size} />}
        />
        <LinearProgress label={progress} value={total === 0 ? 0 : done / total} />
        <p className="body-medium muted">{progress}</p>
        <GroupChipWrap>
          {isInstalling && group.installDeadline && <DeadlineChip at={group.installDeadline} />}
          {status === 'active' && startDay !== undefined && endDay !== undefined && <DaysChip from={startDay} to={endDay} />}
          {group.goldHeld > 0 && <DepositChip bars={group.goldHeld} />}
          {group.openVoteId !== undefined && (
            <GroupChip
              icon={<MdHowToVote />} tone="danger"
              label={group.myBallot === undefined
                ? t('Bạn chưa bỏ phiếu', 'You have not voted')
                : t('Biểu quyết tan rã', 'Dissolve vote')}
            />
          )}
          {group.penalized && <PenalizedChip />}
        </GroupChipWrap>
        {status === 'active' && group.dayIndex === 0 && startDay !== undefined && (
          <p className="body-medium muted">
            {t(
              `Bắt đầu tính quota từ ${formatDayKeyShort(startDay)}. Hôm nay có thể cài/test trước.`,
              `Quota starts on ${formatDayKeyShort(startDay)}. You can install/test early today.`,
            )}
          </p>
        )}
        <Button kind="tonal" wide icon={<MdArrowForward />} onClick={open}>{t('Xem nhóm', 'View group')}</Button>
      </GroupColumn>
    </Card>
  )
}

/** The last group that ended: what is left to rate, or what became of the deposit. */
export function RecentGroupCard({ group }: { group: TestingGroup }) {
  const t = useText()
  const { push } = useNavigation()
  // Whatever isn't "completed" gets the icon and the words of a dissolved group, so a status
  // unknown to the app does as well.
  const isCompleted = group.status === 'completed'
  return (
    <Card flush>
      <ListTile
        icon={isCompleted ? <MdVerified className="accent" /> : <MdGroupOff className="danger" />}
        title={`${groupTitle(group, t)} · ${groupStatusLabel(group, t)}`}
        subtitle={isCompleted ? completedLine(group, t) : dissolvedLine(group, t)}
        trailing={<MdChevronRight />} onClick={() => void push(groupRoutePath(group.id))}
      />
    </Card>
  )
}

/**
 * Gives the rating sentence, followed by the refund if there was one: needsRating 0 with
 * "refunded" reads "All rated. Thank you! Deposit refunded."
 */
function completedLine({ needsRating, goldResult }: TestingGroup, t: Translate): string {
  // A count that the server leaves out is parsed as 0 and so reads as all rated.
  const rating = needsRating < 1
    ? t('Đã đánh giá đủ. Cảm ơn bạn!', 'All rated. Thank you!')
    : t(`Còn ${needsRating} app chưa đánh giá sao`, `${needsRating} ${plural(needsRating, 'app', 'apps')} still to rate`)
  // Other results, undefined included, leave the rating to stand alone.
  return goldResult === 'refunded' ? `${rating} ${t('Đã hoàn thỏi cọc.', 'Deposit refunded.')}` : rating
}

/**
 * Asks for the deposit's result first and for the penalty second, because a refund can come with
 * or without a penalty. Each path returns, so exactly one text comes out.
 */
function dissolvedLine({ goldResult, penalized }: TestingGroup, t: Translate): string {
  // The result alone decides here: "lost" implies the penalty, and penalized isn't consulted.
  if (goldResult === 'lost') {
    return t(
      'Bạn bị phạt trong nhóm tan rã sớm này → mất thỏi cọc, bị trừ thêm 2 thỏi; lần sau vào nhóm phải cọc 2 thỏi.',
      'You were penalized in this early-dissolved group → you lost your deposit and 2 more gold bars; next time you must deposit 2 bars to join a group.',
    )
  }
  // A penalized member reads about the refund and nothing more, since the promise of joining again
  // right away is meant for those without a penalty.
  if (goldResult === 'refunded') {
    return penalized
      ? t('Đã hoàn thỏi cọc.', 'Deposit refunded.')
      : t(
        'Bạn không bị phạt, thỏi cọc đã hoàn — có thỏi là join lại được ngay.',
        'You weren’t penalized and your deposit was refunded — with a gold bar you can rejoin right away.',
      )
  }
  // Reached when goldResult is neither "lost" nor "refunded", so also when it is undefined. The
  // numbers of bars are part of the text and don't follow goldNeed or goldDeposit in the overview.
  return penalized
    ? t(
      'Bạn từng bị phạt trong nhóm này → cần có 2 thỏi vàng (cọc 1) để vào nhóm lại.',
      'You were penalized in this group → you need 2 gold bars (deposit 1) to join a group again.',
    )
    : t(
      'Bạn không bị phạt — có thỏi vàng là join lại được ngay.',
      'You weren’t penalized — with a gold bar you can rejoin right away.',
    )
}
