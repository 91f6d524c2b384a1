/*
 * Draws the page stack as layers, of which only the last is visible and can be used. Pages come
 * from `stack.pages`; each is keyed, so it keeps its state while others are pushed above it or
 * popped. Each layer gives its page its own navigation and dialog host.
 */
import { clsx } from 'clsx'
import { memo, useEffect, useState, useSyncExternalStore } from 'react'
import { phone } from '#phone'
import { useIsVisible, VisibleContext } from '../ui/activity.ts'
import { DialogHost } from '../ui/controls/dialogs.tsx'
import { useFocusReturn } from '../ui/focus.ts'
import { NavigationContext } from '../ui/navigation.ts'
import type { Page, PageStack } from './pageStack.ts'
import { PageView } from './PageView.tsx'
import styles from './PageStackView.module.css'

/** Shows the top page; those beneath stay mounted, keep their place and run no animation. */
export function PageStackView({ stack }: { stack: PageStack }) {
  const pages = useSyncExternalStore(stack.pages.subscribe, stack.pages.get)
  // Remembers the page that was at the bottom on the first render; it appears without an entrance.
  const [firstKey] = useState(pages[0]?.key)
  // What `onBackButton` returns serves as the cleanup, so a new stack replaces the old one's
  // listener.
  useEffect(() => phone.onBackButton(stack.back), [stack])
  // A page under `/council` on top of another such page enters as "below-title". The lowest page
  // has nothing to compare with and gets "whole", unless it is the first one.
  return pages.map((page, index) => (
    <StackedPage
      key={page.key} stack={stack} page={page} onTop={index === pages.length - 1}
      entering={page.key === firstKey ? undefined : hasSameTitle(page, pages[index - 1]) ? 'below-title' : 'whole'}
    />
  ))
}

/** Between the council's board and a case the title stays in its place. */
const hasSameTitle = (...pages: (Page | undefined)[]): boolean => pages.every((page) => page?.location.path.startsWith('/council'))

interface StackedPageProps {
  stack: PageStack
  page: Page
  onTop: boolean
  /** What of it moves. */
  entering: 'whole' | 'below-title' | undefined
}

/**
 * A push redraws only the layers whose props change, provided the stack keeps the same `page`
 * objects.
 */
const StackedPage = memo(function StackedPage({ stack, page, onTop, entering }: StackedPageProps) {
  // Made once per layer, so the context value stays the same and its readers are not redrawn.
  const [navigation] = useState(() => stack.navigationOf(page))
  const visible = useIsVisible() && onTop
  const focusReturn = useFocusReturn(onTop)
  return (
    <div {...focusReturn} className={clsx('late-taps', styles.page)} data-entering={entering} data-beneath={!onTop || undefined} inert={!onTop}>
      <VisibleContext value={visible}>
        <NavigationContext value={navigation}>
          <DialogHost><PageView page={page} /></DialogHost>
        </NavigationContext>
      </VisibleContext>
    </div>
  )
})
