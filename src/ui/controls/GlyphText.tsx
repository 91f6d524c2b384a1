import { clsx } from 'clsx'
import { Fragment, type CSSProperties, type ReactNode } from 'react'
import gold from '../../assets/images/gold_bar.png'
import { useText } from '../strings.ts'
import { GemIcon } from './GemIcon.tsx'
import styles from './GlyphText.module.css'

export const gemGlyph = '\uE000'
export const goldGlyph = '\uE001'

/** Pictures between the pieces of a text; the reader of a screen gets the text with the word in their place. */
function withGlyphs(text: string, glyph: string, word: string, picture: ReactNode): ReactNode {
  const pieces = text.split(glyph)
  if (pieces.length === 1) return text
  return (
    <>
      <span className="visually-hidden">{pieces.join(word)}</span>
      <span aria-hidden>
        {pieces.map((piece, index) => (
          // Pieces of one text have no identity beyond their place.
          // oxlint-disable-next-line react/no-array-index-key
          <Fragment key={index}>{index > 0 && picture}{piece}</Fragment>
        ))}
      </span>
    </>
  )
}

interface GemGlyphTextProps {
  /** Each U+E000 in it is drawn as a gem. */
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
      {withGlyphs(text, gemGlyph, t('ngọc', 'gem'), <span className={styles.gem}><GemIcon size="1.25em" /></span>)}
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
      {withGlyphs(text, goldGlyph, t('thỏi vàng', 'gold bar'), <img src={gold} alt="" className={styles.gold} />)}
    </span>
  )
}
