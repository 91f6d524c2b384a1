/*
 * Answers requests for app store pages, icons and an index of demo apps. A package name is checked
 * first, then looked up among the built-in demo apps and after that in the database; a listing
 * found there becomes a page with the meta tags the application parses. A name without a listing
 * is fetched from the real store, unless it has the demo prefix. Failures leave as a `Refusal`
 * with an HTTP status: 400 for a bad name, 404 for something absent, 502 for an unreachable store.
 */
import { isPackageId, storeDetailsUrl, storePageRequest } from '../src/core/storePage.ts'
import { escapeHtml, htmlPage, page } from './auth/pages.ts'
import type { Database } from './database.ts'
import { Refusal } from './http.ts'

/**
 * Shared by the built-in apps and the rows of `postedApp`, whose column aliases must match these
 * names. An icon is a data URL or a plain address; the built-in apps have no version.
 */
interface StoreListing {
  name: string
  description: string | null
  icon: string | null
  version?: string | null
}

/**
 * Base64 spares the SVG any escaping of its quotes and `#` signs inside the data URL. The other
 * colours follow from the hue: 30 gives a gradient from 30 to 70 and a circle at 210.
 */
const letterIcon = (letter: string, hue: number): string => `data:image/svg+xml;base64,${Buffer.from(`
  <svg xmlns="http://www.w3.org/2000/svg" width="256" height="256" viewBox="0 0 48 48">
    <linearGradient id="g" x2="1" y2="1">
      <stop stop-color="hsl(${hue} 75% 60%)"/><stop offset="1" stop-color="hsl(${hue + 40} 75% 38%)"/>
    </linearGradient>
    <path fill="url(#g)" d="M0 0h48v48H0z"/>
    <circle cx="39" cy="9" r="15" fill="hsl(${hue + 180} 80% 75% / 50%)"/>
    <text x="24" y="34" text-anchor="middle" font-family="sans-serif" font-weight="700" font-size="28" fill="#fff">${letter}</text>
  </svg>`.trim()).toString('base64')}`

/** Apps in the store that no member has posted yet, so that there is something to post. */
const unpostedApps: Record<string, StoreListing> = {
  'com.example.notes': { name: 'Pocket Notes', description: 'Short notes that find themselves again.', icon: letterIcon('P', 30) },
  'com.example.sleepy_fox': { name: 'Cáo Ngủ Ngoan', description: 'Truyện ru bé ngủ, mỗi tối một chuyện.', icon: letterIcon('C', 10) },
  'com.example.budget_bee': { name: 'Budget Bee', description: 'Saves a little every day.', icon: letterIcon('B', 45) },
  'com.example.plain_paper': { name: 'Plain Paper', description: 'A page without an icon.', icon: null },
}

/** Demo apps are never looked for in the real store. One without a page here is in closed testing. */
const isDemoPackage = (packageName: string) => packageName.startsWith('com.example.')

/**
 * The newest release gives the version, which is null for an app without releases. An app whose
 * `play_name` is null counts as not found.
 */
const postedApp = `
  select play_name as name, description, icon_url as icon, (
    select version_name from app_releases r where r.app_id = a.id order by released_at desc limit 1
  ) as version
  from apps a where package_name = $1 and play_name is not null`

/** A larger version has a larger code: "1.4.2" gives 10402. */
const versionCodeOf = (version: string): number =>
  version.split('.').slice(0, 3).reduce((code, part, index) => code + (Number.parseInt(part, 10) || 0) * 100 ** (2 - index), 0)

const metaTag = (key: 'property' | 'name', name: string, content: string): string =>
  `<meta ${key}="${name}" content="${escapeHtml(content)}">`

/**
 * The app store as the application sees it: pages of the demo apps, and for all others the store's own page, which a
 * browser may not read. A request only names a package; the address is built here.
 */
export function storePages({ sql }: Database, backendUrl: string) {
  const storeHost = process.env.VITE_STORE_HOST ?? 'play.google.com'
  // `Object.hasOwn` keeps inherited names such as "constructor" from counting as an app. A
  // built-in app wins over a posted one with the same package name, and no query is sent for it.
  const find = async (packageName: string): Promise<StoreListing | undefined> =>
    Object.hasOwn(unpostedApps, packageName) ? unpostedApps[packageName] : (await sql<StoreListing>(postedApp, [packageName]))[0]

  return async (packageName: string, part?: string): Promise<Response> => {
    if (packageName === '') return overview()
    // This comes before the name is used in a query, a page or an address.
    if (!isPackageId(packageName) || packageName.length > 200) throw new Refusal(400, { message: 'No package name' })
    const listing = await find(packageName)
    // Icons are settled before the real store comes into play, so an icon request for an unknown
    // package ends in a 404 without a fetch.
    if (part === 'icon') return iconFile(listing?.icon)
    if (part !== undefined) throw new Refusal(404, { message: 'Not found' })
    if (listing) return detailsPage(packageName, listing, backendUrl)
    if (isDemoPackage(packageName)) throw new Refusal(404, { message: 'Not in the store' })
    return readRealPage(packageName, storeHost)
  }
}

function detailsPage(packageName: string, { name, description, icon, version }: StoreListing, backendUrl: string): Response {
  // An icon stored as a data URL is offered through the icon route instead; any other address is
  // passed on as it is.
  const iconUrl = icon?.startsWith('data:') ? `${backendUrl}/store/${packageName}/icon` : icon
  const tags = [
    metaTag('property', 'og:title', `${name} - Ứng dụng trên Google Play`),
    metaTag('property', 'og:description', description ?? ''),
    ...(iconUrl ? [metaTag('property', 'og:image', iconUrl)] : []),
    ...(version ? [metaTag('name', 'version-name', version), metaTag('name', 'version-code', String(versionCodeOf(version)))] : []),
  ]
  return htmlPage(page(name, [description ?? '', packageName]).replace('<style>', `${tags.join('\n')}\n<style>`))
}

const overview = (): Response => htmlPage(page('App store', ['Demo apps that nobody has posted yet:'],
  Object.entries(unpostedApps).map(([packageName, { name }]) => ({ text: `${name} · ${packageName}`, address: `/store/${packageName}` }))))

/** Whatever the picture holds, a browser that opens it runs nothing. */
const harmless = {
  'content-security-policy': `default-src 'none'; style-src 'unsafe-inline'; sandbox`,
  'x-content-type-options': 'nosniff',
}

/**
 * Takes base64 image data URLs and nothing else: null, undefined and ordinary web addresses all
 * end in the 404.
 */
function iconFile(icon: string | null | undefined): Response {
  const [, type, base64] = /^data:(image\/[\w+.-]+);base64,(.+)$/.exec(icon ?? '') ?? []
  if (type === undefined || base64 === undefined) throw new Refusal(404, { message: 'No icon' })
  return new Response(Buffer.from(base64, 'base64'), { headers: { 'content-type': type, ...harmless } })
}

async function readRealPage(packageName: string, storeHost: string): Promise<Response> {
  const { address, headers } = storePageRequest(storeDetailsUrl(storeHost, packageName), packageName)
  try {
    // The ten seconds also cover reading the body, because `text()` is awaited inside the same
    // `try`.
    const answer = await fetch(address, { headers, signal: AbortSignal.timeout(10_000) })
    // The store's own status is handed on, so its 404 stays a 404 and does not become a 502. None
    // of its headers are copied.
    return new Response(await answer.text(), {
      status: answer.status, headers: { 'content-type': 'text/html; charset=utf-8', ...harmless },
    })
  } catch {
    throw new Refusal(502, { message: 'The store could not be reached' })
  }
}
