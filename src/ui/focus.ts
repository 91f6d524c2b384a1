import { type FocusEvent, useEffect, useRef } from 'react'
import { scrollerOf } from './scrollerOf.ts'

const somethingHasFocus = (): boolean => {
  const { activeElement } = document
  return activeElement !== null && activeElement !== document.body && !activeElement.closest('[inert]')
}

/** Keyboard and screen reader begin at a view's title, unless one of its fields wants the focus. */
function focusTitle(view: HTMLElement | null): void {
  const title = view?.querySelector('h1')
  if (!title || somethingHasFocus()) return
  title.tabIndex = -1
  title.focus({ preventScroll: true })
}

/** For whatever holds a page's title, which gets the focus when the page opens, and whenever the view shows something else. */
export function useTitleFocus<View extends HTMLElement>(shown?: string) {
  const view = useRef<View>(null)
  useEffect(() => focusTitle(view.current), [shown])
  return view
}

/** For a page that others cover: when it comes back, what had the focus gets it again. */
export function useFocusReturn(onTop: boolean) {
  const page = useRef<HTMLDivElement>(null)
  const focused = useRef<HTMLElement>(null)
  useEffect(() => {
    if (!onTop) return
    focused.current?.focus({ preventScroll: true })
    focusTitle(page.current)
  }, [onTop])
  return { ref: page, onFocus: (event: FocusEvent<HTMLElement>) => { focused.current = event.target } }
}

/** For a form: whenever sending was tried, its first field that is wrong gets the focus, and so comes into view. */
export function useFaultFocus<View extends HTMLElement>(tried: unknown) {
  const form = useRef<View>(null)
  useEffect(() => { if (tried) form.current?.querySelector<HTMLElement>('[aria-invalid]')?.focus() }, [tried])
  return form
}

const isField = (element: unknown): element is HTMLElement =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement

/** The field that one types into stays in view when the keyboard comes, and in its place when something appears above it. */
export function keepFieldsInPlace(): void {
  window.addEventListener('resize', () => {
    if (isField(document.activeElement)) document.activeElement.scrollIntoView({ block: 'nearest' })
  })
  let release = () => undefined as void
  document.addEventListener('focusout', () => release())
  document.addEventListener('focusin', ({ target: field }) => {
    const scroller = isField(field) && scrollerOf(field)
    if (scroller) release = holdInPlace(field, scroller)
  })
}

function holdInPlace(field: HTMLElement, scroller: HTMLElement): () => void {
  // Within the scroller: a dialog moves as a whole when the keyboard comes.
  const topOfField = () => field.getBoundingClientRect().top - scroller.getBoundingClientRect().top
  let place = topOfField()
  let scrolled = scroller.scrollTop
  const contentSize = new ResizeObserver(() => {
    // Whoever scrolled meanwhile wanted it elsewhere.
    place -= scroller.scrollTop - scrolled
    scroller.scrollTop += topOfField() - place
    scrolled = scroller.scrollTop
  })
  for (const part of scroller.children) contentSize.observe(part)
  // The browser would hold something else, and both would make up for the same growth.
  scroller.style.overflowAnchor = 'none'
  return () => {
    contentSize.disconnect()
    scroller.style.overflowAnchor = ''
  }
}
