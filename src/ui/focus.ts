import { type FocusEvent, useEffect, useRef } from 'react'

const somethingHasFocus = (): boolean => {
  const { activeElement } = document
  return activeElement !== null && activeElement !== document.body && !activeElement.closest('[inert]')
}

/** Keyboard and screen reader begin at a view's title, unless one of its fields wants the focus. */
export function focusTitle(view: HTMLElement | null): void {
  const title = view?.querySelector('h1')
  if (!title || somethingHasFocus()) return
  title.tabIndex = -1
  title.focus({ preventScroll: true })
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

/** The keyboard takes the lower half of the page: the field that one types into moves above it. */
export function keepFieldInView(): void {
  window.addEventListener('resize', () => {
    const { activeElement: field } = document
    if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) field.scrollIntoView({ block: 'nearest' })
  })
}
