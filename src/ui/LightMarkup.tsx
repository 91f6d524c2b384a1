import goldBar from '../assets/images/gold_bar.png'
import { useText } from './strings.ts'

const markup = /(\*\*.+?\*\*|\[gold\])/
// Pictures are blocks elsewhere.
const inline = { display: 'inline-block', verticalAlign: 'middle' }

/** A text in which `**word**` is bold and `[gold]` is the picture of a gold bar. Anything else stays as written. */
export function LightMarkup({ text }: { text: string }) {
  const t = useText()
  // Split by one group, the pieces alternate: plain text, markup, plain text …
  return text.split(markup).map((piece, index) => {
    if (index % 2 === 0) return piece
    if (piece !== '[gold]') return <b key={index}>{piece.slice(2, -2)}</b>
    return <img key={index} src={goldBar} alt={t('thỏi vàng', 'gold bar')} height={18} style={inline} />
  })
}
