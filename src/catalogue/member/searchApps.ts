import { foldSearchText } from '../../core/textSearch.ts'
import type { AppListing } from '../../records/appListing.ts'

/** 0 when the query starts a word of the text, 1 when it stands only inside words. Both texts are folded. */
export function searchMatchRank(text: string, query: string): 0 | 1 | undefined {
  let place = text.indexOf(query)
  if (place === -1) return undefined
  while (place !== -1) {
    if (!/[a-z0-9]/.test(text.charAt(place - 1))) return 0
    place = text.indexOf(query, place + 1)
  }
  return 1
}

interface SearchHit {
  app: AppListing
  /** 0 when the app's name matches, 1 when only its owner's does. */
  matched: 0 | 1
  rank: 0 | 1
  sortKey: string
}

const compareSearchHits = (a: SearchHit, b: SearchHit): number =>
  a.matched - b.matched || a.rank - b.rank || Number(a.sortKey > b.sortKey) - Number(a.sortKey < b.sortKey)

/** "đ" is a letter of its own, after every plain "d". */
const sortFoldChar = (char: string): string => (char === 'đ' ? 'd\u007f' : foldSearchText(char) || char)

function sortKeyOf(name: string): string {
  const lowerCased = name.toLowerCase()
  return `${Array.from(lowerCased, sortFoldChar).join('')}\0${lowerCased}`
}

/** The apps whose name or owner's name holds the query, the best first. An empty query finds nothing. */
export function searchApps(apps: readonly AppListing[], query: string): readonly AppListing[] {
  const folded = foldSearchText(query.trim())
  if (folded === '') return []
  const hits = apps.flatMap((app): SearchHit[] => {
    const nameRank = searchMatchRank(foldSearchText(app.name), folded)
    const rank = nameRank ?? searchMatchRank(foldSearchText(app.ownerName ?? ''), folded)
    return rank === undefined ? [] : [{ app, matched: nameRank === undefined ? 1 : 0, rank, sortKey: sortKeyOf(app.name) }]
  })
  return hits.sort(compareSearchHits).map(({ app }) => app)
}
