/*
 * Shows the member's photo, name and email, with buttons to change the first two. The changes
 * themselves live in two hooks, and the header passes them the current profile on each click. The
 * busy state belongs to the parent: it hands in both the flag and the function that wraps an
 * action.
 */
import type { ReactNode } from 'react'
import { MdEdit, MdOutlineEdit } from 'react-icons/md'
import type { UserProfile } from '../../backend/userProfile.ts'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { ProfileAvatar } from '../../ui/controls/ProfileAvatar.tsx'
import { ProgressRing } from '../../ui/controls/Progress.tsx'
import { useText } from '../../ui/strings.ts'
import { useRename } from './ChangeDisplayNameDialog.tsx'
import styles from './profile.module.css'
import { useChangeAvatar } from './useChangeAvatar.tsx'

interface ProfileHeaderProps {
  profile: UserProfile
  busy: boolean
  /** For whoever is about to change the name. */
  renameNotice: ReactNode
  /**
   * Goes to the photo change only; renaming doesn't run through it and stays possible while busy
   * is true.
   */
  runProfileBusyAction: (action: () => Promise<unknown>) => Promise<unknown>
}

/** Who the member is, and the ways to change it. */
export function ProfileHeader({ profile, busy, renameNotice, runProfileBusyAction }: ProfileHeaderProps) {
  const t = useText()
  const renameFromProfile = useRename(renameNotice)
  // While busy, the photo button below loses its click handler, so no second change can start
  // during the first. It isn't disabled, which keeps keyboard focus on it, and aria-busy tells
  // screen readers why nothing happens.
  const changeAvatarFromProfile = useChangeAvatar(runProfileBusyAction)
  return (
    <div className={styles.header}>
      <button
        type="button" aria-label={t('Ảnh đại diện', 'Profile photo')} aria-busy={busy || undefined}
        className={`pressable ${styles.avatar}`}
        onClick={busy ? undefined : () => void changeAvatarFromProfile(profile)}
      >
        <ProfileAvatar profile={profile} radius={48} />
        <span className={styles.avatarBadge}>{busy ? <ProgressRing size={16} stroke={2} /> : <MdEdit size={16} />}</span>
      </button>
      <div className={styles.name}>
        <h2 className="headline-small ellipsis">{profile.displayName}</h2>
        <IconButton
          icon={<MdOutlineEdit size={20} />} label={t('Đổi tên', 'Rename')} onClick={() => void renameFromProfile(profile)}
        />
      </div>
      {profile.email !== undefined && <p className={`muted ${styles.email}`}>{profile.email}</p>}
    </div>
  )
}
