/*
 * Finds the route of a page and hands its loader and props to `LoadedView`, or shows the not-found
 * page.
 */
import { useMemo } from 'react'
import { LoadedView } from './LoadedView.tsx'
import { NotFoundPage } from './NotFoundPage.tsx'
import type { Page } from './pageStack.ts'
import { matchRoute } from './routes.ts'

/** One page of the stack. */
export function PageView({ page }: { page: Page }) {
  // Matches again only for another page object, so the props stay the same across redraws.
  const matched = useMemo(() => matchRoute(page.location, page.extra), [page])
  return matched
    ? <LoadedView load={matched.route.load} props={matched.props} />
    : <NotFoundPage location={page.location.full} />
}
