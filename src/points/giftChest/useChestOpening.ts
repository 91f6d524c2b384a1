import { useEffect, useEffectEvent, useState } from 'react'
import { refreshSections } from '../../backend/refresh.ts'
import { useScope } from '../../backend/scope.ts'
import { observable } from '../../core/observable.ts'
import { useReducedMotion } from '../../ui/activity.ts'
import { playProgress, type Progress } from '../../ui/effects/progress.ts'
import { soundEffectsProvider } from '../../ui/sounds.ts'
import { type GiftChestResult, openGiftChest, rememberSeen } from './giftChest.ts'

const shakeLength = 900
const shortestShow = 1800
const revealLength = 2800
const failureStay = 2200

/** A chest that couldn't be asked for counts as locked. */
export type ChestOutcome = GiftChestResult & { error?: unknown }

const wait = (length: number) => new Promise((resolve) => { setTimeout(resolve, length) })

/** Shakes the chest, where motion is wanted, until the backend has answered. */
async function askForChest(chestId: number, shake: Progress | undefined, signal: AbortSignal): Promise<ChestOutcome> {
  let isAnswered = false
  const longEnough = wait(shortestShow)
  const answer = openGiftChest(chestId)
    .catch((error: unknown): ChestOutcome => ({ status: 'locked', points: 0, error }))
    .then(async (outcome: ChestOutcome) => {
      if (outcome.status !== 'opened') await longEnough
      isAnswered = true
      return outcome
    })
  // Whole rounds, so that it comes to rest on the ground.
  while (shake && !isAnswered && !signal.aborted) await playProgress(shake, shakeLength, signal)
  return answer
}

/** The chest springs open, or stays shut and then goes by itself. */
export function useChestOpening(chestId: number, onExpired: () => void) {
  const scope = useScope()
  const isStill = useReducedMotion()
  const [outcome, setOutcome] = useState<ChestOutcome>()
  const [isRevealed, setIsRevealed] = useState(false)
  const [{ shake, reveal }] = useState(() => ({ shake: observable(0), reveal: observable(0) }))

  const show = useEffectEvent(async (result: ChestOutcome, signal: AbortSignal) => {
    setOutcome(result)
    // One that was opened long ago may have lost its answer then.
    if (result.status !== 'locked') refreshSections(scope, ['profile'])
    if (result.status === 'ok') {
      void rememberSeen(chestId)
      void scope.get(soundEffectsProvider).playPointsDropSound()
      if (!isStill && !await playProgress(reveal, revealLength, signal)) return
    }
    reveal.set(1)
    setIsRevealed(true)
    if (result.status === 'locked') setTimeout(() => { if (!signal.aborted) onExpired() }, failureStay)
  })
  const ask = useEffectEvent((signal: AbortSignal) => askForChest(chestId, isStill ? undefined : shake, signal))
  useEffect(() => {
    const leaving = new AbortController()
    void ask(leaving.signal).then((result) => { if (!leaving.signal.aborted) void show(result, leaving.signal) })
    return () => leaving.abort()
  }, [])
  return { outcome, isRevealed, shake, reveal }
}
