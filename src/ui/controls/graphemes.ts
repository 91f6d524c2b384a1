let segmenter: Intl.Segmenter | undefined

/** Two Latin letters in a row never join into one character. Nearly all names begin so, and a segmenter is slow to make. */
const plainStart = /^[\u0020-\u02ff\u1e00-\u1eff](?=[\u0020-\u02ff\u1e00-\u1eff]|$)/u

function firstCharacterOf(text: string): string | undefined {
  const [plain] = plainStart.exec(text) ?? []
  if (plain !== undefined) return plain
  segmenter ??= new Intl.Segmenter(undefined, { granularity: 'grapheme' })
  const [first] = segmenter.segment(text)
  return first?.segment
}

/** What stands in for a missing picture of somebody or something: the first character as people see it. */
export const initialOf = (name: string): string => firstCharacterOf(name.trim())?.toLocaleUpperCase() ?? '?'
