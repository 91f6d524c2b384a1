/*
 * Shows the seat that the user holds in a queue or in a group that is still filling. With a
 * forming group, SeatedQueueCard reads that group's detail to learn who the members are; without
 * one, the overview has to do. Both ways end in QueueCard, which keeps no state and reports
 * leaving, voting and changing the app through the callbacks it was given.
 */
import { MdHourglassTop, MdSwapHoriz } from 'react-icons/md'
import { useSource } from '../backend/source.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { LinearProgress } from '../ui/controls/Progress.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { type Translate, useText } from '../ui/strings.ts'
import type { GroupOverview, TestingGroup } from './group.ts'
import { activeMembersOf, type GroupMember } from './groupDetail.ts'
import { GroupAppBadge, GroupColumn, GroupHeaderRow, GroupMemberCount, GroupSeatStrip } from './GroupParts.tsx'
import { groupRoutePath } from './groupRules.ts'
import { groupDetailProvider } from './groupSources.ts'
import { DepositChip } from './GroupStatusCard.tsx'
import { groupTitle } from './groupTexts.ts'
import styles from './MyQueueCard.module.css'
import { StartVote } from './StartVote.tsx'

interface MyQueueCardProps {
  overview: GroupOverview
  busy: boolean
  onLeave: () => void
  onVote: (startNow: boolean) => void
  onChangeApp: () => void
}

/** The seat that the user waits on: the others, the app brought along, and the way out. */
export function MyQueueCard({ overview, ...actions }: MyQueueCardProps) {
  const { forming } = overview
  // Two components instead of a condition in one: useSource is a hook and needs the id of a group,
  // which is there in the first case alone.
  return forming
    ? <SeatedQueueCard overview={overview} forming={forming} {...actions} />
    : <QueueCard overview={overview} members={undefined} {...actions} />
}

function SeatedQueueCard({ forming, ...props }: MyQueueCardProps & { forming: TestingGroup }) {
  const { data: detail } = useSource(groupDetailProvider(forming.id))
  // Members stay undefined as long as there is no detail, and the card then still stands on the
  // figures of the overview.
  return <QueueCard {...props} members={detail ? activeMembersOf(detail) : undefined} />
}

function QueueCard({ overview, busy, members, onLeave, onVote, onChangeApp }: MyQueueCardProps & { members: readonly GroupMember[] | undefined }) {
  const t = useText()
  const { push } = useNavigation()
  const { forming, queueCount, eligibleApps, queueAppId, goldHeld } = overview
  // The forming group's own size goes before the usual one, as a self-run group can be smaller or
  // larger: size 5 with queueCount 3 shows 3 of 5 and a bar at 0.6, whatever groupSize says.
  const size = forming?.size ?? overview.groupSize
  // A forming group of kind "std" keeps the general waiting title, just like a queue without a
  // group; other kinds go by their own name.
  const title = forming && forming.kind !== 'std' ? groupTitle(forming, t) : t('Đang chờ ghép nhóm', 'Waiting to be matched')
  const queuedApp = eligibleApps.find(({ id }) => id === queueAppId)
  // The user's own row among the members is asked first, then the eligible app with the queued id.
  // The second fills in while the members load; both can miss, so undefined is a valid outcome.
  const iconUrl = members?.find(({ isMe }) => isMe)?.app?.iconUrl ?? queuedApp?.iconUrl
  // Needs an eligible app other than the queued one: if the queued app is the sole entry, there is
  // nothing to change to. When this is false the tile gets no onChange and loses both its label
  // and its tap.
  const canChange = forming !== undefined && !busy && eligibleApps.some(({ id }) => id !== queueAppId)
  // The size comes from the server and may be 0, so the bar guards its division. The seat strip
  // takes a tap just with a forming group, because the page it opens needs an id.
  return (
    <Card>
      <GroupColumn>
        <GroupHeaderRow
          icon={<MdHourglassTop />} tone="third" title={title} subtitle={subtitleOf(overview, t)}
          trailing={<GroupMemberCount count={queueCount} size={size} />}
        />
        <LinearProgress label={title} value={size === 0 ? 0 : queueCount / size} />
        <GroupAppTile
          name={overview.queueAppName ?? queuedApp?.name ?? '—'} iconUrl={iconUrl} onChange={canChange ? onChangeApp : undefined}
        />
        <GroupSeatStrip
          title={t('Thành viên', 'Members')} total={size} count={queueCount} members={members}
          onClick={forming && (() => void push(groupRoutePath(forming.id)))}
        />
        {overview.earlyVoteOpen && <StartVote vote={overview} busy={busy} onVote={onVote} />}
        <div className={styles.end}>
          {goldHeld > 0 && <DepositChip bars={goldHeld} />}
          <Button kind="text" disabled={busy} className={styles.leave} onClick={onLeave}>{t('Rời hàng đợi', 'Leave queue')}</Button>
        </div>
      </GroupColumn>
    </Card>
  )
}

/**
 * Joins the parts that are known: position 3 in a self-run group that the user leads gives
 * "Position #3 · You are the leader". Either part can be absent, and so can both.
 */
function subtitleOf({ queuePosition, forming }: GroupOverview, t: Translate): string {
  const parts = []
  if (queuePosition !== undefined) parts.push(t(`Vị trí #${queuePosition}`, `Position #${queuePosition}`))
  if (forming?.kind === 'custom' && forming.leaderName !== undefined) {
    parts.push(forming.isLeader
      ? t('Bạn là trưởng nhóm', 'You are the leader')
      : t(`Trưởng nhóm: ${forming.leaderName}`, `Leader: ${forming.leaderName}`))
  }
  return parts.join(' · ')
}

interface GroupAppTileProps {
  name: string
  iconUrl: string | undefined
  onChange?: () => void
}

/** The app that the user brings. */
function GroupAppTile({ name, iconUrl, onChange }: GroupAppTileProps) {
  const t = useText()
  return (
    <Card flush className={styles.tile}>
      <ListTile
        icon={<GroupAppBadge iconUrl={iconUrl} name={name} size={40} />}
        title={<><span className={styles.above}>{t('App của bạn', 'Your app')}</span><span className={styles.name}>{name}</span></>}
        trailing={onChange && <span className={styles.change}><MdSwapHoriz />{t('Đổi app', 'Change app')}</span>}
        onClick={onChange}
      />
    </Card>
  )
}
