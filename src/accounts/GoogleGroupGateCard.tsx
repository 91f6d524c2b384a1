/*
 * Shows a foldable card about membership of the community's Google Group, in one of two states
 * read from the profile. Without a claim it explains the group and offers to join or to claim
 * membership; after a claim it says that a check is running and lets the member reload the
 * profile. A verified membership removes the card. Whether it is folded is shared state outside
 * the component, so it does not depend on this card staying mounted.
 */
import { clsx } from 'clsx'
import { useAtomValue } from 'jotai'
import { useId } from 'react'
import { MdCheck, MdExpandLess, MdExpandMore, MdHourglassTop, MdOpenInNew, MdOutlineGroups, MdRefresh } from 'react-icons/md'
import { communityGroupName } from '../backend/config.ts'
import { useScope } from '../backend/scope.ts'
import { onboardingStepPoints, type UserProfile, userProfileProvider } from '../backend/userProfile.ts'
import { Button } from '../ui/controls/Button.tsx'
import { CollapsiblePanel } from '../ui/controls/CollapsiblePanel.tsx'
import { FoldedText } from '../ui/controls/FoldedText.tsx'
import { tooltipProps } from '../ui/controls/tooltip.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { groupNoteCollapsedProvider, toggleGroupNote, useClaimGroupJoined, useCommunityGroupLink } from './googleGroup.ts'
import styles from './GoogleGroupGateCard.module.css'

/** Outside the community's Google Group nobody can install a test app: this stays until the server saw the member there. */
export function GoogleGroupGateCard({ profile }: { profile: UserProfile }) {
  const t = useText()
  const scope = useScope()
  const isCollapsed = useAtomValue(groupNoteCollapsedProvider)
  // Ties the head button to the panel through aria-controls; useId keeps the id unique on the
  // page.
  const panel = useId()
  // This return has to stay below the hooks, because React needs the same hooks in the same order
  // on each render, also on the one where the membership becomes verified.
  if (profile.groupJoinedVerifiedAt) return null
  // A claim alone only switches the card to its waiting state. With groupJoinClaimedAt set and
  // groupJoinedVerifiedAt still missing, the hourglass and CheckingNote show; the card goes away
  // when the second field is set.
  const isChecking = profile.groupJoinClaimedAt !== undefined
  return (
    <div className={clsx(styles.card, isChecking && styles.checking)}>
      <button
        type="button" aria-expanded={!isCollapsed} aria-controls={panel} className={clsx('pressable', styles.head)}
        onClick={() => toggleGroupNote(scope)} {...tooltipProps(isCollapsed ? t('Mở rộng', 'Expand') : t('Thu gọn', 'Collapse'))}
      >
        {isChecking ? <MdHourglassTop /> : <MdOutlineGroups />}
        <span>
          {isChecking
            ? t('Hệ thống đang kiểm tra Google Group', 'The system is checking the Google Group')
            : t('Bạn chưa tham gia Google Group', 'You have not joined the Google Group yet')}
        </span>
        {isCollapsed ? <MdExpandMore /> : <MdExpandLess />}
      </button>
      <CollapsiblePanel id={panel} open={!isCollapsed} className={styles.content}>
        {isChecking ? <CheckingNote address={profile.groupEmail ?? profile.email ?? ''} /> : <JoinNote />}
      </CollapsiblePanel>
    </div>
  )
}

/**
 * The state before a claim. One isBusy covers the whole row, so while the claim is running neither
 * the join button nor the way to onboarding can be pressed, and the claim cannot be sent twice
 * from here.
 */
function JoinNote() {
  const t = useText()
  const { push } = useNavigation()
  const { run, isBusy } = useBusyAction()
  const claimGroupJoined = useClaimGroupJoined()
  // Read from the shared step table, so the number promised in the text follows the table.
  const points = onboardingStepPoints.group
  return (
    <>
      <FoldedText className={styles.explanation}>
        {t(
          `Mọi app test đều phát qua nhóm ${communityGroupName}. Chưa là thành viên thì Play Store không cho tải app của cộng đồng. Tham gia bằng đúng email Google bạn dùng trên Play, hệ thống tự đối chiếu và cộng +${points} điểm.`,
          `Every test app is distributed through the ${communityGroupName} group. Until you are a member, the Play Store will not let you download community apps. Join with the same Google email you use on Play — the system verifies it automatically and adds +${points} points.`,
        )}
      </FoldedText>
      <div className={styles.buttons}>
        <JoinButton disabled={isBusy()} />
        <Button
          kind="outlined" wide={false} icon={<MdCheck />} disabled={isBusy()}
          onClick={() => void run(() => claimGroupJoined())}
        >
          {t('Tôi đã tham gia', 'I have joined')}
        </Button>
        <Button kind="text" disabled={isBusy()} onClick={() => void push('/onboarding')}>
          {t('Tôi join bằng email khác', 'I joined with a different email')}
        </Button>
      </div>
    </>
  )
}

/**
 * The state after a claim. The caller passes the profile's groupEmail if there is one and the
 * account's email otherwise, so a member who joined with another address sees that one named.
 */
function CheckingNote({ address }: { address: string }) {
  const t = useText()
  const scope = useScope()
  // The action behind isBusy only refreshes the profile. The note stays as it is until a refreshed
  // profile carries groupJoinedVerifiedAt, at which point the whole card disappears.
  const { run, isBusy } = useBusyAction()
  return (
    <>
      <FoldedText className={styles.explanation}>
        {t('Hệ thống đang kiểm tra ', 'The system is checking whether ')}
        <b>{address}</b>
        {t(
          ' đã tham gia nhóm Google Group chưa. Hãy chắc chắn bạn đã nhấn nút "Tham gia nhóm Google Group".',
          ' has joined the Google Group. Make sure you tapped the "Join the Google Group" button.',
        )}
      </FoldedText>
      <div className={styles.buttons}>
        <JoinButton disabled={isBusy()} />
        <Button
          kind="outlined" wide={false} icon={<MdRefresh />} busy={isBusy()}
          onClick={() => void run(() => scope.refresh(userProfileProvider))}
        >
          {t('Kiểm tra lại', 'Check again')}
        </Button>
      </div>
    </>
  )
}

/**
 * Shared by both notes, since a member who has claimed may still need to open the group. The
 * caller disables it while its own action runs; opening the link does not itself make the row
 * busy.
 */
function JoinButton({ disabled }: { disabled?: boolean }) {
  const t = useText()
  const openCommunityGroupLink = useCommunityGroupLink()
  return (
    <Button wide={false} icon={<MdOpenInNew />} disabled={disabled} onClick={() => void openCommunityGroupLink()}>
      {t('Tham gia nhóm Google Group', 'Join the Google Group')}
    </Button>
  )
}
