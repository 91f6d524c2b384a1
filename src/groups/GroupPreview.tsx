/*
 * Shows a group to somebody outside it and, where that is possible, lets them join. The group's
 * summary is loaded by id and awaited, then handed to the card. The user's own status is a second
 * source that the card reads without waiting, so it can be drawn before that arrives. Chips give
 * reasons that speak against joining, and the button hands both pieces of data to the join hook.
 */
import { MdGroupAdd, MdGroups, MdHourglassTop, MdLock, MdPlayArrow, MdRule } from 'react-icons/md'
import { useSource } from '../backend/source.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { Content } from '../ui/controls/Page.tsx'
import { useText } from '../ui/strings.ts'
import type { CustomGroupSummary } from './group.ts'
import {
  AlreadyInGroupChip, GroupAvatarStack, GroupButtonRow, GroupChip, GroupChipWrap, GroupColumn, GroupHeaderRow, GroupMemberCount,
} from './GroupParts.tsx'
import { hasMinimums, isFull, isInAnyGroup, meetsMinimums } from './groupRules.ts'
import { groupFormingPeekProvider, myGroupStatusProvider } from './groupSources.ts'
import { groupMinimumsText } from './groupTexts.ts'
import { useJoinSelfRunGroup } from './useJoinSelfRunGroup.tsx'

/** A group for somebody who isn't in it: without names and apps. */
export const GroupPreview = ({ groupId }: { groupId: string }) => (
  <AsyncView value={useSource(groupFormingPeekProvider(groupId))}>
    {(group) => <Content><PreviewCard group={group} /></Content>}
  </AsyncView>
)

/**
 * Hooks have to run in a component, and the function given to AsyncView isn't one, so the card is
 * separate.
 */
function PreviewCard({ group }: { group: CustomGroupSummary }) {
  const t = useText()
  // Undefined as long as there is no data. Until then the join button is disabled and the chips
  // about the user's own situation are left out or neutral, so nobody is told about an obstacle
  // that isn't confirmed.
  const { data: overview } = useSource(myGroupStatusProvider)
  // The card's, since the button may go while its dialogs are open: whoever says yes then is told why it is too late.
  const joinSelfRunGroup = useJoinSelfRunGroup({ fromPreview: true })
  // The undefined check has to come before the two calls that read overview. When the group is
  // full the button says so; for the other obstacles it keeps the word "Join" and is just
  // disabled.
  const canJoin = !isFull(group) && overview !== undefined && !isInAnyGroup(overview) && meetsMinimums(group, overview)
  const { kind, seq, title = '', leaderName, memberCount, size } = group
  const isForming = group.status === 'forming'
  // Self-run groups show their title, so number 12 named Birds reads "#12 · Birds", while other
  // kinds read "Group #12". The join button also needs this kind: a forming group of another kind
  // is shown without one.
  const isCustom = kind === 'custom'
  return (
    <Card>
      <GroupColumn>
        <GroupHeaderRow
          icon={isForming ? <MdHourglassTop /> : <MdGroups />} tone={isForming ? 'third' : 'accent'}
          title={isCustom ? `#${seq} · ${title}` : t(`Nhóm #${seq}`, `Group #${seq}`)}
          subtitle={leaderName === undefined ? '' : t(`Trưởng nhóm: ${leaderName}`, `Leader: ${leaderName}`)}
          trailing={<GroupMemberCount count={memberCount} size={size} />}
        />
        <GroupAvatarStack avatars={group.avatars} />
        <GroupChipWrap>
          {group.hasPassword && <GroupChip icon={<MdLock />} label={t('Mật mã', 'Password')} />}
          {isCustom && hasMinimums(group) && (
            <GroupChip
              icon={<MdRule />} label={groupMinimumsText(group, t)} tone={overview && !meetsMinimums(group, overview) ? 'danger' : undefined}
            />
          )}
          {!isForming && (
            <GroupChip
              icon={<MdPlayArrow />} tone="danger" label={t('Đã bắt đầu', 'Started')}
              tooltip={t('Nhóm đã bắt đầu — không vào được nữa.', 'This group already started — it cannot be joined.')}
            />
          )}
          {overview && isInAnyGroup(overview) && <AlreadyInGroupChip />}
        </GroupChipWrap>
        <p className="body-medium muted">
          {t('Vào nhóm rồi mới thấy tên + app của thành viên.', 'Names and apps are visible after joining.')}
        </p>
        {isCustom && isForming && (
          <GroupButtonRow>
            <Button icon={<MdGroupAdd />} disabled={!canJoin} onClick={() => { if (overview) void joinSelfRunGroup(group, overview) }}>
              {isFull(group) ? t('Đủ người', 'Full') : t('Tham gia', 'Join')}
            </Button>
          </GroupButtonRow>
        )}
      </GroupColumn>
    </Card>
  )
}
