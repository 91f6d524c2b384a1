import { expect, test, vi } from 'vitest'
import { phone } from '#phone'
import { deepLinkRoute, startDeepLinks } from './deepLinks.ts'

test.each([
  ['quorvel://APP/abc-123', '/apps/abc-123'],
  ['QUORVEL://apps/Abc-123/', '/apps/Abc-123'],
  ['quorvel://app//abc-123?x=1#y', '/apps/abc-123'],
  ['quorvel://app/abc_123', undefined],
  [`quorvel://app/${'a'.repeat(64)}`, `/apps/${'a'.repeat(64)}`],
  [`quorvel://app/${'a'.repeat(65)}`, undefined],
  ['quorvel://app', undefined],
  ['quorvel://app/a/edit', undefined],
  ['quorvel://group', '/'],
  ['quorvel://group/g1', '/group/g1'],
  ['quorvel://council/', '/council'],
  ['quorvel://council/1/2', undefined],
  ['quorvel://bail/7', '/bail/7'],
  ['quorvel://supreme', '/supreme'],
  ['quorvel://hub?x=1', '/hub'],
  ['quorvel://profile/x', undefined],
  ['quorvel://constructor', undefined],
  ['quorvel://admin', undefined],
  ['https://council/1', undefined],
  ['', undefined],
])('%s leads to %s', (link, route) => expect(deepLinkRoute(link)).toBe(route))

test('the link that started the application and later ones open their pages in order, until it stops', async () => {
  vi.spyOn(phone, 'launchLink').mockResolvedValue('quorvel://hub')
  const opened: string[] = []
  const stop = startDeepLinks((route) => opened.push(route))
  await vi.waitFor(() => expect(opened).toEqual(['/hub']))
  for (const link of ['quorvel://rules', 'quorvel://nowhere', 'quorvel://app/1']) window.simulatedPhone?.openLink(link)
  await vi.waitFor(() => expect(opened).toEqual(['/hub', '/rules', '/apps/1']))

  window.simulatedPhone?.openLink('quorvel://profile')
  stop()
  const stopAgain = startDeepLinks((route) => opened.push(route))
  await new Promise((resolve) => requestAnimationFrame(resolve))
  await new Promise((resolve) => requestAnimationFrame(resolve))
  expect(opened).toHaveLength(3)
  stopAgain()
})
