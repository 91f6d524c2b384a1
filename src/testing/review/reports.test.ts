/*
 * Checks three pure steps behind the report lists: reading JSON into reports, arranging reports
 * into header and report rows, and matching photos with earlier ones. The suites for rows and
 * photos build their input through the same parser that the first suite checks, so a change in
 * parsing can fail them too. Expected rows are compared as short strings, which keeps order and
 * counts readable in the tables.
 */
import { describe, expect, it } from 'vitest'
import type { JsonObject } from '../../core/json.ts'
import { hasOwnerResponse, parseTestReport, parseTestReportList } from '../../records/report.ts'
import { buildPhotoCatalogue, photosToCompare, relationsOf } from './photoCatalogue.ts'
import { buildReportRows } from './reportRows.ts'

/**
 * The given fields are spread after the identifier, so a case could replace even that. With no
 * second argument the report consists of defaults.
 */
const report = (id: string, json: JsonObject = {}) => parseTestReport({ id, ...json })

describe('reading a report', () => {
  // Only the named fields are compared. The second case cuts 4.9 down to 4, turns a null streak
  // day into 1 and doesn't take the text 'true' for true. An empty prev_days stays an empty list,
  // while an object in its place gives undefined.
  it.each<[JsonObject, object]>([
    [{}, { status: 'pending', streakDay: 1, pointsAwarded: 0, isOwner: false, day: '', images: [], prevDays: undefined }],
    [
      { points_awarded: 4.9, streak_day: null, is_owner: 'true', last_gift_amount: 3, created_at: 'soon', prev_days: [] },
      { pointsAwarded: 4, streakDay: 1, isOwner: false, lastGiftAmount: 3, createdAt: undefined, prevDays: [] },
    ],
    [{ points_awarded: '4', images: {}, typing_flag: [], prev_days: {} }, { pointsAwarded: 0, images: [], typingFlag: undefined, prevDays: undefined }],
  ])('%j', (json, fields) => expect(report('r', json)).toMatchObject(fields))

  // These inputs throw instead of falling back to a default: points_awarded as text became 0
  // above, but last_gift_amount as text is refused. One bad entry refuses the whole list.
  it.each<[string, unknown]>([
    ['no list', {}],
    ['no identifier', [{}]],
    ['an identifier of another type', [{ id: 7 }]],
    ['an amount as text', [{ id: 'r', last_gift_amount: '3' }]],
    ['a photo that is none', [{ id: 'r', images: [1] }]],
    ['a width as text', [{ id: 'r', images: [{ width: '1080' }] }]],
  ])('refuses %s', (_case, answer) => expect(() => parseTestReportList(answer)).toThrow())

  it('knows an answer of the owner by words or points', () => {
    expect(hasOwnerResponse(report('r'))).toBe(false)
    expect(hasOwnerResponse(report('r', { app_bonus: 1 }))).toBe(true)
  })
})

describe('the rows of a list', () => {
  const reports = [
    report('1', { day: '2025-07-02', tester_id: 'an', status: 'accepted' }),
    report('2', { day: '2025-07-02', tester_id: 'bo', status: 'pending' }),
    report('3', { day: '2025-07-02', tester_id: 'cy', status: 'accepted' }),
    report('4', { day: '2025-07-01', tester_id: 'an', status: 'suspect' }),
    report('5', { day: '2025-07-01', tester_id: 'an', status: 'self' }),
  ]
  // Flattens each row to its identifier or a short label. '02: 3' is the day ending in 02 with
  // three testers, and 'an: 3' is a tester with three reports.
  const rowsOf = (...input: Parameters<typeof buildReportRows>) => buildReportRows(...input).map((row) => {
    switch (row.kind) {
      case 'report': return row.report.id
      case 'day': return `${row.day.slice(-2)}: ${row.testers}`
      case 'tester': return `${row.reports[0]?.testerId}: ${row.reports.length}`
      case 'handled': return `handled: ${row.count}`
    }
  })

  // Reports 2 (pending) and 4 (suspect) await an answer, so by day they come first, followed by
  // 'handled: 3' for 1, 3 and 5 under day headers of their own. By tester they only move up within
  // their group: 'an' goes from 1, 4, 5 to 4, 1, 5. Day 01 counts one tester because 4 and 5 are
  // both by 'an'.
  it.each<[Parameters<typeof buildReportRows>[1], string[]]>([
    [{ headers: 'none' }, ['1', '2', '3', '4', '5']],
    [{ headers: 'day' }, ['02: 3', '1', '2', '3', '01: 1', '4', '5']],
    [
      { headers: 'day', awaitingFirst: true },
      ['02: 1', '2', '01: 1', '4', 'handled: 3', '02: 2', '1', '3', '01: 1', '5'],
    ],
    [{ headers: 'tester' }, ['an: 3', '1', '4', '5', 'bo: 1', '2', 'cy: 1', '3']],
    [{ headers: 'tester', awaitingFirst: true }, ['an: 3', '4', '1', '5', 'bo: 1', '2', 'cy: 1', '3']],
  ])('%j', (options, rows) => expect(rowsOf(reports, options)).toEqual(rows))

  // A list whose only report is accepted gets no 'handled' row, even with awaitingFirst on.
  it('divides nothing when all are handled', () => {
    expect(rowsOf(reports.slice(0, 1), { headers: 'day', awaitingFirst: true })).toEqual(['02: 1', '1'])
  })
})

describe('comparing photos', () => {
  const like = (id: string, image: string, similarity: number, app = 'a') => ({
    id, url: `${id}.jpg`, similarity, similar_to_report_id: 'old', similar_to_image_id: image, similar_url: `${image}.jpg`,
    similar_day: '2025-06-30', similar_app_id: app, similar_app_name: 'Recipes',
  })
  const photo = (id: string) => ({ id, url: `${id}.jpg` })
  const on = (id: string, day: string, images: JsonObject[]) => report(id, { app_id: 'a', day, images })

  it('lists the reports’ own photos first, then each earlier one once', () => {
    // Photo y resembles z, which report 2 brings itself, so z isn't added again. Both x and w
    // resemble 'old', which no report here has, so it is appended once at index 4 and matched by
    // indexes 0 and 3. Place numbers start again at 1 for each report.
    const catalogue = buildPhotoCatalogue([
      on('1', '2025-07-02', [like('x', 'old', 90, 'b'), like('y', 'z', 80)]),
      on('2', '2025-07-01', [photo('z'), like('w', 'old', 70, 'b')]),
    ])
    expect(catalogue.map(({ photo: { id }, place, appName }) => [id, place?.number, appName])).toEqual([
      ['x', 1, undefined], ['y', 2, undefined], ['z', 1, undefined], ['w', 2, undefined], ['old', undefined, 'Recipes'],
    ])
    expect(relationsOf(catalogue, 4)).toEqual({ match: undefined, matchedBy: [0, 3] })
    expect(relationsOf(catalogue, 1)).toEqual({ match: 2, matchedBy: [] })
  })

  const yesterday = on('2', '2025-07-01', [photo('z')])
  // A photo without a match wins over one with similarity 90. When all have a match the highest
  // similarity wins, and of the two at 95 the first, y, is taken over v.
  it.each<[string, JsonObject[], [current: string | undefined, match: string | undefined]]>([
    ['a photo of its own before a matched one', [like('x', 'z', 90), photo('y')], ['y', undefined]],
    ['the most similar one when all are matched', [like('x', 'z', 80), like('y', 'z', 95), like('v', 'z', 95)], ['y', 'z']],
    ['nothing without photos', [], [undefined, undefined]],
  ])('shows %s', (_case, images, [current, match]) => {
    const today = on('1', '2025-07-02', images)
    // The report of 3 July stands first in the list but is later than today's, so the earlier
    // report has to be '2' in every case, even when today's has no photos.
    const compared = photosToCompare(today, [on('3', '2025-07-03', [photo('later')]), yesterday])
    expect([compared.current?.id, compared.match?.photo.id, compared.earlier?.id]).toEqual([current, match, '2'])
  })
})
