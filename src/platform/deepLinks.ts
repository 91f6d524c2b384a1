import { phone } from '#phone'
import { logFailure } from '../core/backendErrors.ts'
import type { Unsubscribe } from './phone.ts'

const identifier = /^[A-Za-z0-9-]{1,64}$/

/** Hosts whose links may name one thing, and where they lead without it. */
const overviews: Readonly<Record<string, string>> = { group: '/', council: '/council', bail: '/bail', supreme: '/supreme' }
const plainPages = new Set(['notifications', 'hub', 'rules', 'profile'])

/** The page that a link of the form `quorvel://<host>/<identifier>` leads to; none for any other link. */
export function deepLinkRoute(link: string): string | undefined {
  const [, scheme = '', authority = '', path = ''] = /^([^:/?#]+):\/\/([^/?#]*)([^?#]*)/.exec(link.trim()) ?? []
  if (scheme.toLowerCase() !== 'quorvel') return undefined
  const host = authority.toLowerCase()
  const [id, ...more] = path.split('/').filter((segment) => segment !== '')
  if (more.length > 0) return undefined
  if (id === undefined) {
    if (plainPages.has(host)) return `/${host}`
    return Object.hasOwn(overviews, host) ? overviews[host] : undefined
  }
  if (!identifier.test(id)) return undefined
  if (host === 'app' || host === 'apps') return `/apps/${id}`
  return Object.hasOwn(overviews, host) ? `/${host}/${id}` : undefined
}

/** Followed once: when everything starts anew after a maintenance period, that link is long done. */
let isLaunchLinkDone = false

/** Opens the page of each link that reaches the application, the one that started it among them. */
export function startDeepLinks(push: (route: string) => unknown): Unsubscribe {
  let isStopped = false
  const open = (link: string | undefined) => {
    const route = link === undefined ? undefined : deepLinkRoute(link)
    // After the next frame: a link must not change the pages while they are being built.
    if (route !== undefined) requestAnimationFrame(() => { if (!isStopped) push(route) })
  }
  const stopListening = phone.onLink(open)
  if (!isLaunchLinkDone) phone.launchLink().then(open, (error: unknown) => logFailure('deep link initial', error))
  isLaunchLinkDone = true
  return () => {
    isStopped = true
    stopListening()
  }
}
