import type { UserProfile } from '../backend/userProfile.ts'
import { StrikeLockBanner } from '../council/StrikeLockBanner.tsx'
import { GoogleGroupGateCard } from './GoogleGroupGateCard.tsx'
import { OnboardingStepsCard } from './onboarding/OnboardingStepsCard.tsx'
import { AccountLockCard, DeviceStatusCard } from './StatusCards.tsx'

/** What the member should know or do, above every tab but the profile. */
export const HomeWarnings = ({ profile }: { profile: UserProfile }) => (
  <>
    {profile.banned && <AccountLockCard profile={profile} />}
    <StrikeLockBanner profile={profile} />
    <DeviceStatusCard profile={profile} />
    <OnboardingStepsCard profile={profile} />
    <GoogleGroupGateCard profile={profile} />
  </>
)
