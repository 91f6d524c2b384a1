/*
 * Narrows rule sections, FAQ entries and the points question to a search query, leaving the
 * comparison itself to matchesQuery. Results keep their order, and the objects passed in stay
 * unchanged.
 */
import { matchesQuery } from '../../core/textSearch.ts'
import type { FaqEntry, FaqPointsQuestion, RuleSection } from './content.ts'

/** A section whose title matches keeps all its items. */
export function searchRules(sections: readonly RuleSection[], query: string): readonly RuleSection[] {
  return sections.flatMap((section) => {
    if (matchesQuery(query, section.title)) return [section]
    // Reached only when the title did not match: if one of three items matches, a copy of the
    // section holds that one, and with no match the section is dropped.
    const items = section.items.filter((item) => matchesQuery(query, item))
    return items.length > 0 ? [{ ...section, items }] : []
  })
}

export const searchFaq = (entries: readonly FaqEntry[], query: string): readonly FaqEntry[] =>
  entries.filter(({ question, answer }) => matchesQuery(query, question) || matchesQuery(query, answer))

export const matchesPointsQuestion = ({ title, intro, points }: FaqPointsQuestion, query: string): boolean =>
  [title, intro, ...points.map((point) => point.text)].some((text) => matchesQuery(query, text))
