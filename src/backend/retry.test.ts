import { afterEach, expect, it } from 'vitest'
import { AuthServiceError, BackendError, FormatError, NetworkError } from '../core/backendErrors.ts'
import { maintenanceNotice } from './maintenance.ts'
import { defaultRetryPolicy } from './retry.ts'

afterEach(() => maintenanceNotice.set(undefined))

const refusals = (codes: string[], isRetried: boolean) => codes.map(
  (code): [string, unknown, boolean] => [`the code "${code}"`, new BackendError({ message: '', code }), isRetried],
)

it.each<[string, unknown, boolean]>([
  ['a lost network', new NetworkError('offline'), true],
  ['an error without a kind', new Error('odd'), true],
  ['wrong credentials', new AuthServiceError('Invalid login credentials', 400), false],
  ['a wrong answer', new FormatError('id: missing'), false],
  ['a fault of the program', new TypeError('x is undefined'), false],
  ...refusals(['503', '500', '408', '429', 'PGRST000', 'PGRST003', '57014', '40001', '40P01', '08006', '53300', '57P03'], true),
  ...refusals(['404', '400', 'PGRST202', 'PGRST301', '42501', 'P0001', '57000', ''], false),
])('after %s', (_name, error, isRetried) => {
  const waits = [0, 1, 2, 3].map((retries) => defaultRetryPolicy(retries, error))
  expect(waits).toEqual(isRetried ? [500, 1000, 2000, undefined] : [undefined, undefined, undefined, undefined])
  maintenanceNotice.set({ message: undefined, messageEn: undefined })
  expect(defaultRetryPolicy(0, error)).toBeUndefined()
})
