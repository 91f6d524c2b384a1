/*
 * Checks transfer codes in both directions: payloads that are built, messages that are folded, and
 * codes that are read back. The helpers put codes together by hand, without the builder, and seal
 * them with a matching check value, so that a malformed code gets past the seal to the rule under
 * test.
 */
import { describe, expect, it } from 'vitest'
import { buildVietQrPayload, foldTransferMessage, parseTlvFields, parseVietQrPayload, vietQrCrc } from './vietQr.ts'

/**
 * The check value also covers its own tag and length, so "6304" is appended before it is computed.
 */
const sealed = (payload: string) => `${payload}6304${vietQrCrc(`${payload}6304`)}`
/**
 * Field 38 is measured by hand: 14 for the first inner field, 4 for the head of the second, 14 for
 * the bank and the account's head, then the account, and 12 for the service. Ten digits give 54. A
 * service needs eight characters to match its "0208".
 */
const code = (service: string, account = '0123456789', more = '') =>
  sealed(`00020101021138${String(14 + 4 + 14 + account.length + 12).padStart(2, '0')}0010A000000727` +
    `01${String(14 + account.length).padStart(2, '0')}000697042201${String(account.length).padStart(2, '0')}${account}0208${service}5303704${more}5802VN`)

it('has the check value that other programs expect', () => {
  expect(vietQrCrc('123456789')).toBe('29B1')
})

it('writes account, amount and message in their order', () => {
  // The message has 18 characters; with its own head of four, field 62 is 22 long.
  expect(buildVietQrPayload('970422', '0123456789', 150_000, 'TT3F2A9C1E Quorvel')).toMatch(
    /^00020101021238540010A00000072701240006970422011001234567890208QRIBFTTA530370454061500005802VN62220818TT3F2A9C1E Quorvel6304[0-9A-F]{4}$/)
  // Without an amount, field 54 is absent, and "***" folds to nothing, so "5802VN" runs straight
  // into "6304".
  expect(buildVietQrPayload('970422', '0123456789', 0, '***')).toMatch(/^000201010211.*53037045802VN6304/)
  expect(buildVietQrPayload('97042', '0123456789', 1, '')).toBeUndefined()
  expect(buildVietQrPayload('970422', '01234-6789', 1, '')).toBeUndefined()
})

// The cut at 50 follows the trimming, so a blank may end the result. A combining mark on its own
// isn't in the letter table and becomes a blank.
it.each([
  ['Trả tiền ĐƠN #12!', 'Tra tien DON 12'], ['  Ưu  đãi\n30% ', 'Uu dai 30'], ['a'.repeat(80), 'a'.repeat(50)],
  [`${'a'.repeat(49)} b`, `${'a'.repeat(49)} `], ['e\u0302a', 'e a'], ['***', ''],
])('folds the message %j', (message, folded) => {
  expect(foldTransferMessage(message)).toBe(folded)
})

describe('a code that somebody else has made', () => {
  const holder = code('QRIBFTTA', '0123456789', '5913 NGUYEN VAN A')

  it('is read with or without a holder, an amount, blanks around it or a small check value', () => {
    expect(parseVietQrPayload(` ${holder}\n`)).toEqual({ bin: '970422', account: '0123456789', holder: 'NGUYEN VAN A' })
    expect(parseVietQrPayload(holder.slice(0, -4) + holder.slice(-4).toLowerCase())).toMatchObject({ bin: '970422' })
    expect(parseVietQrPayload(buildVietQrPayload('970436', 'ABC123', 5_000, 'Cảm ơn') ?? '')).toEqual({
      bin: '970436', account: 'ABC123', holder: undefined,
    })
  })

  it.each([
    ['an address', 'https://example.com'], ['a card payment', code('QRIBFTTC')], ['a long account', code('QRIBFTTA', '1'.repeat(20))],
    ['a changed digit', holder.replace('0123456789', '0123456788')], ['one character more', `${holder}0`], ['nothing', ''],
    ['a negative length', sealed('00020138-1')], ['a length of letters', sealed('00020138ab')],
  ])('is refused when it is %s', (_, text) => {
    expect(parseVietQrPayload(text)).toBeUndefined()
  })

  it('has lengths that may have a sign or a blank, and keeps the last of equal fields', () => {
    // "+3" is read as 3 and " 2" as 2, so "de" replaces "abc".
    expect(parseTlvFields('01+3abc01 2de')).toEqual(new Map([['01', 'de']]))
    expect(parseTlvFields('0105abc')).toBeUndefined()
    expect(parseTlvFields('')).toEqual(new Map())
  })
})
