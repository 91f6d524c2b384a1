/*
 * Feeds made-up answers to the notice parser, the health check and the gate probe, with fetch
 * replaced where a request is made.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { checkBackendHealth, maintenanceNotice, parseMaintenanceNotice, probeBackendGate } from './maintenance.ts'

afterEach(() => {
  // The notice lives in the module and would otherwise carry over into the next case.
  maintenanceNotice.set(undefined)
  vi.unstubAllGlobals()
})

const bytes = (text: string) => new TextEncoder().encode(text).buffer

// Blank text, a number in place of text, an array and unreadable bodies all end as missing
// messages, never as an error.
it.each([
  ['{"message":" Nâng cấp ","message_en":"Upgrade"}', 'Nâng cấp', 'Upgrade'],
  ['{"message":"  ","message_en":5}', undefined, undefined],
  ['["message"]', undefined, undefined],
  ['<html>', undefined, undefined],
  ['', undefined, undefined],
])('the notice in %j', (body, message, messageEn) => {
  expect(parseMaintenanceNotice(bytes(body))).toEqual({ message, messageEn })
})

/**
 * The header is empty on purpose: its presence counts, not its value.
 */
const inMaintenance = { status: 503, headers: { 'X-Quorvel-Maintenance': '' } }

// A 503 without the header doesn't block. A failed request does, but publishes no notice, so
// blocked and in maintenance are different things.
it.each<[string, () => Response, boolean, object | undefined]>([
  ['answers', () => new Response('{}'), false, undefined],
  ['is busy', () => new Response('{"message":"busy"}', { status: 503 }), false, undefined],
  ['is out of reach', () => { throw new TypeError('offline') }, true, undefined],
  ['is in maintenance', () => new Response('{"message":"Later"}', inMaintenance), true, { message: 'Later', messageEn: undefined }],
])('a backend that %s', async (_name, respond, isBlocked, notice) => {
  vi.stubGlobal('fetch', async () => respond())
  expect(await checkBackendHealth()).toBe(isBlocked)
  expect(maintenanceNotice.get()).toEqual(notice)
})

// Both fields must be texts and the status exactly 200; otherwise the probe gives undefined
// instead of throwing.
it.each([
  ['{"server":"a","mode":"b"}', 200, { server: 'a', mode: 'b' }],
  ['{"server":"a"}', 200, undefined],
  ['{"server":"a","mode":"b"}', 404, undefined],
  ['no JSON', 200, undefined],
])('the gate file %j with status %i', async (body, status, info) => {
  vi.spyOn(console, 'debug').mockImplementation(() => undefined)
  vi.stubGlobal('fetch', async () => new Response(body, { status }))
  expect(await probeBackendGate()).toEqual(info)
})
