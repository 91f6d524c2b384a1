import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { useSource } from '../../backend/source.ts'
import { userProfileProvider } from '../../backend/userProfile.ts'
import { earnedGems } from '../../core/balances.ts'
import { logFailure } from '../../core/backendErrors.ts'
import { openPreferences } from '../../platform/preferences.ts'
import { useIsVisible } from '../../ui/activity.ts'
import { ScreenLayer } from '../../ui/controls/ScreenLayer.tsx'
import { FlyingGem } from './FlyingGem.tsx'
import { useDropAnimation } from './useDropAnimation.ts'

const mostGems = 3

/** How many gems this phone hasn't shown yet. They count as shown from now on, so that they never fly twice. */
export async function takeNewGems(userId: string, earned: number): Promise<number> {
  const preferences = await openPreferences()
  const key = `gem_seen_earned_${userId}`
  const seen = preferences.get(key)
  if (seen === earned) return 0
  await preferences.set(key, earned)
  return typeof seen === 'number' ? Math.max(0, earned - seen) : 0
}

/** Lets gems fall, up to three, when the member has earned some since the last look. */
export function GemEarnedListener({ children }: { children: ReactNode }) {
  const { data: profile } = useSource(userProfileProvider)
  const isVisible = useIsVisible()
  const isWanted = useDropAnimation()
  const [flight, setFlight] = useState({ earned: 0, count: 0 })
  const userId = profile?.id
  const earned = profile?.gems && earnedGems(profile.gems)

  const fly = useEffectEvent((count: number) => {
    if (isWanted && count > 0 && earned !== undefined) setFlight({ earned, count: Math.min(count, mostGems) })
  })
  useEffect(() => {
    if (!isVisible || userId === undefined || earned === undefined) return
    void takeNewGems(userId, earned).then((count) => fly(count), (error: unknown) => logFailure('Gems', error))
  }, [isVisible, userId, earned])
  return (
    <>
      {children}
      {flight.count > 0 && (
        <ScreenLayer key={flight.earned}>
          {Array.from({ length: flight.count }, (_, place) => <FlyingGem key={place} place={place} />)}
        </ScreenLayer>
      )}
    </>
  )
}
