/*
 * Checks which apps a query finds and in what order, through small listings built from strings by
 * found. The cases cover case, accents in composed and decomposed form, empty queries, and ranking
 * by name, owner and word start.
 */
import { describe, expect, it } from 'vitest'
import { parseAppListing } from '../../records/appListing.ts'
import { searchApps, searchMatchRank } from './searchApps.ts'

/** Each app as "name" or "name/owner". */
const found = (query: string, ...apps: string[]) => {
  const listings = apps.map((app, id) => {
    const [name, owner] = app.split('/')
    return parseAppListing({ id: String(id), name, owner_name: owner })
  })
  return searchApps(listings, query).map(({ name }) => name)
}

describe('the search', () => {
  it.each(['DA LAT', 'đà lạt', 'Da Lat', '  đà lạt ', 'đà lạt'.normalize('NFD')])('finds "Đà Lạt" by "%s"', (query) => {
    expect(found(query, 'Hà Nội', 'Đà Lạt', 'Đà Lạt'.normalize('NFD'))).toHaveLength(2)
  })

  it.each(['', '   ', '\u0301', 'lat da', 'đan'])('finds nothing by "%s"', (query) => {
    expect(found(query, 'Đà Lạt')).toEqual([])
  })

  it('puts names before owners, starts of words before their insides, and "đ" after "d"', () => {
    expect(found('an', 'Zalo/An', 'Banana', 'Bức tranh/Ân', 'An Khang', 'Sổ-An/An')).toEqual(
      ['An Khang', 'Sổ-An', 'Banana', 'Bức tranh', 'Zalo'])
    expect(found('da', 'Đà Lạt', 'Dalat Plus', 'Dạ Lan')).toEqual(['Dạ Lan', 'Dalat Plus', 'Đà Lạt'])
  })

  // In "dalat lat" the first "lat" follows a letter, but the search goes on to the second, after a
  // space, and gives 0. "lalat" has no such second chance and gives 1.
  it.each([
    ['da-lat', 0], ['dalat', 1], ['dalat lat', 0], ['lalat', 1], ['dala', undefined],
  ])('ranks "lat" in "%s" %s', (text, rank) => expect(searchMatchRank(text, 'lat')).toBe(rank))
})
