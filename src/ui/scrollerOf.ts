/** The nearest area that scrolls up and down with the element in it. */
export function scrollerOf(element: Element): HTMLElement | null {
  let scroller = element.parentElement
  while (scroller && getComputedStyle(scroller).overflowY !== 'auto') scroller = scroller.parentElement
  return scroller
}
