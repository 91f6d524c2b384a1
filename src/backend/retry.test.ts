import { afterEach, expect, it } from 'vitest'
import { AuthServiceError, BackendError, FormatError, NetworkError } from '../core/errors.ts'
import { maintenanceNotice } from './maintenance.ts'
import { defaultRetryPolicy } from './retry.ts'

afterEach(() => maintenanceNotice.set(undefined))

const refusal = (code: string) => new BackendError({ message: '', code })

it.each([
  ['a lost network', new NetworkError('offline'), true],
  ['an error without a kind', new Error('odd'), true],
  ['wrong credentials', new AuthServiceError('Invalid login credentials', 400), false],
  ['a wrong answer', new FormatError('id: missing'), false],
  ['a fault of the program', new TypeError('x is undefined'), false],
  ...['503', '500', '408', '429', 'PGRST000', 'PGRST003', '57014', '40001', '40P01', '08006', '53300', '57P03']
    .map((code) => [code, refusal(code), true] as const),
  ...['404', '400', 'PGRST202', 'PGRST301', '42501', 'P0001', '57000', '']
    .map((code) => [code, refusal(code), false] as const),
])('after %s', (_name, error, isRetried) => {
  const waits = [0, 1, 2, 3].map((retries) => defaultRetryPolicy(retries, error))
  expect(waits).toEqual(isRetried ? [500, 1000, 2000, undefined] : [undefined, undefined, undefined, undefined])
  maintenanceNotice.set({ message: undefined, messageEn: undefined })
  expect(defaultRetryPolicy(0, error)).toBeUndefined()
})
