import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openPreferences } from '../platform/preferences.ts'
import { refreshSections } from './refresh.ts'
import { createScope, type Scope } from './scope.ts'
import { signedInUser } from './session.ts'
import { source } from './source.ts'

const anna = { userId: 'anna', isAnonymous: false }
let scope: Scope
beforeEach(async () => {
  await openPreferences()
  signedInUser.set(anna)
  scope = createScope()
})
afterEach(() => scope.close())

it('a member who signs out and in again sees what is true now', async () => {
  let points = 1
  const status = source<number>({ name: 'status', lifetime: 'scope', fetch: () => points })
  scope.store.sub(status, () => undefined)
  await vi.waitFor(() => expect(scope.get(status).data).toBe(1))
  signedInUser.set(undefined)
  points = 500
  signedInUser.set(anna)
  await vi.waitFor(() => expect(scope.get(status).data).toBe(500))
})

it('an action that ends while a source is first read still shows in it', async () => {
  const reads: ((value: string) => void)[] = []
  const reports = source<string>({ name: 'reports', sections: ['reports'], fetch: () => new Promise((resolve) => { reads.push(resolve) }) })
  scope.store.sub(reports, () => undefined)
  await vi.waitFor(() => expect(reads).toHaveLength(1))
  refreshSections(scope, ['reports'])
  reads[0]?.('before the action')
  await vi.waitFor(() => expect(reads).toHaveLength(2))
})
