let scrolledAt = Number.NEGATIVE_INFINITY
globalThis.addEventListener?.('scroll', () => { scrolledAt = performance.now() }, { capture: true, passive: true })

export const isScrolling = (): boolean => performance.now() - scrolledAt < 200

/** Runs it once nothing scrolls: decorations leave these frames to the list. Answers how to call it off. */
export function whenStill(work: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const attempt = (): void => {
    const rest = scrolledAt + 200 - performance.now()
    if (rest > 0) timer = setTimeout(attempt, rest)
    else work()
  }
  attempt()
  return () => clearTimeout(timer)
}

/** Also true for what has no size yet. */
export function isOnScreen(element: Element): boolean {
  // The place of what the browser skips would have to be worked out first.
  if (!element.checkVisibility({ contentVisibilityAuto: true })) return false
  const { left, top, right, bottom, width } = element.getBoundingClientRect()
  return width === 0 || (right > 0 && bottom > 0 && left < innerWidth && top < innerHeight)
}

const nearCallbacks = new WeakMap<Element, () => void>()
let nearObserver: IntersectionObserver | undefined

/** Runs once when the element is on the screen or about to scroll into it, right after it was laid out. Answers how to call it off. */
export function whenNear(element: Element, callback: () => void): () => void {
  const margins = { rootMargin: '400px', scrollMargin: '400px' }
  nearObserver ??= new IntersectionObserver((entries, observer) => {
    for (const { isIntersecting, target } of entries) {
      if (!isIntersecting) continue
      observer.unobserve(target)
      nearCallbacks.get(target)?.()
    }
  }, margins)
  const observer = nearObserver
  nearCallbacks.set(element, callback)
  observer.observe(element)
  return () => observer.unobserve(element)
}
