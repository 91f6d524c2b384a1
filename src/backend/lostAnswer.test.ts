/*
 * Lets a first payment fail in different ways and checks what the next two do. The flag in each
 * case tells whether the payment may have gone through although no answer came.
 */
import { expect, it, vi } from 'vitest'
import { BackendError, NetworkError } from '../core/backendErrors.ts'
import { payingOnce } from './lostAnswer.ts'

const refusal = (code: string) => new BackendError({ message: code, code })

it.each<[string, Error, boolean]>([
  ['the connection broke', new NetworkError('cut'), true],
  ['a gateway waited no longer', refusal('504'), true],
  ['a gateway got no answer', refusal('502'), true],
  ['the gateway lost the database', refusal('PGRST001'), true],
  ['the database refused', refusal('P0001'), false],
  ['the database undid it after its time was up', refusal('57014'), false],
  ['a gateway let nothing through', refusal('429'), false],
])('looks for what was paid before it pays again, unless that is certain: %s', async (_case, failure, isLookedFor) => {
  const pay = vi.fn(async (): Promise<string> => { throw failure })
  const find = vi.fn(async (): Promise<string | undefined> => undefined)
  const payOnce = payingOnce(pay, find)
  // The search finds nothing, so the failure itself comes out. An unknown outcome also leaves
  // 'first' remembered as unanswered.
  await expect(payOnce('first')).rejects.toBe(failure)
  expect(find).toHaveBeenCalledTimes(isLookedFor ? 1 : 0)

  pay.mockResolvedValue('paid now')
  find.mockResolvedValue('paid before')
  // With 'first' still open, the search answers and nothing is paid. That settles it, so 'third'
  // pays normally.
  expect(await payOnce('second')).toBe(isLookedFor ? 'paid before' : 'paid now')
  expect(await payOnce('third')).toBe('paid now')
})
