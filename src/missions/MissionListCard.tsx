/*
 * Shows one mission as a card that opens the mission's page when tapped, with a row of chips below
 * for its state and the viewer's. The card creates the list actions once and passes them down, so
 * the menu of an ended mission and its countdown chip delete through the same function. Both
 * actions call the backend first, then refresh the lists, then show a toast. Which chips and menu
 * entries appear is worked out from the mission on each render; nothing is kept in local state.
 */
import {
  MdAssignmentTurnedIn, MdBookmark, MdBookmarkAdd, MdBookmarkRemove, MdCheckCircle, MdContentCopy, MdDelete, MdFlag, MdGroup,
  MdHeartBroken, MdOutlinePauseCircle, MdPerson, MdRateReview, MdReport, MdSchedule,
} from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { formatCompactCount } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { Card } from '../ui/controls/Card.tsx'
import { InfoChip } from '../ui/controls/Chip.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { Menu } from '../ui/controls/Menu.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { PulsingFade } from '../ui/effects/LoopingAnimation.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { EscrowStatusChip, VndAmountBadge } from './EscrowStatusChip.tsx'
import type { Mission } from './mission.ts'
import { hideMission, setMissionKeep } from './missionCalls.ts'
import { MissionIcon } from './MissionIcon.tsx'
import styles from './MissionListCard.module.css'
import {
  canSubmitNow, hasFreeSlots, isEndedAndMine, isMissionActive, missionRemovalTime,
} from './missionRules.ts'
import { refreshAfterMissionChange } from './missionSources.ts'
import { missionKindLine, missionStatusLabel } from './missionTexts.ts'
import { RemovalCountdownChip } from './RemovalCountdownChip.tsx'

/** A mission as every list shows it: what it is, what it pays, and where it and the viewer stand. */
export function MissionListCard({ mission }: { mission: Mission }) {
  const t = useText()
  const { push } = useNavigation()
  // Called for each card, also for missions without a menu, because a hook can't be called
  // conditionally.
  const actions = useListActions(mission)
  // When `vnd` is present the card shows the money amount per person; otherwise it shows the
  // points with a plus sign. The two never appear together.
  const { id, title, appName, vnd, rewardPerPerson } = mission
  return (
    <Card className={styles.card} onClick={() => void push(pathTo('/missions/:id', { id }))}>
      <div className={styles.head}>
        <MissionIcon mission={mission} size={44} />
        <div className={styles.texts}>
          <p className={`title-small two-lines ${styles.title}`}>{title}</p>
          <p className="body-small muted ellipsis">{appName} · {missionKindLine(t, mission)}</p>
        </div>
        {vnd ? <VndAmountBadge amount={vnd.rewardVndPerPerson} /> : <b className={styles.reward}>+{formatCompactCount(rewardPerPerson)}</b>}
        {isEndedAndMine(mission) && <EndedMissionMenu mission={mission} actions={actions} />}
      </div>
      <MissionChips mission={mission} onRemove={actions.remove} />
    </Card>
  )
}

/**
 * Taken from the hook's return value, so a new action reaches the menu's props without a second
 * declaration.
 */
type ListActions = ReturnType<typeof useListActions>

/** What the viewer can do with an ended mission of the own list. */
function useListActions({ id, myKept }: Mission) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  // Both actions share this one `run`, so they belong to the same busy state of the card.
  const { run } = useBusyAction()
  return {
    // The question comes before `run`, so the time the dialog stays open is not part of the busy
    // action.
    async remove() {
      const isSure = await dialogs.confirm({
        title: t('Xóa nhiệm vụ này?', 'Delete this mission?'),
        body: t(
          'Chỉ xóa khỏi danh sách của bạn — không ảnh hưởng người khác, điểm đã nhận vẫn giữ nguyên.',
          "Only removes it from your list — doesn't affect anyone else, points already earned stay the same.",
        ),
        confirmLabel: t('Xóa', 'Delete'),
      })
      if (!isSure) return
      await run(async () => {
        // The call must finish before the refresh, or the reloaded list could still contain the
        // mission. If it fails, the lines below are skipped, so no toast claims success.
        await hideMission(id)
        refreshAfterMissionChange(scope)
        showToast(t('Đã xóa khỏi danh sách', 'Removed from your list'))
      })
    },
    // Sends the opposite of the value this render was given: a kept mission sends false, one that
    // isn't kept sends true. The card itself changes only when the refreshed mission arrives.
    toggleKeep: () => run(async () => {
      await setMissionKeep(id, !myKept)
      refreshAfterMissionChange(scope)
      // `myKept` is still the value from before the call, so true here means that the mission has
      // just stopped being kept.
      showToast(myKept
        ? t('Đã bỏ giữ lại — nhiệm vụ sẽ tự xóa theo giờ đếm ngược', 'No longer kept — it will be removed when the countdown ends')
        : t(
          'Đã giữ lại — nhiệm vụ không tự xóa nữa, muốn bỏ thì nhấn ⋮ → Xóa',
          "Kept — this mission won't be removed automatically. To remove it, tap ⋮ → Delete",
        ))
    }),
  }
}

function EndedMissionMenu({ mission, actions }: { mission: Mission; actions: ListActions }) {
  const t = useText()
  const { push } = useNavigation()
  // The form is opened under the app's id, not the mission's, and `vnd` selects which of the two
  // forms it is. The whole mission travels along as the second argument of `push`.
  const { appId, isOwner, myKept, vnd } = mission
  /** The form begins with what this one had. */
  const recreate = () => void push(pathTo(vnd ? '/apps/:id/missions/new-vnd' : '/apps/:id/missions/new', { id: appId }), mission)
  // For a viewer who isn't the owner, the recreate entry evaluates to false and stays in the array
  // as such, so Menu has to accept entries that are false. Keeping and deleting are offered to
  // both.
  return (
    <span className={styles.menu}>
      <Menu
        label={t('Thêm', 'More')}
        items={[
          myKept
            ? { icon: <MdBookmarkRemove />, label: t('Bỏ giữ lại', 'Stop keeping'), onClick: () => void actions.toggleKeep() }
            : { icon: <MdBookmarkAdd />, label: t('Giữ lại (không tự xóa)', "Keep (don't auto-remove)"), onClick: () => void actions.toggleKeep() },
          isOwner && { icon: <MdContentCopy />, label: t('Tạo lại nhiệm vụ này', 'Recreate this mission'), onClick: recreate },
          { icon: <MdDelete />, label: t('Xóa', 'Delete'), onClick: () => void actions.remove() },
        ]}
      />
    </span>
  )
}

/**
 * `onRemove` is the same confirmed removal as in the menu, so tapping the countdown still asks
 * before anything is deleted.
 */
function MissionChips({ mission, onRemove }: { mission: Mission; onRemove: () => Promise<void> }) {
  const t = useText()
  // A mission without a review count is treated as having 0, which leaves out the review chip.
  const { status, membersCount, maxParticipants, daysLeft, isOwner, isMember, myKept, pendingReviews = 0 } = mission
  const isActive = isMissionActive(mission)
  // Worked out only for ended missions of the viewer's own list. Without a time there is no
  // countdown, whatever the reason.
  const removedAt = isEndedAndMine(mission) ? missionRemovalTime(mission) : undefined
  // An active mission gets no status chip, as its other chips say enough, and the days left are
  // shown only while it is active. They are compared with undefined, not tested for truth, so the
  // last day still reads "0 days left". With 3 members and room for 12, the slots chip reads "3/12
  // slots".
  return (
    <div className={styles.chips}>
      {!isActive && <InfoChip icon={status === 'paused' ? <MdOutlinePauseCircle /> : <MdFlag />} label={missionStatusLabel(t, status)} />}
      <InfoChip
        icon={<MdGroup />} success={hasFreeSlots(mission)}
        label={t(`${membersCount}/${maxParticipants} chỗ`, `${membersCount}/${maxParticipants} slots`)}
      />
      {isActive && daysLeft !== undefined && <InfoChip icon={<MdSchedule />} label={t(`còn ${daysLeft} ngày`, `${daysLeft} days left`)} />}
      {isMember && <MembershipChip mission={mission} />}
      {isOwner && <InfoChip accent icon={<MdPerson />} label={t('Của bạn', 'Yours')} />}
      <EscrowStatusChip mission={mission} />
      {pendingReviews > 0 && (
        <InfoChip accent icon={<MdRateReview />} label={t(`${pendingReviews} chờ bạn xác nhận`, `${pendingReviews} awaiting your review`)} />
      )}
      {removedAt && <RemovalCountdownChip removedAt={removedAt} onClick={() => void onRemove()} />}
      {isEndedAndMine(mission) && myKept && <InfoChip accent icon={<MdBookmark />} label={t('Đã giữ lại', 'Kept')} />}
    </div>
  )
}

/** Where the viewer stands: the first that is true. */
function MembershipChip({ mission }: { mission: Mission }) {
  const t = useText()
  const { myFailed, myRejected, myReportsDone, myMaxReports, myPending } = mission
  // Rejection and completion count only while the mission is active. After that, a member without
  // a broken streak is simply "Joined".
  const isActive = isMissionActive(mission)
  // Comes first because a broken streak outweighs a rejection: a member with both sees only this
  // chip.
  if (myFailed) return <InfoChip icon={<MdHeartBroken />} label={t('Đứt chuỗi', 'Streak broken')} />
  // The chip pulses in both cases, but it asks for another submission only when the rules allow
  // one now.
  if (isActive && myRejected) {
    const label = canSubmitNow(mission) ? t('Bị từ chối · nộp lại', 'Rejected · resubmit') : t('Bị từ chối', 'Rejected')
    return <PulsingFade><InfoChip danger icon={<MdReport />} label={label} /></PulsingFade>
  }
  // "You're done" needs three things: an active mission, enough reports, and exactly 0 pending.
  // With 5 of 5 reports and 1 pending the chip stays "Joined"; once pending is 0 it changes.
  return !isActive || myReportsDone < myMaxReports || myPending !== 0
    ? <InfoChip accent icon={<MdCheckCircle />} label={t('Đã tham gia', 'Joined')} />
    : <InfoChip accent icon={<MdAssignmentTurnedIn />} label={t('Bạn đã xong', "You're done")} />
}
