import { observable, type Observable } from '../../core/observable.ts'
import { randomBelow } from './random.ts'

export const turnLength = 1100

/** Stands for one chip picture. */
export type ChipToken = object

export interface ChipFlipScheduler {
  /** The chip that turns now. */
  readonly turning: Observable<ChipToken | undefined>
  register(token: ChipToken): () => void
  setLive(live: boolean): void
}

/** Lets one chip of a group turn now and then, never the same one twice in a row while there is another. */
export function createChipFlipScheduler(): ChipFlipScheduler {
  const turning = observable<ChipToken | undefined>(undefined)
  const tokens = new Set<ChipToken>()
  let lastPicked: ChipToken | undefined
  let isLive = false
  let timer: ReturnType<typeof setTimeout> | undefined

  const wait = (): void => { timer = setTimeout(pick, 8000 + randomBelow(10_600)) }

  function pick(): void {
    const others = [...tokens].filter((token) => token !== lastPicked)
    const candidates = others.length > 0 ? others : [...tokens]
    const picked = candidates[randomBelow(candidates.length)]
    if (!picked) return wait()
    lastPicked = picked
    turning.set(picked)
    timer = setTimeout(() => {
      turning.set(undefined)
      wait()
    }, turnLength)
  }

  return {
    turning,
    register(token) {
      tokens.add(token)
      return () => {
        tokens.delete(token)
        if (turning.get() === token) turning.set(undefined)
      }
    },
    setLive(live) {
      if (live === isLive) return
      isLive = live
      clearTimeout(timer)
      if (live) wait()
      else turning.set(undefined)
    },
  }
}
