/*
 * Draws one self-run group for a list, with its leader, faces, minimums and a single button.
 * Members open the group from the card or the button; others get a join button that depends on the
 * caller's canJoin and on the minimums held against the user's overview. GroupMinimumChips shows
 * those same minimums, in the danger tone when the user falls short.
 */
import type { ReactNode } from 'react'
import { MdEmojiEvents, MdFavorite, MdLock, MdLockOpen, MdStar, MdWorkspacePremium } from 'react-icons/md'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { goldGlyph } from '../ui/controls/GlyphText.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import type { CustomGroupSummary, GroupMinimums, GroupOverview } from './group.ts'
import { GroupAvatarStack, GroupChip, GroupChipWrap, GroupColumn, GroupMemberCount } from './GroupParts.tsx'
import { groupRoutePath, hasMinimums, isFull, meetsMinimums } from './groupRules.ts'
import styles from './SelfRunGroupListCard.module.css'

interface SelfRunGroupListCardProps {
  group: CustomGroupSummary
  /** None while it loads. */
  overview: GroupOverview | undefined
  /**
   * Must be false for a full group too: the card itself only changes the button's words to "Full"
   * and disables it for unmet minimums or for this flag.
   */
  canJoin: boolean
  onJoin: () => void
}

export function SelfRunGroupListCard({ group, overview, canJoin, onJoin }: SelfRunGroupListCardProps) {
  const t = useText()
  const { push } = useNavigation()
  // The server may leave out the leader's name and the title; the defaults keep the word
  // "undefined" out of the texts.
  const { isMember, leaderName = '?', title = '' } = group
  // Without an overview the minimums count as met, so the chips don't warn while it loads. The
  // button still waits for canJoin.
  const meets = overview === undefined || meetsMinimums(group, overview)
  const name = `#${group.seq} · ${title}`
  const open = () => void push(groupRoutePath(group.id))
  // Only a member's card reacts to a tap as a whole. In the button's words a full group goes
  // before unmet minimums, so a user who faces both reads "Full".
  return (
    <Card label={name} onClick={isMember ? open : undefined}>
      <GroupColumn>
        <div>
          <div className={styles.top}>
            {group.hasPassword && <MdLock className="muted" />}
            <h2 className="title-medium ellipsis">{name}</h2>
            <GroupMemberCount count={group.memberCount} size={group.size} />
          </div>
          <p className="body-medium muted ellipsis">{t(`Trưởng nhóm: ${leaderName}`, `Leader: ${leaderName}`)}</p>
        </div>
        <GroupAvatarStack avatars={group.avatars} />
        <div className={styles.end}>
          <GroupChipWrap onTap={isMember ? open : undefined}><GroupMinimumChips least={group} tone={meets ? undefined : 'danger'} /></GroupChipWrap>
          {isMember
            ? <Button kind="text" onClick={open}>{t('Xem nhóm', 'View group')}</Button>
            : (
              <Button kind="tonal" disabled={!canJoin || !meets} onClick={onJoin}>
                {isFull(group) ? t('Đủ người', 'Full') : meets ? t('Tham gia', 'Join') : t('Chưa đủ mức', 'Below minimum')}
              </Button>
            )}
        </div>
      </GroupColumn>
    </Card>
  )
}

/**
 * One tone colours all the chips: with minimums of 100 points and 4 stars, a user who lacks just
 * the stars sees both in the danger tone.
 */
function GroupMinimumChips({ least, tone }: { least: GroupMinimums; tone: 'danger' | undefined }) {
  const t = useText()
  if (!hasMinimums(least)) {
    return (
      <GroupChip
        icon={<MdLockOpen />} label={t('Không đòi mức', 'No minimums')} tooltip={t('Không đặt mức tối thiểu', 'No minimum requirements')}
      />
    )
  }
  // A count of 0 gives false, which React doesn't draw, so a minimum that isn't set leaves no
  // chip.
  const chip = (count: number, icon: ReactNode, unit: string) =>
    count > 0 && <GroupChip icon={icon} tone={tone} label={`≥ ${count}`} tooltip={`≥ ${count} ${unit}`} />
  return (
    <>
      {chip(least.minPoints, <MdEmojiEvents />, t('điểm', 'points'))}
      {chip(least.minStars, <MdStar />, '⭐')}
      {chip(least.minHearts, <MdFavorite />, '❤️')}
      {least.minGold > 0 && <GroupChip icon={<MdWorkspacePremium />} tone={tone} label={`≥ ${least.minGold} ${goldGlyph}`} />}
    </>
  )
}
