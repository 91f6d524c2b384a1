/*
 * Shows one participant as a list item: avatar, name, stars if there are any, and a line of
 * progress. That line is collected as parts and joined at the end, so a missing part leaves no
 * stray separator.
 */
import { formatCompactCount } from '../core/formats.ts'
import { MemberName } from '../points/MemberName.tsx'
import { Avatar } from '../ui/controls/ProfileAvatar.tsx'
import { useText } from '../ui/strings.ts'
import type { Mission, MissionParticipant } from './mission.ts'
import styles from './MissionParticipantRow.module.css'

/** Who joined, and how far each has come. */
export function MissionParticipantRow({ participant, mission }: { participant: MissionParticipant; mission: Mission }) {
  const t = useText()
  const { userId, displayName, avatarUrl, playStars, reportsDone, pointsEarned, failedAt, isMe } = participant
  // The total comes from the mission, not the participant: 3 reports with `myMaxReports` 14 give
  // "3/14".
  const progress = `${reportsDone}/${mission.myMaxReports}`
  const points = formatCompactCount(pointsEarned)
  // Money missions leave the points out, so a broken streak there reads "3/14 rounds · streak
  // broken".
  const parts = mission.vnd
    ? [t(`${progress} lượt`, `${progress} rounds`)]
    : [t(`${progress} lượt`, `${progress} done`), t(`${points} điểm`, `${points} pts`)]
  // Added last; the same field also turns the line red.
  if (failedAt) parts.push(t('đứt chuỗi', 'streak broken'))
  return (
    <div role="listitem" className={styles.row}>
      <Avatar address={avatarUrl} name={displayName} radius={16} />
      <div className={styles.texts}>
        <p className={styles.name}>
          <MemberName id={userId} name={displayName} isMe={isMe} />
          {playStars > 0 && <span className="label-small">{playStars}⭐</span>}
        </p>
        <p className={`body-small ${failedAt ? 'danger' : 'muted'}`}>{parts.join(' · ')}</p>
      </div>
    </div>
  )
}
