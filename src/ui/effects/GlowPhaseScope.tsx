import { createContext, type ReactNode, useContext } from 'react'
import { useAnimationsActive, useReducedMotion } from '../activity.ts'

type GlowPhase = 'moving' | 'resting'

const GlowPhaseContext = createContext<GlowPhase | undefined>(undefined)

/** Whether glowing names swell; undefined outside a scope and while motion isn't wanted. */
export const useGlowPhase = (): GlowPhase | undefined => useContext(GlowPhaseContext)

/** Lets all glowing names below it swell together. */
export function GlowPhaseScope({ enabled = true, children }: { enabled?: boolean; children: ReactNode }) {
  const active = useAnimationsActive() && enabled
  const reducedMotion = useReducedMotion()
  return <GlowPhaseContext value={reducedMotion ? undefined : active ? 'moving' : 'resting'}>{children}</GlowPhaseContext>
}
