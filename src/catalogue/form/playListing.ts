import { phone } from '#phone'
import { isPackageId, storePageRequest } from '../../core/storePage.ts'
import { parseUrl } from '../../core/url.ts'
import { playDetailsUrl } from '../../platform/device.ts'
import { isIconLink } from './iconLink.ts'

const env = import.meta.env as Record<string, string | undefined>
/** The store serves its pictures from hosts of this domain; links that members share name the first one. */
const storeImageDomain = env.VITE_STORE_IMAGE_DOMAIN ?? 'googleusercontent.com'
const storeImagePrefix = `https://${env.VITE_STORE_IMAGE_HOST ?? `play-lh.${storeImageDomain}`}/`

/** A package name given alone, in a link to the store's page or in a link to a closed test. */
export function extractPackageId(text: string): string | undefined {
  const trimmed = text.trim()
  if (isPackageId(trimmed)) return trimmed
  const id = parseUrl(trimmed, 'https://store')?.searchParams.get('id') || /\/apps\/testing\/([^/?#]+)/.exec(trimmed)?.[1]
  const candidate = id?.trim() ?? ''
  return isPackageId(candidate) ? candidate : undefined
}

/** What a text shared from the store, or copied there, tells about an app. */
export interface SharedPlayListing {
  packageName?: string
  title?: string
  iconUrl?: string
}

export function parseSharedPlayListing(text: string, subject = ''): SharedPlayListing | undefined {
  const addresses = text.match(/https?:\/\/\S+/g) ?? []
  const packageName = addresses.map(extractPackageId).find((id) => id !== undefined)
  const iconUrl = addresses.find((address) => address.startsWith(storeImagePrefix))
  if (packageName === undefined) return iconUrl === undefined ? undefined : { iconUrl }
  const lines = [subject, ...text.replace(/https?:\/\/\S+/g, '').split(/\r?\n/)]
  const title = lines.map(titleIn).find((found) => found !== undefined)?.trim() ?? ''
  return { packageName, title: title.length >= 2 && title.length <= 60 ? title : undefined, iconUrl }
}

/** The store puts an app's title in quotes, or its own name behind it. */
function titleIn(line: string): string | undefined {
  const quoted = /["“„]([^"”“]{2,80})["”“]/.exec(line)?.[1]
  if (quoted !== undefined) return quoted
  const stripped = stripStoreTitleSuffix(line.trim())
  return stripped === line.trim() ? undefined : stripped
}

const stripStoreTitleSuffix = (text: string): string =>
  text.replace(/\s+[-–]\s+(Ứng dụng trên Google Play|Apps on Google Play|Google Play)\s*$/iu, '')

/** What the store's public page says. Both are missing when there is no such page. */
export interface PlayListingMeta {
  title?: string
  iconUrl?: string
}

export function parsePlayListingHtml(html: string): PlayListingMeta {
  const title = stripStoreTitleSuffix(readMetaProperty(html, 'og:title') ?? '').trim()
  const icon = readMetaProperty(html, 'og:image') ?? ''
  return {
    title: title.length >= 2 ? title : undefined,
    iconUrl: isIconLink(icon) ? sizedStoreImage(icon) : undefined,
  }
}

/** Asks the store for a picture of 256 pixels. */
const sizedStoreImage = (address: string): string =>
  address.includes(`${storeImageDomain}/`) ? address.replace(/=[a-z0-9-]+$/, '=s256') : address

function readMetaProperty(html: string, property: string): string | undefined {
  const name = property.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
  const content = new RegExp(`<meta[^>]*property="${name}"[^>]*content="([^"]*)"`, 'i').exec(html)?.[1]
  return decodeHtmlEntities(content ?? '').trim() || undefined
}

const namedEntities: Readonly<Record<string, string>> = { lt: '<', gt: '>', quot: '"', amp: '&' }

/** In one pass, so that nothing is decoded twice. What is no character stays as it is written. */
export const decodeHtmlEntities = (text: string): string =>
  text.replace(/&(?:(lt|gt|quot|amp)|#(\d+)|#x([0-9a-f]+));/gi, (written, name?: string, decimal?: string, hex?: string) => {
    if (name !== undefined) return namedEntities[name.toLowerCase()] ?? written
    const code = decimal === undefined ? Number.parseInt(hex ?? '', 16) : Number(decimal)
    const isCharacter = code > 0 && code <= 0x10ffff && (code < 0xd800 || code > 0xdfff)
    return isCharacter ? String.fromCodePoint(code) : written
  })

const longestWait = 12_000

/** Reads the store's public page. Fails when the store can't be reached; a missing page is an empty answer. */
export async function fetchPlayListing(packageName: string): Promise<PlayListingMeta> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('The store did not answer in time')), longestWait)
  })
  try {
    const { status, html } = await Promise.race([
      phone.readStorePage(storePageRequest(playDetailsUrl(packageName), packageName)), tooLate,
    ])
    if (status === 404) return {}
    if (status !== 200) throw new Error(`Play Store trả về ${status}`)
    return parsePlayListingHtml(html)
  } finally {
    clearTimeout(timer)
  }
}
