/*
 * Shows one group by its id, as a full page when the source yields a detail and as a preview when
 * it yields none. The content works out from the detail whether the user has left and whether they
 * lead an open self-run group, and those two answers decide which panels, ratings and kick buttons
 * appear. What the user does goes through one shared set of actions, whose busy flag is handed to
 * the panels and the member rows alike.
 */
import { refreshSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { FoldingRows } from '../ui/controls/FoldingRows.tsx'
import { LazyRows } from '../ui/controls/LazyRows.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { RefreshButton } from '../ui/controls/RefreshButton.tsx'
import { SkeletonDetailPage } from '../ui/controls/Skeleton.tsx'
import { useText } from '../ui/strings.ts'
import { ClosedVotesList } from './ClosedVotesList.tsx'
import { activeMembersOf, type GroupDetail, type GroupMember, hasLeft, myMemberOf } from './groupDetail.ts'
import styles from './GroupDetailScreen.module.css'
import { GroupMemberRow } from './GroupMemberRow.tsx'
import { DissolveVotePanel, FormingGroupPanel, LeaderToolsPanel } from './GroupPanels.tsx'
import { GroupPreview } from './GroupPreview.tsx'
import { groupDetailProvider } from './groupSources.ts'
import { GroupStatusCard } from './GroupStatusCard.tsx'
import { groupTitle } from './groupTexts.ts'
import { useGroupActions } from './useGroupActions.tsx'

/** One group: for its members with all that they may do, for others as a preview. */
export function GroupDetailScreen({ groupId }: { groupId: string }) {
  const t = useText()
  const scope = useScope()
  const detail = useSource(groupDetailProvider(groupId))
  // Serves the header button, the pull gesture and the retry of the async view, so a retry after a
  // failure refreshes the whole group section too.
  async function reloadGroupDetail() {
    refreshSections(scope, ['group'])
    // The catch lets a failed reload end quietly here, so callers waiting for it are not left with
    // a rejected promise.
    await scope.fetch(groupDetailProvider(groupId)).catch(() => undefined)
  }
  return (
    <Page
      title={detail.data ? groupTitle(detail.data.group, t) : t('Nhóm', 'Group')}
      actions={<RefreshButton onRefresh={reloadGroupDetail} />}
      onRefresh={reloadGroupDetail}
    >
      <AsyncView value={{ ...detail, retry: () => void reloadGroupDetail() }} loading={<SkeletonDetailPage />}>
        {(data) => (data ? <GroupContent detail={data} /> : <GroupPreview groupId={groupId} />)}
      </AsyncView>
    </Page>
  )
}

/**
 * Statuses in which a leader can still manage the group; in others the leader tools and kick
 * buttons disappear.
 */
const openStatuses = ['forming', 'installing', 'active']

/**
 * The body for a loaded detail. Order matters to the user: status first, then panels that ask for
 * a decision, then members, with finished votes last.
 */
function GroupContent({ detail }: { detail: GroupDetail }) {
  const t = useText()
  const { group, members, votes, isLeader } = detail
  // Called once for the page, so the panels and rows share one busy state and an action started in
  // one blocks the others as well.
  const actions = useGroupActions(group.id)
  const { busy } = actions
  // Someone who has left may still get the detail. They lose the forming panel, and no row counts
  // as mutual for them.
  const isOut = hasLeft(detail)
  // All three conditions are needed: the leader of a completed self-run group gets no tools, nor
  // does a leader in a group of another kind. Kicking further excludes the leader's own row and
  // members who have already left.
  const isManaged = isLeader && group.kind === 'custom' && openStatuses.includes(group.status)
  // Can be lower than the number of rows below, since the list takes the members unfiltered.
  const count = activeMembersOf(detail).length
  const rate = (member: GroupMember) => void actions.rateMemberApp(member)
  // Takes the detail along, unlike rating, which needs just the member.
  const kick = (member: GroupMember) => void actions.kickMember(member, detail)
  // A vote without a result is still running and belongs to the panel above, not to the list of
  // closed ones.
  const closedVotes = votes.filter(({ result }) => result !== undefined)
  return (
    <Content>
      <GroupStatusCard group={group} isOut={isOut} />
      <FoldingRows>
        {group.status === 'forming' && myMemberOf(detail) && !isOut && (
          <FormingGroupPanel
            key="forming" detail={detail} busy={busy} onVote={(startNow) => void actions.chooseStart(startNow)}
            onChangeApp={() => void actions.changeApp()} onLeave={() => void actions.leave(detail)}
          />
        )}
        {isManaged && (
          <LeaderToolsPanel
            key="leader" detail={detail} busy={busy} onStart={() => void actions.startNow(detail)}
            onPassword={() => void actions.setPassword()} onCancel={() => void actions.cancel(detail)} onInvite={() => actions.invite(detail)}
          />
        )}
        <DissolveVotePanel
          key="vote" detail={detail} busy={busy} onOpen={() => void actions.openVote(detail)}
          onCast={(vote, agree) => void actions.castBallot(vote, agree)}
        />
      </FoldingRows>
      <h2 className={`title-medium ${styles.heading}`}>{t(`Thành viên (${count})`, `Members (${count})`)}</h2>
      <LazyRows items={members} rowHeight={120}>
        {(member) => (
          <GroupMemberRow
            key={member.userId} member={member} group={group} isMutual={!isOut && !member.leftAt} busy={busy} onRate={rate}
            onKick={isManaged && !member.isMe && !member.leftAt ? kick : undefined}
          />
        )}
      </LazyRows>
      {closedVotes.length > 0 && <ClosedVotesList votes={closedVotes} />}
    </Content>
  )
}
