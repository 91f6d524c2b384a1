import { clsx } from 'clsx'
import { Fragment, type CSSProperties, type ReactNode } from 'react'
import gold from '../../assets/images/gold_bar.png'
import { type Translate, useText } from '../strings.ts'
import { GemIcon } from './GemIcon.tsx'
import styles from './GlyphText.module.css'

export const gemGlyph = '\uE000'
export const goldGlyph = '\uE001'

const goldBar = <img src={gold} alt="" className={styles.gold} />

/** What is drawn in a text, and read aloud as a word. */
const pictures: Record<string, { word: readonly [vi: string, en: string]; picture: ReactNode }> = {
  [gemGlyph]: { word: ['ngọc', 'gem'], picture: <span className={styles.gem}><GemIcon size="1.25em" /></span> },
  [goldGlyph]: { word: ['thỏi vàng', 'gold bar'], picture: goldBar },
  '[gold]': { word: ['Thỏi vàng', 'Gold bars'], picture: goldBar },
}

function withPictures(text: string, t: Translate): ReactNode {
  const pieces = text.split(/([\uE000\uE001]|\[gold\])/)
  if (pieces.length === 1) return text
  return (
    <>
      <span className="visually-hidden">
        {pieces.map((piece) => { const found = pictures[piece]; return found ? t(...found.word) : piece }).join('')}
      </span>
      <span aria-hidden>
        {pieces.map((piece, index) => (
          // Pieces of one text have no identity beyond their place.
          // oxlint-disable-next-line react/no-array-index-key
          <Fragment key={index}>{pictures[piece]?.picture ?? piece}</Fragment>
        ))}
      </span>
    </>
  )
}

interface GemGlyphTextProps {
  /** Each U+E000 in it is drawn as a gem, each "[gold]" as a gold bar. */
  text: string
  className?: string
  style?: CSSProperties
  /** Follows the text on its line. */
  trailing?: ReactNode
}

export function GemGlyphText({ text, className, style, trailing }: GemGlyphTextProps) {
  const t = useText()
  return (
    <span className={clsx(styles.text, className)} style={style}>
      {withPictures(text, t)}
      {trailing !== undefined && <> <span className={styles.trailing}>{trailing}</span></>}
    </span>
  )
}

interface GoldGlyphTextProps {
  /** Each U+E001 in it is drawn as a gold bar. */
  text: string
  className?: string
  style?: CSSProperties
  /** Cuts the text to so many lines, with an ellipsis. */
  maxLines?: number
}

export function GoldGlyphText({ text, className, style, maxLines }: GoldGlyphTextProps) {
  const t = useText()
  return (
    <span
      className={clsx(styles.text, maxLines !== undefined && styles.clamped, className)}
      style={{ ...style, WebkitLineClamp: maxLines }}
    >
      {withPictures(text, t)}
    </span>
  )
}
