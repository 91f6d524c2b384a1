/*
 * Tests the sound player with audio output, phone state and time replaced by fakes. Each test
 * builds a player at a chosen volume, plays sounds and inspects the calls that reached startSound.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createScope } from '../backend/scope.ts'
import { appSettingsProvider, defaultAppSettings } from '../backend/settings.ts'
import { startSound } from '../platform/audio.ts'
import { isPhoneSoundOn } from '../platform/device.ts'
import { soundEffectsProvider } from './sounds.ts'

// Vitest lifts these calls above the imports, so the player receives the fakes.
vi.mock('../platform/audio.ts', () => ({ startSound: vi.fn() }))
vi.mock('../platform/device.ts', () => ({ isPhoneSoundOn: vi.fn() }))

const start = vi.mocked(startSound)
const phoneSound = vi.mocked(isPhoneSoundOn)
const stop = vi.fn()

beforeEach(() => {
  vi.useFakeTimers()
  // Resetting also drops return values, so the defaults have to be set afterwards.
  for (const mock of [start, phoneSound, stop]) mock.mockReset()
  start.mockResolvedValue(stop)
  phoneSound.mockResolvedValue(true)
})
afterEach(() => vi.useRealTimers())

/**
 * A fresh scope for each player keeps settings from leaking between tests.
 */
function playerAt(notificationVolume: number) {
  const scope = createScope()
  scope.set(appSettingsProvider, { ...defaultAppSettings, notificationVolume })
  return scope.get(soundEffectsProvider)
}

test('a muted application asks nothing, a silenced phone plays nothing', async () => {
  await playerAt(0).playGemSound()
  expect(phoneSound).not.toHaveBeenCalled()
  phoneSound.mockResolvedValue(false)
  await playerAt(100).playGemSound()
  expect(start).not.toHaveBeenCalled()
})

test('every gem sound comes up, at the chosen volume', async () => {
  const player = playerAt(40)
  for (let k = 0; k < 7; k += 1) {
    // Aims at the middle of each seventh, clear of rounding at the edges: k = 0 gives about 0.071,
    // k = 6 about 0.929.
    vi.spyOn(Math, 'random').mockReturnValueOnce((k + 0.5) / 7)
    await player.playGemSound()
  }
  const played = start.mock.calls.map(([address, volume]) => [/gem_\d/.exec(address)?.[0], volume])
  expect(played).toEqual([1, 2, 3, 4, 5, 6, 7].map((number) => [`gem_${number}`, 0.4]))
})

test('a sound that never ends is stopped after 15 seconds, one that ended is left alone', async () => {
  const player = playerAt(100)
  await player.playPointsDropSound()
  await player.playReportCoinSound()
  // Calls the third argument of the second start, which reports that sound as ended; the first
  // stays unfinished.
  start.mock.calls[1]?.[2]()
  vi.advanceTimersByTime(14_999)
  expect(stop).not.toHaveBeenCalled()
  // Completes 15,000 milliseconds; the single stop belongs to the unfinished sound.
  vi.advanceTimersByTime(1)
  expect(stop).toHaveBeenCalledTimes(1)
})

test('a sound that cannot be played fails nobody', async () => {
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  start.mockRejectedValue(new Error('no audio'))
  await playerAt(100).playPointsDropSound()
  // A failed start must leave no stop timer waiting.
  expect(vi.getTimerCount()).toBe(0)
})
