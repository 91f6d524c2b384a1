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
