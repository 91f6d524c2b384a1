import type { UserProfile } from '../backend/userProfile.ts'

/** What the member should know or do, above every tab but the profile. */
export function HomeWarnings(_: { profile: UserProfile }) {
  return null
}
