/*
 * Keeps a sideways scroller and a page number in step, in both directions. Scrolling by hand goes
 * through followScroll, which rounds the position to a page and reports it; a changed index goes
 * through glide, which animates scrollLeft. Both share jump: while it holds a controller, a glide
 * is under way, and followScroll and keepPage leave the element alone.
 */
import { useEffect, useEffectEvent, useRef } from 'react'
import { observable } from '../../core/observable.ts'
import { useReducedMotion } from '../activity.ts'
import { easeOut } from '../effects/curves.ts'
import { playProgress } from '../effects/progress.ts'

/**
 * For pages side by side in an element that scrolls sideways and snaps. The browser moves them under a finger, which
 * reports the page it turned to; another `index` glides there.
 */
export function usePager(index: number, onTurn: (index: number) => void) {
  const pager = useRef<HTMLDivElement>(null)
  const jump = useRef<AbortController>(undefined)
  const reducedMotion = useReducedMotion()
  // Rounds to the nearer page: at a width of 400, a scrollLeft of 580 gives 1 and 620 gives 2.
  const pageInSight = ({ scrollLeft, clientWidth }: HTMLElement) => Math.round(scrollLeft / clientWidth)

  const keepPage = useEffectEvent(() => {
    if (pager.current && !jump.current) pager.current.scrollLeft = index * pager.current.clientWidth
  })
  const glide = useEffectEvent(async () => {
    const element = pager.current
    // After a turn by finger the wanted page is already in sight, so nothing glides. During a jump
    // that test is skipped, as the running glide may be heading elsewhere.
    if (!element || element.clientWidth === 0 || (!jump.current && pageInSight(element) === index)) return
    jump.current?.abort()
    const journey = jump.current = new AbortController()
    const from = element.scrollLeft
    const distance = index * element.clientWidth - from
    const progress = observable(0)
    progress.subscribe((share) => { element.scrollLeft = from + distance * easeOut(share) })
    element.toggleAttribute('data-jumping', true)
    // A glide that was cut short must not clear jump, which may already belong to its successor.
    if (!await playProgress(progress, reducedMotion ? 1 : 300, journey.signal)) return
    jump.current = undefined
    element.toggleAttribute('data-jumping', false)
  })

  // At first, and whenever the screen turns.
  useEffect(() => {
    keepPage()
    const observer = new ResizeObserver(() => keepPage())
    if (pager.current) observer.observe(pager.current)
    return () => {
      observer.disconnect()
      jump.current?.abort()
    }
  }, [])
  useEffect(() => { void glide() }, [index])

  return {
    pager,
    followScroll() {
      const element = pager.current
      if (!element || jump.current || element.clientWidth === 0) return
      const place = pageInSight(element)
      if (place !== index) onTurn(place)
    },
  }
}
