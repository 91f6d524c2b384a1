import { type ReactNode, useEffect, useRef, useState } from 'react'
import { animate } from './animate.ts'
import { whenStill } from '../sight.ts'
import { cutToFit, glowLoop, glowMargin, type GlowStrip, glowStripFor } from './glowSprites.ts'
import styles from './GlowSpriteText.module.css'

interface GlowSpriteTextProps {
  isMoving: boolean
  /** The words that glow: the first ones of the child's line. */
  text: string
  colour: string
  intensity: number
  children: ReactNode
}

/** Swelling rings of glow behind a line of text. */
export function GlowSpriteText({ isMoving, text, colour, intensity, children }: GlowSpriteTextProps) {
  const line = useRef<HTMLSpanElement>(null)
  const [strip, setStrip] = useState<GlowStrip>()
  useEffect(() => {
    if (!line.current) return
    let isGone = false
    const { fontStyle, fontWeight, fontSize, fontFamily, letterSpacing } = getComputedStyle(line.current)
    const font = `${fontStyle} ${fontWeight} ${fontSize} ${fontFamily}`
    const key = { text, font, letterSpacing: letterSpacing === 'normal' ? '0px' : letterSpacing, colour }
    // the width in whole pixels may be a little less than that of the text
    void glowStripFor(cutToFit(key, line.current.offsetWidth + 1)).then((rendered) => { if (!isGone) setStrip(rendered) })
    return () => { isGone = true }
  }, [text, colour])
  return (
    <span ref={line} className={styles.line}>
      {strip && <Glow strip={strip} isMoving={isMoving} intensity={intensity} />}
      <span className={styles.text}>{children}</span>
    </span>
  )
}

/** The frames are painted once; the screen moves them by itself, so that a page full of names costs nothing. */
function Glow({ strip, isMoving, intensity }: { strip: GlowStrip; isMoving: boolean; intensity: number }) {
  const frames = useRef<HTMLImageElement>(null)
  useEffect(() => {
    const image = frames.current
    if (!isMoving || !image) return
    let swelling: Animation | undefined
    let callOff = (): void => undefined
    // out of sight the page would have to move it by itself, in every frame
    const sight = new IntersectionObserver((entries) => {
      callOff()
      callOff = whenStill(() => {
        swelling?.cancel()
        swelling = entries.at(-1)?.isIntersecting === true ? swell(image) : undefined
      })
    })
    sight.observe(image)
    return () => {
      sight.disconnect()
      callOff()
      swelling?.cancel()
    }
  }, [isMoving])
  return (
    <span className={styles.glow} style={{ left: -glowMargin, width: strip.width, height: strip.height, opacity: intensity }}>
      <img ref={frames} src={strip.address} alt="" width={strip.width} />
    </span>
  )
}

function swell(frames: HTMLElement): Animation {
  const swelling = animate(
    frames, { transform: ['none', 'translateY(-100%)'] },
    { duration: glowLoop.length, easing: `steps(${glowLoop.frames})`, iterations: Infinity },
  )
  // the same start for all names: they swell together
  swelling.startTime = 0
  return swelling
}
