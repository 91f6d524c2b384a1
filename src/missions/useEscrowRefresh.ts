import { useEffect, useState } from 'react'
import { phone } from '#phone'
import { useScope } from '../backend/scope.ts'
import type { Mission } from './mission.ts'
import { missionDetailProvider } from './missionSources.ts'
import { hasEscrowDetails } from './vndMission.ts'

/** The owner's transfer is still awaited. */
export const isEscrowPending = ({ vnd, status }: Mission): boolean =>
  vnd !== undefined && hasEscrowDetails(vnd) && !vnd.escrowFull && status !== 'cancelled'

const interval = 5_000
const patience = 15 * 60_000

/**
 * Asks again while a deposit is awaited, for a quarter of an hour, and whenever the user comes back from the bank's
 * application. True once it has given up.
 */
export function useEscrowRefresh(missionId: string): boolean {
  const scope = useScope()
  const [hasEnded, setHasEnded] = useState(false)
  useEffect(() => {
    const source = missionDetailProvider(missionId)
    const refresh = () => void scope.refresh(source)
    let begin: number | undefined
    const timer = setInterval(() => {
      const mission = scope.peek(source)
      if (!phone.isForeground() || !mission || !isEscrowPending(mission)) return
      begin ??= Date.now()
      if (Date.now() - begin <= patience) return refresh()
      clearInterval(timer)
      setHasEnded(true)
    }, interval)
    const stop = phone.onForegroundChange((isInFront) => { if (isInFront) refresh() })
    return () => {
      clearInterval(timer)
      stop()
    }
  }, [scope, missionId])
  return hasEnded
}
