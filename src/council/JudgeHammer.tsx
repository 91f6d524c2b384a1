/*
 * Draws a hammer that charges while it is pressed, falls back when let go early and strikes by
 * itself once full. Pointer and keyboard both go through `press` and `release`; `runCharge` moves
 * the level frame by frame and calls `strike` at 1. Three observables, for charge, swing and
 * shake, drive a single pose written directly to the picture, so frames need no rendering. Two
 * refs carry the state of the press between events and frames. `charge` must return to 0 after a
 * strike, or no further press is accepted.
 */
import { type CSSProperties, type KeyboardEvent, type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { phone } from '#phone'
import blueHammer from '../assets/images/hammer_blue.webp'
import redHammer from '../assets/images/hammer_red.webp'
import { observable } from '../core/observable.ts'
import { useReducedMotion } from '../ui/activity.ts'
import { HammerGlow } from '../ui/effects/HammerGlow.tsx'
import { playProgress } from '../ui/effects/progress.ts'
import { chargedPose, shakeAngle, swingPose } from './hammerPoses.ts'
import styles from './JudgeHammer.module.css'

export interface HammerSpec {
  image: string
  /** Raises what is needed; the other one lowers it. */
  up: boolean
  /**
   * Width over height, as CSS `aspect-ratio` takes it.
   */
  aspect: number
  /** Where it is held and where it hits, as shares of the picture. */
  pivot: { x: number; y: number }
  head: { x: number; y: number }
  /**
   * Mirrors the swing, since the two pictures are held at opposite sides.
   */
  direction: 1 | -1
  /**
   * Three numbers separated by spaces, ready to be put inside `rgb()`.
   */
  colour: `${number} ${number} ${number}`
}

export const hammers = {
  blue: {
    image: blueHammer, up: false, aspect: 320 / 177, pivot: { x: 0.185, y: 0.76 }, head: { x: 0.8, y: 0.84 }, direction: 1, colour: '77 163 255',
  },
  red: {
    image: redHammer, up: true, aspect: 320 / 181, pivot: { x: 0.9, y: 0.64 }, head: { x: 0.24, y: 0.86 }, direction: -1, colour: '255 77 77',
  },
} satisfies Record<string, HammerSpec>

/**
 * Milliseconds from empty to full; a hammer caught at 0.5 needs only 600 more.
 */
const chargeLength = 1200
/**
 * Milliseconds back to empty, the same from whatever level it was let go.
 */
const fallLength = 260
const swingLength = 520
/**
 * A share of the swing's progress, not a time.
 */
const impactAt = 0.2

interface JudgeHammerProps {
  spec: HammerSpec
  label: string
  enabled: boolean
  busy: boolean
  /** Held until it was full. */
  onStrike: () => void
  /** Tapped by somebody who may not strike. */
  onRefused: () => void
  onEarlyRelease: () => void
  onImpact: () => void
  /** How full it is, from 0 to 1. */
  onProgress: (level: number) => void
  children: ReactNode
}

/** A hammer to press and hold until it strikes. */
export function JudgeHammer({ spec, label, enabled, busy, children, ...on }: JudgeHammerProps) {
  const reducedMotion = useReducedMotion()
  const picture = useRef<HTMLImageElement>(null)
  const glow = useRef<HTMLSpanElement>(null)
  // A ref, because frame callbacks already under way must see the change at once; a state value
  // would stay as it was when they were created.
  const isCharging = useRef(false)
  // One that struck ends later, when the hammer may be closed to its judge already.
  const isRefused = useRef(false)
  // Counts the impacts. As the key of the glow, each new number mounts it afresh and so starts its
  // effect again; at 0 there is none.
  const [blows, setBlows] = useState(0)
  const [{ charge, swing, shake }] = useState(() => ({ charge: observable(0), swing: observable(0), shake: observable(0) }))

  // An effect event, so the subscriptions can stay while the pose still reads the latest `spec`
  // and `reducedMotion`.
  const pose = useEffectEvent(() => {
    const element = picture.current
    if (!element) return
    const [level, blow] = [charge.get(), swing.get()]
    // A swing under way takes precedence, as the charge stays at 1 throughout it. With reduced
    // motion the charging hammer keeps still.
    const { angle, scale } = blow > 0 && blow < 1 ? swingPose(blow) : reducedMotion ? { angle: 0, scale: 1 } : chargedPose(level)
    element.style.transform = `rotate(${angle * spec.direction + shakeAngle(shake.get())}rad) scale(${scale})`
    glow.current?.style.setProperty('--charge', String(level))
  })
  const reportLevel = useEffectEvent((level: number) => on.onProgress(level))
  useEffect(() => {
    const stops = [charge, swing, shake].map((progress) => progress.subscribe(() => pose()))
    stops.push(charge.subscribe((level) => reportLevel(level)))
    return () => {
      for (const stop of stops) stop()
      // Ends a charge whose next frame is still pending, which could otherwise go on to strike
      // after unmounting.
      isCharging.current = false
    }
  }, [charge, swing, shake])

  /** From where it is: up while it is held, down when it was let go. */
  function runCharge(to: 0 | 1): void {
    const [from, started] = [charge.get(), performance.now()]
    // Thirds already passed, so that resuming at 0.5 gives a tick at two thirds but not again at
    // one third.
    let felt = Math.floor(3 * from)
    const step = () => {
      // Taken up or let go in the meantime.
      if (isCharging.current !== (to === 1)) return
      const way = (performance.now() - started) / (to === 1 ? chargeLength : fallLength)
      // Rising adds to the start: 0.25 is 0.5 after 300 ms. Falling scales it: 0.8 is 0.4 after
      // 130 ms. The clamps make the level meet `to` exactly, which ends the loop.
      const level = to === 1 ? Math.min(1, from + way) : Math.max(0, from * (1 - way))
      charge.set(level)
      const third = Math.floor(3 * level)
      if (to === 1 && third > felt && third < 3) phone.giveHaptic('selectionClick')
      felt = third
      if (level !== to) requestAnimationFrame(step)
      else if (to === 1) strike()
    }
    requestAnimationFrame(step)
  }

  function strike(): void {
    // Cleared first, so that letting go afterwards isn't taken for an early release.
    isCharging.current = false
    if (reducedMotion) {
      phone.giveHaptic('heavyImpact')
      on.onImpact()
      charge.set(0)
    } else {
      void fall()
    }
    // Reported without waiting for the swing to end.
    on.onStrike()
  }

  async function fall(): Promise<void> {
    const stop = swing.subscribe((share) => {
      if (share < impactAt) return
      // Unsubscribes at the first value past the mark, so each swing has one impact.
      stop()
      phone.giveHaptic('heavyImpact')
      setBlows((count) => count + 1)
      on.onImpact()
    })
    await playProgress(swing, swingLength)
    charge.set(0)
  }

  function press(): void {
    isRefused.current = !enabled
    const isSwinging = swing.get() > 0 && swing.get() < 1
    // A busy hammer ignores the press without reporting a refusal. One that is still falling back
    // may be caught and goes on from its level.
    if (!enabled || busy || isSwinging || isCharging.current || charge.get() >= 1) return
    isCharging.current = true
    runCharge(1)
  }

  // After a strike neither flag is set, so nothing happens. Clearing the flag also means that a
  // blur following the pointer's release does nothing more.
  function release(isCancelled = false): void {
    if (isRefused.current) {
      isRefused.current = false
      if (isCancelled) return
      phone.giveHaptic('lightImpact')
      if (!reducedMotion) void playProgress(shake, swingLength)
      on.onRefused()
    } else if (isCharging.current) {
      // Must come before `runCharge(0)`, whose steps stop as long as the hammer counts as held.
      isCharging.current = false
      runCharge(0)
      if (!isCancelled) on.onEarlyRelease()
    }
  }

  const pressByKey = (event: KeyboardEvent) => {
    if (event.key !== ' ' && event.key !== 'Enter') return
    // Also for repeated keydowns, so that holding the space bar doesn't scroll the page; only the
    // first one presses.
    event.preventDefault()
    if (!event.repeat) press()
  }
  return (
    <div className={styles.hammer}>
      <button
        type="button" aria-label={label} aria-disabled={!enabled || undefined} data-enabled={enabled || undefined} className={styles.touch}
        style={{
          aspectRatio: spec.aspect, '--colour': spec.colour, '--head': spec.head.x,
          '--pivot': `${100 * spec.pivot.x}% ${100 * spec.pivot.y}%`,
        } as CSSProperties}
        // A long press would otherwise open a menu, select or scroll, and the press would be lost.
        onPointerDown={(event) => { event.currentTarget.setPointerCapture(event.pointerId); press() }}
        // Nor does a finger that slips pull the page down.
        onTouchStart={(event) => event.stopPropagation()}
        onPointerUp={() => release()} onPointerCancel={() => release(true)} onContextMenu={(event) => event.preventDefault()}
        onKeyDown={pressByKey} onKeyUp={({ key }) => { if (key === ' ' || key === 'Enter') release() }} onBlur={() => release(true)}
      >
        <span ref={glow} className={styles.glow} />
        <img ref={picture} src={spec.image} alt="" draggable={false} className={styles.picture} />
        {blows > 0 && <HammerGlow key={blows} pivot={spec.pivot} head={spec.head} colour={spec.colour} direction={spec.direction} />}
      </button>
      {children}
    </div>
  )
}
