/*
 * Checks the texts of both languages against exact sentences, then which language a locale leads
 * to, and how a mounted view follows it. The sentences are built straight from the string objects,
 * without a view. The last test draws a small component under the provider, so the device's
 * languages, the change event and the context all take part.
 */
import { act, render, screen } from '@testing-library/react'
import { afterEach, describe, expect, it, vi } from 'vitest'
import { phone } from '#phone'
import { EnglishStrings, StringsProvider, VietnameseStrings, appStringsForLocale, useText } from './strings.ts'

afterEach(() => vi.restoreAllMocks())

describe('texts that count', () => {
  // 'toString' is a name every plain object inherits, so that row shows that an unknown action
  // gets the general phrase and nothing inherited.
  it.each([
    [EnglishStrings.reportsSummary(1, 1), '1 day with reports · 1 tester'],
    [EnglishStrings.reportsSummary(0, 2), '0 days with reports · 2 testers'],
    [VietnameseStrings.reportsSummary(1, 1), '1 ngày có báo cáo · 1 tester'],
    [EnglishStrings.quotaNotMet(1, 'gift'), 'Quota not met: test 1 more app today before you can give points.'],
    [EnglishStrings.quotaNotMet(2, 'toString'), 'Quota not met: test 2 more apps today before you can do this.'],
    [VietnameseStrings.quotaNotMet(1, 'gift'), 'Chưa đủ quota: test thêm 1 app nữa hôm nay rồi mới tặng điểm được.'],
    [VietnameseStrings.quotaNotMet(1, '?'), 'Chưa đủ quota: test thêm 1 app nữa hôm nay rồi mới làm việc này được.'],
    [EnglishStrings.giftSongPlayLine(10, 2), '−10 points · play #2'],
  ])('%s', (text, expected) => expect(text).toBe(expected))

  it('explain slots with the figures in their places', () => {
    // The `s` flag lets `.*` run across the line breaks between the paragraphs.
    expect(EnglishStrings.slotHelp(5, 1, 2, 10, 9)).toMatch(/^Every 5 reports .*\n\nYou have 1 report and use 2 slots\. At 10 reports you unlock 1 more slot \(9 to go\)\.$/s)
    expect(VietnameseStrings.slotHelp(5, 1, 2, 10, 9)).toMatch(/đang có 1 báo cáo và dùng 2 chỗ\. Đủ 10 báo cáo .*còn thiếu 9\)\.$/)
  })
})

describe('language', () => {
  it.each([
    ['vi', VietnameseStrings], ['vi-US', VietnameseStrings], ['vi_VN', VietnameseStrings], ['en-VN', EnglishStrings],
    ['fr', EnglishStrings], ['vih', EnglishStrings],
  ])('of %s', (locale, strings) => expect(appStringsForLocale(locale)).toBe(strings))

  const Greeting = () => useText()('Chào', <b>Hello</b>)

  it('follows the device until one is chosen', () => {
    // French is passed over, and 'en-GB' decides because it stands before 'vi'.
    const languages = vi.spyOn(phone, 'languages').mockReturnValue(['fr-FR', 'en-GB', 'vi'])
    const view = render(<StringsProvider locale={undefined}><Greeting /></StringsProvider>)
    screen.getByText('Hello')
    languages.mockReturnValue(['fr-FR', 'vi-VN', 'en'])
    // The new mock value alone redraws nothing; the event makes the store read the languages
    // again.
    act(() => void window.dispatchEvent(new Event('languagechange')))
    screen.getByText('Chào')
    // The device still reports Vietnamese here, so English can only come from the chosen locale.
    view.rerender(<StringsProvider locale="en"><Greeting /></StringsProvider>)
    screen.getByText('Hello')
    expect(document.documentElement.lang).toBe('en')
  })
})
