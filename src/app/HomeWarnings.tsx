import { GoogleGroupGateCard } from '../accounts/GoogleGroupGateCard.tsx'
import { OnboardingStepsCard } from '../accounts/onboarding/OnboardingStepsCard.tsx'
import { AccountLockCard, DeviceStatusCard } from '../accounts/StatusCards.tsx'
import type { UserProfile } from '../backend/userProfile.ts'
import { StrikeLockBanner } from '../council/StrikeLockBanner.tsx'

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
