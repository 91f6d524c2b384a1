/** A place in the application: a path with its query, as links and pushes write it. */
export interface Location {
  /** The whole text, query included. */
  readonly full: string
  readonly path: string
  readonly query: URLSearchParams
}

export function parseLocation(full: string): Location {
  const [withoutFragment = ''] = full.split('#')
  const queryAt = withoutFragment.indexOf('?')
  return {
    full: withoutFragment,
    path: queryAt === -1 ? withoutFragment : withoutFragment.slice(0, queryAt),
    query: new URLSearchParams(queryAt === -1 ? '' : withoutFragment.slice(queryAt + 1)),
  }
}

/** A route of the application's own: never another host, whatever a link or a push message says. */
export const isOwnRoute = (route: string): boolean => /^\/(?![/\\])/.test(route)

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
