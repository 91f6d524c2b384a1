/*
 * Checks on fake timers how `inReportTurn` spaces three reports: one refused, one never answered,
 * one that succeeds.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { inReportTurn } from './reportTurns.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('reports follow each other at a distance that the backend accepts, whatever becomes of the one before', async () => {
  const sent: string[] = []
  const send = (name: string, answer: Promise<unknown>) => void inReportTurn(() => {
    sent.push(name)
    return answer
  }).catch(() => undefined)
  send('refused', Promise.reject(new Error('refused')))
  send('unanswered', new Promise(() => undefined))
  send('last', Promise.resolve())
  await vi.advanceTimersByTimeAsync(4_900)
  expect(sent).toEqual(['refused'])
  await vi.advanceTimersByTimeAsync(200)
  expect(sent).toEqual(['refused', 'unanswered'])
  await vi.advanceTimersByTimeAsync(20_000)
  expect(sent).toEqual(['refused', 'unanswered'])
  // The second report began at 5,000 ms and gives up its turn at 25,000. The pause of 5,000
  // follows, so the last starts at 30,000: not yet at 25,100, but by 30,200.
  await vi.advanceTimersByTimeAsync(5_100)
  expect(sent).toEqual(['refused', 'unanswered', 'last'])
})
