import { areGemsOff, availableGems, type GemBalance } from '../core/balances.ts'
import { gemGlyph } from '../ui/controls/GlyphText.tsx'
import type { Translate } from '../ui/strings.ts'

/** Ends the question before something that costs a gem. */
export function gemCostText(t: Translate, gems: GemBalance | undefined): string {
  if (!gems || areGemsOff(gems)) return ''
  const left = availableGems(gems) - 1
  return t(`\n\nTốn 1 ${gemGlyph} (còn lại ${left} ${gemGlyph}).`, `\n\nCosts 1 ${gemGlyph} (${left} ${gemGlyph} left).`)
}
