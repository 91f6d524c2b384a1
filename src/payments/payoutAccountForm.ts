import { findBankByBin } from './banks.ts'
import type { PayoutAccount } from './vndCalls.ts'
import type { VndAccountStatus } from './vndSummary.ts'

export const otherBank = 'other'

/** What the member types, and the chosen bank: its number, or `otherBank`. */
export type PayoutAccountFields = Record<'bank' | 'bankName' | 'accountNo' | 'holder' | 'phone', string>

export function payoutAccountFieldsOf({ bankCode, bankName = '', accountNo = '', holder = '', phone = '' }: VndAccountStatus): PayoutAccountFields {
  const isKnown = findBankByBin(bankCode) !== undefined
  const bank = bankCode === undefined ? '' : isKnown ? bankCode : otherBank
  return { bank, bankName: bank === otherBank ? bankName : '', accountNo, holder, phone }
}

const cleaned = (text: string): string => text.replace(/[\s.\-()]/g, '')
const phoneKey = (text: string): string => cleaned(text).replace(/^\+84/, '0')

export const isAccountNumber = (text: string): boolean => /^[0-9A-Za-z]{4,25}$/.test(cleaned(text))
export const isVietnamesePhone = (text: string): boolean => /^0[0-9]{9,10}$/.test(phoneKey(text))

/** The server brings holder and phone into their usual form. */
export function payoutAccountOf({ bank, bankName, accountNo, holder, phone }: PayoutAccountFields): PayoutAccount {
  const known = findBankByBin(bank)
  const typed = bankName.trim()
  return { bankCode: known?.bin ?? typed, bankName: known?.name ?? typed, accountNo: cleaned(accountNo), holder, phone: cleaned(phone) }
}

/** Whether saving makes the member wait again: another name of the same bank doesn't. */
export function isOtherAccount(saved: VndAccountStatus, fields: PayoutAccountFields): boolean {
  const { bankCode, accountNo, holder, phone } = payoutAccountOf(fields)
  return saved.exists && (
    bankCode !== (saved.bankCode ?? '') || accountNo !== (saved.accountNo ?? '') || phoneKey(phone) !== (saved.phone ?? '') ||
    holder.trim().replace(/\s+/g, ' ').toUpperCase() !== (saved.holder ?? '')
  )
}
