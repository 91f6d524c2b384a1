/** Who may open a page; 'signedOut' pages lead members home. */
export type Access = 'everybody' | 'guests' | 'members' | 'signedOut'

/** Every page of the application. The first pattern that matches a path wins, so "/apps/new" stands before "/apps/:id". */
export const pageAccess = {
  '/': 'everybody',
  '/login': 'signedOut',
  '/register': 'signedOut',
  '/forgot': 'signedOut',
  '/reset-password': 'everybody',
  '/onboarding': 'members',
  '/rules': 'everybody',
  '/profile': 'members',
  '/hub': 'members',
  '/strike-lock': 'members',
  '/ledger': 'members',
  '/search': 'members',
  '/cleanup': 'members',

  // A guest sees the form, too, and is asked to sign in before it is sent.
  '/apps/new': 'everybody',
  '/apps/:id': 'everybody',
  '/apps/:id/edit': 'members',
  '/apps/:id/report': 'guests',
  '/apps/:id/reports': 'members',
  '/apps/:id/testers': 'members',
  '/apps/:id/testers/:tester': 'members',
  '/apps/:id/troubleshoot': 'members',
  '/apps/:id/missions/new': 'members',
  '/apps/:id/missions/new-vnd': 'members',
  '/reports/inbox': 'members',
  '/reports/mine': 'members',
  '/reports/:id/add-images': 'members',

  '/missions': 'members',
  '/missions/:id': 'members',
  '/missions/:id/escrow': 'members',
  '/groups/custom': 'members',
  '/groups/custom/new': 'members',
  '/group/:id': 'members',
  '/council': 'members',
  '/council/:id': 'members',
  '/bail': 'members',
  '/bail/:id': 'members',
  '/supreme': 'members',
  '/supreme/:id': 'members',
  '/vnd': 'members',
  '/payout-account': 'members',
  '/donate': 'members',
  '/notifications': 'members',
  '/bug-report': 'members',
  '/bug-reports': 'members',
  '/bug-reports/:id': 'members',

  '/admin': 'members',
  '/admin/users': 'members',
  '/admin/users/:id': 'members',
  '/admin/settings': 'members',
  '/admin/blocks': 'members',
  '/admin/audit': 'members',
  '/admin/bug-reports': 'members',
  '/admin/glow': 'members',
  '/admin/group-check': 'members',
  '/admin/app-proofs': 'members',
  '/admin/completion-proofs': 'members',
} as const satisfies Record<string, Access>

export type PathPattern = keyof typeof pageAccess

type Filled<Pattern extends string> =
  Pattern extends `${infer Start}:${string}/${infer Rest}` ? `${Start}${string}/${Filled<Rest>}`
  : Pattern extends `${infer Start}:${string}` ? `${Start}${string}`
  : Pattern
/** A place in the application: a page's path, with or without a query. */
export type PagePath = Filled<PathPattern> | `${Filled<PathPattern>}?${string}`

type NamesIn<Pattern extends string> =
  Pattern extends `${string}:${infer Name}/${infer Rest}` ? Name | NamesIn<Rest>
  : Pattern extends `${string}:${infer Name}` ? Name
  : never

/** `pathTo('/apps/:id/testers/:tester', { id, tester }, { name })` */
export function pathTo<Pattern extends PathPattern>(
  pattern: Pattern, params: Record<NamesIn<Pattern>, string | number>, query?: Record<string, string>,
): PagePath {
  const path = pattern.replace(/:(\w+)/g, (_, name: NamesIn<Pattern>) => encodeURIComponent(params[name]))
  return (query ? `${path}?${new URLSearchParams(query)}` : path) as PagePath
}

/** A route of the application's own: never another host, whatever a link or a push message says. */
export const isOwnRoute = (route: string): route is PagePath => /^\/(?![/\\])/.test(route)

/** The parameters that the pattern names, or none when the path doesn't match. */
export function matchPath(pattern: string, path: string): Record<string, string> | undefined {
  const wanted = pattern.split('/')
  const given = path.split('/')
  if (wanted.length !== given.length) return undefined
  const params: Record<string, string> = {}
  for (const [index, segment] of wanted.entries()) {
    const value = given[index] ?? ''
    if (!segment.startsWith(':')) {
      if (segment !== value) return undefined
    } else if (value === '') return undefined
    else params[segment.slice(1)] = decode(value)
  }
  return params
}

function decode(segment: string): string {
  try {
    return decodeURIComponent(segment)
  } catch {
    return segment
  }
}

const patterns = Object.keys(pageAccess) as PathPattern[]

/** A path that no page has is for members: whoever isn't one signs in first. */
export function accessTo(path: string): Access {
  const pattern = patterns.find((candidate) => matchPath(candidate, path))
  return pattern === undefined ? 'members' : pageAccess[pattern]
}
