/*
 * Checks the HTML that LightMarkup makes of bold marks, the gold mark, marks left unmatched or
 * split over two lines, and raw HTML, which has to come out escaped.
 */
import { render } from '@testing-library/react'
import { describe, expect, it } from 'vitest'
import { LightMarkup } from './LightMarkup.tsx'
import { StringsProvider } from './strings.ts'

/**
 * A picture is reduced to its alt text in braces, so no case depends on the image's address.
 */
const shown = (text: string) =>
  render(<StringsProvider locale="en"><LightMarkup text={text} /></StringsProvider>)
    .container.innerHTML.replace(/<img [^>]*alt="([^"]*)"[^>]*>/g, '{$1}')

describe('light markup', () => {
  it.each([
    ['Give 1 [gold]: the rest drops to 50%.', 'Give 1 {gold bar}: the rest drops to 50%.'],
    ['lowers the count by **1**.', 'lowers the count by <b>1</b>.'],
    ['**a** **b**', '<b>a</b> <b>b</b>'],
    ['**[gold]**', '<b>[gold]</b>'],
    ['**** and [Gold]', '**** and [Gold]'],
    ['**a\nb**', '**a\nb**'],
    ['<b onclick="x">&</b>', '&lt;b onclick="x"&gt;&amp;&lt;/b&gt;'],
    ['', ''],
  ])('%j', (text, html) => expect(shown(text)).toBe(html))
})
