/*
 * Checks the rules and the FAQ as a reader gets them: both languages must state the same numbers,
 * follow the server's settings, drop gems when they are switched off, and be searchable. The texts
 * are built from figures made by ruleFigures, so the tests cover the path from a settings row to
 * the finished sentence. Many expectations address sections and items by position, so inserting or
 * moving an item means adjusting the indexes and counts here too.
 */
import { describe, expect, it } from 'vitest'
import { englishFaq, englishPointsQuestion } from './faq.en.ts'
import { vietnameseFaq } from './faq.vi.ts'
import { ruleFigures } from './figures.ts'
import { englishRules } from './rules.en.ts'
import { vietnameseRules } from './rules.vi.ts'
import { matchesPointsQuestion, searchFaq, searchRules } from './search.ts'

/**
 * Without a settings row each adjustable figure takes its default, so the expected counts and
 * numbers below hold for a new server, where gems are switched on.
 */
const figures = ruleFigures(undefined)

// Compares the numbers of each pair of sentences as sorted lists, since word order differs between
// the languages. "1.000" and "1,000" both read as 1000, and "03:05" gives 3 and 5.
it('says the same in both languages', () => {
  // One and two are words in one language and figures in the other.
  const numbersOf = (text: string) =>
    (text.replace(/(\d)[.,](?=\d{3})/g, '$1').match(/\d+/g) ?? []).map(Number).filter((n) => n > 2).sort((a, b) => a - b)
  const english = englishRules(figures)
  const vietnamese = vietnameseRules(figures)
  // The counts include the three gem items of section 9, which has 21 items with the default
  // figures. They guard against an item being dropped from both languages at once, which the
  // comparison below would not notice.
  expect(english.map((section) => section.items.length)).toEqual([2, 6, 6, 6, 9, 8, 4, 8, 21, 3])
  expect(vietnamese.map((section) => section.items.length)).toEqual(english.map((section) => section.items.length))
  for (const [index, section] of english.entries()) {
    for (const [position, item] of section.items.entries()) {
      // A missing Vietnamese item becomes an empty text without numbers, so it fails against an
      // English item that has some. The English sentence is passed as the message to show which
      // pair differs.
      expect(numbersOf(vietnamese[index]?.items[position] ?? ''), item).toEqual(numbersOf(item))
    }
  }
  const answers = vietnameseFaq(figures)
  expect(answers).toHaveLength(23)
  for (const [index, { answer }] of englishFaq(figures).entries()) {
    expect(numbersOf(answers[index]?.answer ?? ''), answer).toEqual(numbersOf(answer))
  }
})

it('states what the server has set', () => {
  // Keys are the column names of the server, not the names in RuleFigures. The zeros must survive
  // as real settings, while null has to fall back to the default of 24 hours.
  const changed = ruleFigures({ daily_quota: 8, mission_day_fee: 5, mission_day_fee_step: 0, production_day_fee: 0, review_hours: null })
  expect(englishRules(changed)[3]?.items[0]).toMatch(/^Test 8 apps/)
  expect(englishFaq(changed)[0]?.answer).toContain('8 apps a day')
  expect(vietnameseRules(changed)[7]?.items.at(-1)).toContain('phí 0 điểm')
  // A step of 0 keeps the fee level: 5 + 0 × 0, 5 + 1 × 0 and 5 + 2 × 0 give "5, 5, 5…". Index 4
  // lies before the first gem item of the section, so it doesn't shift with them.
  expect(englishRules(changed)[8]?.items[4]).toContain('plus 5, 5, 5… points')
  expect(englishRules(changed)[2]?.items[3]).toContain('24 hours')
})

it('speaks of no gems while they are switched off', () => {
  // Zero reports per slot is how the settings express that gems and slots are off.
  const off = ruleFigures({ perk_reports_per_slot: 0 })
  // Serialising the whole structure lets one pattern search titles, items, questions and answers
  // together.
  const textOf = (rules: readonly unknown[]) => JSON.stringify(rules)
  expect(textOf([englishRules(off), englishFaq(off)])).not.toMatch(/\bgems?\b/i)
  expect(textOf([vietnameseRules(off), vietnameseFaq(off)])).not.toMatch(/ngọc/i)
})

describe('search', () => {
  // Reduces each hit to its title and the number of items left, so a test shows both which
  // sections match and how far they were narrowed.
  const found = (query: string, sections = englishRules(figures)) =>
    searchRules(sections, query).map(({ title, items }) => `${title}: ${items.length}`)

  it('finds words in any case', () => {
    expect(found('STREAK')).toContain('3. Points for testing: 2')
    expect(searchFaq(englishFaq(figures), 'STREAK').map((entry) => entry.question)).toContain('What is a streak?')
  })

  it('keeps every item of a section whose title matches, else only the matching ones', () => {
    // None of the four items contains "privacy"; they stay because the title does.
    expect(found('privacy')).toEqual(['7. Display name & privacy: 4'])
    expect(found('emulator')).toEqual(['10. Not allowed: 1'])
    // A section without a matching title or item is left out instead of being returned empty,
    // whereas an empty query keeps all ten.
    expect(found('no such words')).toEqual([])
    expect(found('')).toHaveLength(10)
  })

  it('needs no accents, and takes any quotation mark', () => {
    // The accented and the plain query must give the same result, so readers can type without a
    // Vietnamese keyboard.
    expect(found('thoi vang', vietnameseRules(figures))).toEqual(found('thỏi vàng', vietnameseRules(figures)))
    // The words are in the title, hence all nine items of the section.
    expect(found('hoi dong', vietnameseRules(figures))).toContain('5. Ảnh chụp & Hội đồng Người Phán Xử: 9')
    // The query has the straight apostrophe of a keyboard, while the English texts are set with
    // the curly one.
    expect(searchFaq(englishFaq(figures), "why don't I see")).toHaveLength(1)
  })

  it('looks into the points of the first question, but not at their keys', () => {
    expect(matchesPointsQuestion(englishPointsQuestion, 'climbing the leaderboard')).toBe(true)
    // Keys are what goes to the server as p_items, so a hit there would bring up the question for
    // a word that the reader can't find in it.
    expect(matchesPointsQuestion(englishPointsQuestion, 'heart')).toBe(false)
  })
})
