import { clsx } from 'clsx'
import type { CSSProperties, ReactNode, Ref, UIEvent } from 'react'
import { useTitleFocus } from '../focus.ts'
import { AppBar } from './AppBar.tsx'
import { PullToRefresh } from './PullToRefresh.tsx'
import { Scroller } from './Scroller.tsx'
import styles from './Page.module.css'

interface PageProps {
  /** Without a title, actions and a back button the page has no app bar. */
  title?: ReactNode
  actions?: ReactNode
  back?: boolean
  /** Stays in place below the app bar: tabs, a search field. */
  header?: ReactNode
  children: ReactNode
  /** Stays in place below the content: a composer, a button, the bottom navigation. */
  bottom?: ReactNode
  /** Floats above the content, at its lower right corner. */
  floating?: ReactNode
  onRefresh?: () => Promise<unknown> | void
  /** The content scrolls by itself, as pages to swipe do. */
  scrollsItself?: boolean
  scrollerRef?: Ref<HTMLDivElement | null>
  /** A fixed palette for the whole page. */
  palette?: 'vouching' | 'escrow' | 'donation'
  className?: string
}

export function Page({
  title, actions, back, header, children, bottom, floating, onRefresh, scrollsItself, scrollerRef, palette, className,
}: PageProps) {
  const page = useTitleFocus<HTMLDivElement>()
  const markScrolled = (event: UIEvent<HTMLDivElement>) =>
    page.current?.toggleAttribute('data-scrolled', event.currentTarget.scrollTop > 2)
  const hasBar = title !== undefined || actions !== undefined || back === true
  return (
    <div ref={page} className={clsx(styles.page, className)} data-palette={palette}>
      <div className={styles.top}>
        {hasBar && <AppBar title={title} actions={actions} back={back} />}
        {header}
      </div>
      <main className={styles.body}>
        {scrollsItself ? children : onRefresh === undefined
          ? <Scroller ref={scrollerRef as Ref<HTMLDivElement>} onScroll={markScrolled}>{children}</Scroller>
          : <PullToRefresh ref={scrollerRef} onRefresh={onRefresh} onScroll={markScrolled}>{children}</PullToRefresh>}
        {floating !== undefined && <div className={styles.floating} data-toast-floor>{floating}</div>}
      </main>
      {bottom !== undefined && <div className={styles.bottom} data-toast-floor>{bottom}</div>}
    </div>
  )
}

interface ContentProps {
  children: ReactNode
  /** Between the children; cards bring 8 pixels of their own. */
  gap?: number
  /** For content with nothing to press: it takes the focus itself, so that keys scroll it. */
  label?: string
  className?: string
  ref?: Ref<HTMLDivElement>
}

/** The usual column of a page's content, with the same insets on every screen. */
export const Content = ({ children, gap = 0, label, className, ref }: ContentProps) => (
  <div
    ref={ref} className={clsx(styles.content, className)} style={{ gap } as CSSProperties}
    {...(label !== undefined && { role: 'region', tabIndex: 0, 'aria-label': label })}
  >
    {children}
  </div>
)
