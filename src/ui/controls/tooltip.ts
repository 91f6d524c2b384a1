/*
 * Shows one tooltip at a time for whichever element asks, held in module state together with a
 * single timer. The handlers from `tooltipProps` start a delayed `show` or hide at once, and each
 * new start first clears what was pending or visible.
 */
import type { FocusEvent, PointerEvent } from 'react'

const touchDelay = 500
const hoverDelay = 600
const touchStay = 1500

let tip: HTMLElement | undefined
/**
 * Serves both the delay before showing and the stay after a touch, so clearing it cancels either.
 */
let timer: number | undefined

export function hideTooltip(): void {
  clearTimeout(timer)
  // Scroll events of inner elements don't bubble, hence the capture flag, which must match the one
  // used when adding.
  removeEventListener('scroll', hideTooltip, true)
  tip?.remove()
  tip = undefined
}

function show(anchor: HTMLElement, text: string): void {
  hideTooltip()
  // The element may have left the page during the delay.
  if (!anchor.isConnected) return
  tip = document.createElement('div')
  tip.className = 'tooltip'
  tip.role = 'tooltip'
  tip.textContent = text
  tip.popover = 'manual'
  ;(anchor.closest('[data-palette]') ?? document.body).append(tip)
  tip.showPopover?.()
  // Measured only once the tip is displayed, as a hidden popover has no size.
  const box = anchor.getBoundingClientRect()
  const { offsetWidth: width, offsetHeight: height } = tip
  // The window of a browser can be wider than the phone in it.
  const screen = document.body.getBoundingClientRect()
  // On a body from 0 to 400, a tip 100 wide centred at 390 would start at 340 and is held at 292.
  const left = Math.min(Math.max(screen.left + 8, box.left + (box.width - width) / 2), screen.right - width - 8)
  const below = box.bottom + 4
  tip.style.left = `${left}px`
  tip.style.top = `${below + height > innerHeight - 8 ? box.top - height - 4 : below}px`
  addEventListener('scroll', hideTooltip, true)
}

function showLater(anchor: HTMLElement, text: string, delay: number): void {
  hideTooltip()
  timer = window.setTimeout(() => show(anchor, text), delay)
}

/**
 * Handlers for an element that explains itself: on hover, keyboard focus and a long touch, or on a plain tap too.
 * One element serves all tooltips, so rows full of buttons cost nothing.
 */
export function tooltipProps(text: string, options: { onTap?: boolean } = {}) {
  return {
    onPointerEnter: (event: PointerEvent<HTMLElement>) => {
      if (event.pointerType === 'mouse') showLater(event.currentTarget, text, hoverDelay)
    },
    onPointerDown: (event: PointerEvent<HTMLElement>) => {
      if (event.pointerType === 'mouse') hideTooltip()
      else showLater(event.currentTarget, text, touchDelay)
    },
    onPointerUp: (event: PointerEvent<HTMLElement>) => {
      if (event.pointerType === 'mouse') return
      // Released before the long touch was reached: the pending tip is cancelled, and only `onTap`
      // shows it now.
      if (tip === undefined) {
        hideTooltip()
        if (options.onTap !== true) return
        show(event.currentTarget, text)
      }
      timer = window.setTimeout(hideTooltip, touchStay)
    },
    onPointerCancel: hideTooltip,
    onPointerLeave: (event: PointerEvent<HTMLElement>) => {
      // A touch pointer also leaves when it is lifted, which would otherwise end the stay at once.
      if (event.pointerType === 'mouse') hideTooltip()
    },
    onFocus: (event: FocusEvent<HTMLElement>) => {
      if (event.currentTarget.matches(':focus-visible')) showLater(event.currentTarget, text, hoverDelay)
    },
    onBlur: hideTooltip,
  }
}
