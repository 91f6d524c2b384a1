/*
 * Building blocks that the group cards are put together from: header row, chips, member count, app
 * badge, avatars and seat strip. They draw what their props say and load nothing themselves.
 * Colours and layout come from the stylesheet, while sizes that depend on a number are calculated
 * here as inline styles. Chips and their wrap cooperate on taps: a chip may open a tooltip, and a
 * wrap inside a tappable card closes it before the card's action runs.
 */
import { clsx } from 'clsx'
import type { CSSProperties, ReactNode } from 'react'
import { MdChevronRight, MdInfoOutline, MdPerson, MdPersonOutline } from 'react-icons/md'
import { AppIcon } from '../records/AppIcon.tsx'
import { InfoChip } from '../ui/controls/Chip.tsx'
import { GoldGlyphText } from '../ui/controls/GlyphText.tsx'
import { Avatar } from '../ui/controls/ProfileAvatar.tsx'
import { SizedImage } from '../ui/controls/SizedImage.tsx'
import { Tooltip } from '../ui/controls/Tooltip.tsx'
import { hideTooltip } from '../ui/controls/tooltip.ts'
import { useText } from '../ui/strings.ts'
import type { GroupMember } from './groupDetail.ts'
import styles from './GroupParts.module.css'

interface GroupHeaderRowProps {
  icon: ReactNode
  title: string
  /** May hold gold bars. */
  subtitle?: string
  trailing?: ReactNode
  /**
   * Passed on as the data-tone attribute, by which the stylesheet can tell the tiles apart.
   */
  tone?: 'accent' | 'alarm' | 'second' | 'third'
}

/**
 * An empty subtitle leaves out its element, so callers can pass an empty string for "nothing to
 * say" instead of leaving the prop away.
 */
export const GroupHeaderRow = ({ icon, title, subtitle = '', trailing, tone = 'accent' }: GroupHeaderRowProps) => (
  <div className={styles.header}>
    <span className={styles.tile} data-tone={tone}>{icon}</span>
    <div className={styles.texts}>
      <h2 className="title-medium ellipsis">{title}</h2>
      {subtitle !== '' && <GoldGlyphText text={subtitle} maxLines={1} className="body-small muted" />}
    </div>
    {trailing}
  </div>
)

/** A card's parts one below the other. */
export const GroupColumn = ({ children }: { children: ReactNode }) => <div className={styles.column}>{children}</div>

interface GroupChipProps {
  icon?: ReactNode
  /** May hold gold bars. */
  label: string
  tone?: 'accent' | 'success' | 'danger'
  tooltip?: string
}

/** A tooltip that repeats the label is read aloud once. */
export function GroupChip({ icon, label, tone, tooltip }: GroupChipProps) {
  // InfoChip takes three flags instead of one tone. At most one of them is true, and without a
  // tone all three are false, which gives the neutral chip.
  const chip = (
    <InfoChip
      icon={icon} label={<GoldGlyphText text={label} maxLines={1} />}
      accent={tone === 'accent'} success={tone === 'success'} danger={tone === 'danger'}
    />
  )
  return tooltip === undefined ? chip : <Tooltip onTap isWhole={tooltip === label} text={tooltip} className={styles.explained}>{chip}</Tooltip>
}

interface GroupChipWrapProps {
  children: ReactNode
  /** In a card that is a button: what a tap does. Its chips explain themselves on a long touch alone. */
  onTap?: () => void
}

export function GroupChipWrap({ children, onTap }: GroupChipWrapProps) {
  // Closes an open tooltip first; otherwise it could stay on the screen over whatever the card's
  // action opens.
  const tapCard = () => {
    hideTooltip()
    onTap?.()
  }
  // Catches clicks that bubble up from the chips. Without onTap the div gets no handler at all, so
  // chips in an ordinary card keep their tooltips.
  return <div className={styles.chips} onClick={onTap && tapCard}>{children}</div>
}

/** Why the user can't join or found another one. */
export function AlreadyInGroupChip() {
  const t = useText()
  return (
    <GroupChip
      icon={<MdInfoOutline />} tone="danger" label={t('Đang ở nhóm khác', 'Already in a group')}
      tooltip={t('Bạn đang ở trong một nhóm — rời nhóm đó trước nha', 'You are already in a group — leave it first')}
    />
  )
}

export const GroupMemberCount = ({ count, size }: { count: number; size: number }) => (
  <span className={clsx('title-medium', styles.count)}><b>{count}</b>/{size}</span>
)

/** Buttons of the same width. */
export const GroupButtonRow = ({ children }: { children: ReactNode }) => <div className="button-row">{children}</div>

/**
 * AppIcon wants a whole app, but a badge knows just its icon and name, so productionAt is filled
 * in as undefined.
 */
export const GroupAppBadge = ({ iconUrl, name, size }: { iconUrl: string | undefined; name: string; size: number }) => (
  <AppIcon app={{ iconUrl, name, productionAt: undefined }} size={size} />
)

const avatarSize = 40
/**
 * React reads bare numbers as pixels. The icon follows the font size, so a seat of 40 gets a glyph
 * of 20.
 */
const seatStyle = (size: number): CSSProperties => ({ width: size, height: size, fontSize: 0.5 * size })

const EmptySeat = () => <span className={styles.seat} style={seatStyle(avatarSize)}><MdPersonOutline /></span>
/** Somebody who isn't named. */
const GroupFilledSeat = () => <span data-taken className={styles.seat} style={seatStyle(avatarSize)}><MdPerson /></span>

/** A member with the app that they brought. */
export function GroupMemberAvatar({ member, size = avatarSize }: { member: GroupMember; size?: number }) {
  // A defined leftAt marks somebody who left, and isMe puts a ring around the user's own face.
  // Half the size as radius makes the avatar a circle; the app badge takes 0.45 of it, 18 pixels
  // at the default 40.
  const { displayName, avatarUrl, app, isMe, leftAt } = member
  return (
    <Tooltip
      text={app ? `${displayName} · ${app.name}` : displayName}
      className={clsx(styles.member, leftAt !== undefined && styles.left)}
    >
      <span className={clsx(styles.member, isMe && styles.ring)}><Avatar address={avatarUrl} name={displayName} radius={size / 2} /></span>
      {app && <span className={styles.badge}><GroupAppBadge iconUrl={app.iconUrl} name={app.name} size={0.45 * size} /></span>}
    </Tooltip>
  )
}

interface GroupSeatStripProps {
  title: string
  total: number
  /** How many are taken, while it isn't known by whom. */
  count: number
  /**
   * Undefined means that the names aren't known, and then count fills the strip. An empty list
   * means that nobody is in, and count is ignored.
   */
  members: readonly GroupMember[] | undefined
  onClick?: () => void
}

export function GroupSeatStrip({ title, total, count, members, onClick }: GroupSeatStripProps) {
  // Kept between 0 and total, so taken and empty seats together make up total. With total 5, a
  // count of 7 gives 5 taken and 0 empty, and a count of 3 gives 3 and 2. Members beyond total are
  // cut off by the slice below.
  const taken = Math.min(Math.max(members?.length ?? count, 0), total)
  return (
    <div className={styles.strip}>
      {onClick
        ? <button type="button" className={clsx('pressable stretched', styles.stripTitle)} onClick={onClick}>{title}<MdChevronRight /></button>
        : <span className={styles.stripTitle}>{title}</span>}
      <span className={styles.seats}>
        {members
          ? members.slice(0, taken).map((member) => <GroupMemberAvatar key={member.userId} member={member} />)
          : Array.from({ length: taken }, (_, seat) => <GroupFilledSeat key={seat} />)}
        {Array.from({ length: total - taken }, (_, seat) => <EmptySeat key={seat} />)}
      </span>
    </div>
  )
}

const mostAvatars = 8

/** The first faces, each half behind the one before it. */
export function GroupAvatarStack({ avatars, size = 32 }: { avatars: readonly (string | undefined)[]; size?: number }) {
  // Faces beyond the limit become a number: 11 avatars show 8 and "+3". With 8 or fewer this is
  // zero or negative, and the counter is left out.
  const others = avatars.length - mostAvatars
  // The first face stays in place and later ones move left by 0.3 of the size, 9.6 pixels at 32.
  // The counter after the faces uses place(1) because its exact index doesn't matter, as long as
  // it isn't 0.
  const place = (index: number): CSSProperties => ({ marginLeft: index === 0 ? 0 : -0.3 * size })
  return (
    <div className={styles.stack}>
      {avatars.slice(0, mostAvatars).map((address, index) => (
        // Faces without a name have no identity beyond their place.
        // oxlint-disable-next-line react/no-array-index-key
        <span key={index} style={place(index)}>
          <SizedImage address={address} size={size} radius={size / 2} fallback={<MdPerson />} />
        </span>
      ))}
      {others > 0 && <span className={styles.others} style={{ ...place(1), width: size, height: size }}>+{others}</span>}
    </div>
  )
}
