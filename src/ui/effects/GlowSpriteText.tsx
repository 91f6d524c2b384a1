import { type ReactNode, useEffect, useRef } from 'react'
import { glowMargin, glowSpritesFor, paintGlow } from './glowSprites.ts'
import styles from './GlowSpriteText.module.css'
import type { Progress } from './progress.ts'

interface GlowSpriteTextProps {
  phase: Progress
  /** The words that glow: the first ones of the child's line. */
  text: string
  colour: string
  intensity: number
  children: ReactNode
}

/** Paints swelling rings of glow behind a line of text. Names outside the screen don't paint. */
export function GlowSpriteText({ phase, text, colour, intensity, children }: GlowSpriteTextProps) {
  const line = useRef<HTMLSpanElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)

  useEffect(() => {
    const context = canvas.current?.getContext('2d')
    if (!line.current || !context) return
    const { fontStyle, fontWeight, fontSize, fontFamily, letterSpacing } = getComputedStyle(line.current)
    const font = `${fontStyle} ${fontWeight} ${fontSize} ${fontFamily}`
    const sprites = glowSpritesFor({ text, font, letterSpacing: letterSpacing === 'normal' ? '0px' : letterSpacing, colour })
    context.canvas.width = sprites.width
    context.canvas.height = sprites.height
    const paint = (): void => paintGlow(context, sprites, phase.get(), intensity)

    let stop: (() => void) | undefined
    const sight = new IntersectionObserver(([entry]) => {
      stop?.()
      stop = entry?.isIntersecting ? phase.subscribe(paint) : undefined
    })
    paint()
    sight.observe(line.current)
    return () => {
      sight.disconnect()
      stop?.()
    }
  }, [phase, text, colour, intensity])

  return (
    <span ref={line} className={styles.line}>
      <canvas ref={canvas} aria-hidden className={styles.glow} style={{ left: -glowMargin }} />
      <span className={styles.text}>{children}</span>
    </span>
  )
}
