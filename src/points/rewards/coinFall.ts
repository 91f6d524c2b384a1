/*
 * Turns bursts of events into a spaced, limited series of animated coins. An accepted event waits
 * on a timer, then becomes a coin in `falling` until its progress has played. Timers and coins
 * together make up the limit, and `stop` ends both.
 */
import { observable, type Observable } from '../../core/observable.ts'
import { playProgress, type Progress } from '../../ui/effects/progress.ts'
import type { PointsDropEvent } from './pointsDrop.ts'

const fallLength = 3000
const spacing = 400
const mostCoins = 6

export interface FlyingCoin extends PointsDropEvent {
  readonly key: number
  /** A share of the screen's width: the middle third. */
  readonly x: number
  readonly fall: Progress
}

export interface CoinFall {
  readonly falling: Observable<readonly FlyingCoin[]>
  drop(event: PointsDropEvent): void
  stop(): void
}

/** Lets coins fall one after the other. While six are waiting or falling, further ones are left out. */
export function createCoinFall(onStart: (coin: FlyingCoin) => void): CoinFall {
  const falling = observable<readonly FlyingCoin[]>([])
  const waiting = new Set<ReturnType<typeof setTimeout>>()
  const end = new AbortController()
  let nextSlot = 0
  let nextKey = 0

  async function start(event: PointsDropEvent): Promise<void> {
    const coin = { ...event, key: nextKey++, x: (1 + Math.random()) / 3, fall: observable(0) }
    onStart(coin)
    falling.set([...falling.get(), coin])
    await playProgress(coin.fall, fallLength, end.signal)
    // Filters the current list, since other coins may have started during the await.
    falling.set(falling.get().filter((other) => other !== coin))
  }

  return {
    falling,
    drop(event) {
      // Checked before a slot is reserved, so refused events don't delay later ones.
      if (waiting.size + falling.get().length >= mostCoins) return
      const now = performance.now()
      // Three events at 1000 get slots 1000, 1400 and 1800, thus delays of 0, 400 and 800; after a
      // quiet spell `now` is larger and the delay is 0.
      const slot = Math.max(now, nextSlot)
      nextSlot = slot + spacing
      const timer = setTimeout(() => {
        waiting.delete(timer)
        void start(event)
      }, slot - now)
      waiting.add(timer)
    },
    stop() {
      for (const timer of waiting) clearTimeout(timer)
      waiting.clear()
      end.abort()
    },
  }
}
