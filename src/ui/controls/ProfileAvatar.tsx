/*
 * Draws a round picture with the name's initial as its fallback, from plain values or from a
 * profile object.
 */
import { initialOf } from './graphemes.ts'
import { SizedImage } from './SizedImage.tsx'
import styles from './ProfileAvatar.module.css'

interface AvatarProps {
  address: string | null | undefined
  name: string
  /**
   * Half the side of the picture: a radius of 20 gives a square of 40 with corners of 20, hence a
   * circle, and by default a letter of 18.
   */
  radius: number
  letterSize?: number
}

/** A round picture of somebody over the first letter of the name. */
export const Avatar = ({ address, name, radius, letterSize = 0.9 * radius }: AvatarProps) => (
  <SizedImage
    address={address} size={2 * radius} radius={radius} className={styles.avatar}
    fallback={<span aria-hidden className={styles.initial} style={{ fontSize: letterSize }}>{initialOf(name)}</span>}
  />
)

interface ProfileAvatarProps {
  profile: { avatarUrl: string | undefined; displayName: string }
  radius: number
}

export const ProfileAvatar = ({ profile, radius }: ProfileAvatarProps) => (
  <Avatar address={profile.avatarUrl} name={profile.displayName} radius={radius} />
)
