/*
 * Checks the store pages with a fake `sql` that knows a single posted package and a stubbed
 * `fetch`, so neither a database nor the network is needed. Pages are read back with the
 * application's own listing parser, which ties the markup to what that parser understands. The
 * second test counts calls to `fetch`, so its order of steps matters.
 */
import { expect, it, vi } from 'vitest'
import { parsePlayListingHtml } from '../src/catalogue/form/playListing.ts'
import { storePages } from './store.ts'

/**
 * Quotes, angle brackets and Vietnamese letters in the name must come back unchanged from the
 * escaped page.
 */
const posted = {
  name: 'Học "Từ" <Vựng>', description: null, icon: `data:image/svg+xml;base64,${btoa('<svg/>')}`, version: '1.4.2',
}
const sql = vi.fn(async (_query: string, values: unknown[] = []) => (values[0] === 'com.example.words' ? [posted] : []))
const store = storePages({ sql } as never, 'http://localhost:54321')

it('has pages of demo apps that the application reads', async () => {
  const page = await (await store('com.example.words')).text()
  expect(parsePlayListingHtml(page)).toEqual({
    title: posted.name, iconUrl: 'http://localhost:54321/store/com.example.words/icon',
  })
  expect(page).toContain('<meta name="version-code" content="10402">')
  const icon = await store('com.example.words', 'icon')
  expect([icon.headers.get('content-type'), await icon.text()]).toEqual(['image/svg+xml', '<svg/>'])
  // A null icon leaves out the image tag, so the parsed result has no `iconUrl`.
  expect(parsePlayListingHtml(await (await store('com.example.plain_paper')).text())).toEqual({ title: 'Plain Paper' })
})

it('asks the real store for all other packages, and for nothing but packages', async () => {
  const fetched = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response('<script>1</script>', { status: 200 }))
  const page = await store('com.some.app')
  expect(fetched.mock.calls[0]?.[0]).toBe('https://play.google.com/store/apps/details?id=com.some.app&hl=vi&gl=VN')
  expect([page.status, page.headers.get('content-security-policy')]).toEqual([200, expect.stringContaining('sandbox')])
  await expect(store('com.example.closed_test')).rejects.toMatchObject({ status: 404 })
  for (const name of ['localhost', '../x', 'com.some.app&x=1', 'constructor']) {
    await expect(store(name)).rejects.toMatchObject({ status: 400 })
  }
  // Just `com.some.app` got through: the demo package and the four malformed names were refused
  // before any fetch.
  expect(fetched).toHaveBeenCalledTimes(1)
  fetched.mockRejectedValue(new Error('offline'))
  await expect(store('com.some.app')).rejects.toMatchObject({ status: 502 })
})
