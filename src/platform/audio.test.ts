/*
 * Tests the sounds against a stubbed audio output that counts starts and stops. The player keeps
 * its output and its count of sounds in module variables, so each test imports it only after
 * stubbing, and the cleanup resets the modules for the next.
 */
import { afterEach, expect, test, vi } from 'vitest'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.resetModules()
})

/** Like a browser's: it only runs once the page was touched. */
function stubOutput() {
  const output = {
    state: 'suspended',
    isTouched: false,
    started: 0,
    stopped: 0,
    // Stays pending while the page is untouched, so only the player's own timer of 500 ms can end
    // the wait.
    resume: () => new Promise<void>((resolve) => {
      if (!output.isTouched) return
      output.state = 'running'
      resolve()
    }),
    suspend: async () => { output.state = 'suspended' },
    decodeAudioData: async () => ({}),
    createGain: () => ({ gain: {}, connect: (next: unknown) => next, disconnect: () => undefined }),
    createBufferSource: () => {
      const player = {
        connect: (next: unknown) => next,
        onended: () => undefined,
        start: () => { output.started += 1 },
        // Calls `onended` at once, so a test can check the output right after stopping.
        stop() {
          output.stopped += 1
          player.onended()
        },
      }
      return player
    },
  }
  vi.stubGlobal('AudioContext', function AudioContext() { return output })
  vi.stubGlobal('fetch', async () => new Response('sound'))
  return output
}

test('leaves out what nobody can hear yet, and rests when all sounds have ended', async () => {
  vi.useFakeTimers()
  const output = stubOutput()
  const { startSound } = await import('./audio.ts')
  // The expectation is attached before the clock moves; otherwise the rejection would come with
  // nobody handling it.
  const early = expect(startSound('/coin.mp3', 1, () => undefined)).rejects.toThrow('silent')
  await vi.advanceTimersByTimeAsync(1000)
  await early
  output.isTouched = true
  const onEnd = vi.fn()
  const stops = [await startSound('/coin.mp3', 1, onEnd), await startSound('/gem.mp3', 1, onEnd)]
  expect(output.started).toBe(2)
  // One of two sounds still plays, so the output must go on. It rests at the second stop only if
  // the failed start above gave back its count too.
  stops[0]?.()
  expect(output.state).toBe('running')
  stops[1]?.()
  expect(output.state).toBe('suspended')
  expect(onEnd).toHaveBeenCalledTimes(2)
})

test('a notification cuts off the one before it, also while that is still loading', async () => {
  const output = stubOutput()
  output.isTouched = true
  const { startNotificationSound } = await import('./audio.ts')
  // All three start before any has loaded. The first two are stopped once they play, which leaves
  // three starts and two stops.
  await Promise.all(['/first.m4a', '/second.m4a', '/third.m4a'].map((address) => startNotificationSound(address, 1)))
  expect([output.started, output.stopped]).toEqual([3, 2])
})
