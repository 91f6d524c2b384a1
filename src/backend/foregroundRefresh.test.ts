/*
 * Plays leaving and returning at set times through a captured foreground listener, and records
 * which sources are read again.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { phone } from '#phone'
import { openPreferences } from '../platform/preferences.ts'
import { refreshOnReturn } from './foregroundRefresh.ts'
import { createScope } from './scope.ts'
import { source } from './source.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

// Exactly ten minutes already count as long. The last absence is far shorter, but the quota day
// changes between 19:59 and 20:01 UTC.
it.each([
  ['9 minutes', '10:00', '10:09', []],
  ['10 minutes', '10:00', '10:10', ['today', 'profile', 'group']],
  ['2 minutes, in which a new day began', '19:59', '20:01', ['today', 'profile', 'group']],
])('whoever comes back after %s finds fresh what time changes', async (_absence, left, back, expected) => {
  await openPreferences()
  let setForeground: ((isForeground: boolean) => void) | undefined
  vi.spyOn(phone, 'onForegroundChange').mockImplementation((listener) => {
    setForeground = listener
    return () => undefined
  })
  const reads: string[] = []
  const scope = createScope()
  const stop = refreshOnReturn(scope)
  // The reports section is there to show that a return leaves other sections alone.
  for (const name of ['today', 'profile', 'group', 'reports'] as const) {
    scope.store.sub(source({ name, sections: [name], fetch: () => reads.push(name) }), () => undefined)
  }
  await vi.waitFor(() => expect(reads).toHaveLength(4))
  // The first reads came from subscribing; from here on only those of the return count.
  reads.length = 0
  // Only the date is faked, so the real timer below still fires.
  vi.useFakeTimers({ toFake: ['Date'] })
  for (const [time, isForeground] of [[left, false], [back, true]] as const) {
    vi.setSystemTime(`2030-01-01T${time}Z`)
    setForeground?.(isForeground)
  }
  // Leaves unwanted reads time to show up, which matters where none is expected.
  await new Promise((resolve) => { setTimeout(resolve, 20) })
  expect(reads).toEqual(expected)
  stop()
  scope.close()
})
