import { createContext, type ReactNode, useContext } from 'react'
import { useReducedMotion } from '../activity.ts'
import { type Progress, useLoopingProgress } from './progress.ts'

const GlowPhaseContext = createContext<Progress | undefined>(undefined)

/** The phase in which glowing names swell; undefined outside a scope and while motion isn't wanted. */
export const useGlowPhase = (): Progress | undefined => useContext(GlowPhaseContext)

/** Lets all glowing names below it swell together. */
export function GlowPhaseScope({ enabled = true, children }: { enabled?: boolean; children: ReactNode }) {
  const phase = useLoopingProgress(3000, { enabled })
  const reducedMotion = useReducedMotion()
  return <GlowPhaseContext value={reducedMotion ? undefined : phase}>{children}</GlowPhaseContext>
}
