/*
 * Checks the functions that read app details out of shared texts, store pages and HTML references,
 * with texts in and plain objects out. The last test replaces phone.readStorePage, so
 * fetchPlayListing runs its own status and timeout handling without a network. toEqual ignores
 * keys that are undefined, which is why an expected object can leave out a title or icon that
 * wasn't found.
 */
import { describe, expect, test, vi } from 'vitest'
import { phone } from '#phone'
import {
  decodeHtmlEntities, extractPackageId, fetchPlayListing, parsePlayListingHtml, parseSharedPlayListing,
} from './playListing.ts'

const details = 'https://play.google.com/store/apps/details?id=com.example.app'
const icon = 'https://play-lh.googleusercontent.com/abc_1=w240-h480-rw'

test.each<[string, string | undefined]>([
  ['com.example.app', 'com.example.app'],
  [`  ${details}&hl=en `, 'com.example.app'],
  ['https://play.google.com/apps/testing/com.example.app', 'com.example.app'],
  ['https://play.google.com/apps/testing/com.example.app/join?x=1', 'com.example.app'],
  ['play.google.com/store/apps/details?id=com.example.app', 'com.example.app'],
  ...['com', '1com.x', 'com..x', 'com.x-y', '', 'https://example.com/?id=x', 'http://'].map((text): [string, undefined] => [text, undefined]),
])('the package in "%s" is %s', (text, packageName) => expect(extractPackageId(text)).toBe(packageName))

// The subject is searched before the lines of the text, so "First" wins over "Second". A quote of
// 61 letters is matched, as up to 80 are, and then dropped by the limit of 60.
describe('a text shared from the store', () => {
  test.each([
    ['quotes', undefined, `Xem thử “My App” nhé\n${details}`, { title: 'My App' }],
    ['the subject first', '"First"', `"Second" ${details}`, { title: 'First' }],
    ['the store’s name behind it', undefined, `My App – Ứng dụng trên Google Play\n${details}`, { title: 'My App' }],
    ['the short name in capitals', 'My App - GOOGLE PLAY', details, { title: 'My App' }],
    ['no title in a quote of one letter', undefined, `"A" ${details}`, {}],
    ['no title longer than 60', undefined, `"${'a'.repeat(61)}" ${details}`, {}],
    ['an icon', undefined, `${icon} ${details}`, { iconUrl: icon }],
  ])('gives %s', (_, subject, text, found) =>
    expect(parseSharedPlayListing(text, subject)).toEqual({ packageName: 'com.example.app', ...found }))

  test('may hold only an icon, or nothing of use', () => {
    expect(parseSharedPlayListing(icon)).toEqual({ iconUrl: icon })
    expect(parseSharedPlayListing('"My App" https://example.com/x')).toBeUndefined()
  })
})

/**
 * The capitals in META and the extra attributes around property check that the search ignores case
 * and skips what stands between.
 */
const pageOf = (title: string, image = icon) =>
  `<html><META name="x" property="og:title" data-n="1" content="${title}"><meta property="og:image" content="${image}"></html>`

test('the store’s page gives the title without the store’s name, and an icon of a fitting size', () => {
  expect(parsePlayListingHtml(pageOf('Fish &amp; Chips - Apps on Google Play')))
    .toEqual({ title: 'Fish & Chips', iconUrl: 'https://play-lh.googleusercontent.com/abc_1=s256' })
  // Two refusals at once: a title of one letter is too short, and the image address isn't accepted
  // as an icon link.
  expect(parsePlayListingHtml(pageOf('A', 'http://example.com/i.png'))).toEqual({})
  expect(parsePlayListingHtml('<title>No such page</title>')).toEqual({})
})

// 1114112 is one more than the last code point, 0x10FFFF, and 55357 is half of a surrogate pair,
// so both stay as written.
test.each([
  ['&lt;b&gt; &quot;x&quot; &#39;y&#39; &#x27;z&#x27; &#7879;', `<b> "x" 'y' 'z' ệ`],
  ['&amp;lt; &amp;#39;', '&lt; &#39;'],
  ['&#1114112; &#55357; &#0; &#99999999999999; &nope;', '&#1114112; &#55357; &#0; &#99999999999999; &nope;'],
])('references are decoded once, and stay when they are no character: %s', (text, decoded) =>
  expect(decodeHtmlEntities(text)).toBe(decoded))

test('a missing page is an empty answer; any other status, and silence, are failures', async () => {
  // The page has a title on purpose: the empty answer must come from the status 404, not from a
  // page without tags.
  const answer = vi.spyOn(phone, 'readStorePage').mockResolvedValue({ status: 404, html: pageOf('Not found') })
  expect(await fetchPlayListing('com.example.app')).toEqual({})
  expect(answer.mock.calls[0]?.[0].address).toBe(`${details}&hl=vi&gl=VN`)
  answer.mockResolvedValue({ status: 503, html: '' })
  await expect(fetchPlayListing('com.example.app')).rejects.toThrow('503')
  vi.useFakeTimers()
  answer.mockReturnValue(new Promise(() => undefined))
  // The expectation is attached before the clock moves. Otherwise the promise would reject with
  // nobody handling it yet.
  const late = expect(fetchPlayListing('com.example.app')).rejects.toThrow('in time')
  await vi.advanceTimersByTimeAsync(12_000)
  await late
  vi.useRealTimers()
})
