const segmenter = new Intl.Segmenter(undefined, { granularity: 'grapheme' })

/** What stands in for a missing picture of somebody or something: the first character as people see it. */
export const initialOf = (name: string): string => {
  const [first] = segmenter.segment(name.trim())
  return first?.segment.toLocaleUpperCase() ?? '?'
}
