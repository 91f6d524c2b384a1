const segmenter = new Intl.Segmenter(undefined, { granularity: 'grapheme' })

/** The characters as people see them: an emoji with its skin colour is one. */
export const graphemesOf = (text: string): string[] => Array.from(segmenter.segment(text), ({ segment }) => segment)

/** What stands in for a missing picture of somebody or something. */
export const initialOf = (name: string): string => graphemesOf(name.trim())[0]?.toLocaleUpperCase() ?? '?'
