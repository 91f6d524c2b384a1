const tickLength = 50

const callbacks = new Set<() => void>()
let timer: ReturnType<typeof setInterval> | undefined

function tick(): void {
  // a callback may join or leave
  const running = Array.from(callbacks)
  for (const callback of running) callback()
}

/** One timer for all ambient decorations. It exists only while at least one of them runs. */
export const DecorationTicker = {
  join(callback: () => void): void {
    callbacks.add(callback)
    timer ??= setInterval(tick, tickLength)
  },
  leave(callback: () => void): void {
    callbacks.delete(callback)
    if (callbacks.size > 0) return
    clearInterval(timer)
    timer = undefined
  },
}
