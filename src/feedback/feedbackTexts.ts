/*
 * Words the messages about replies and gifts in both languages.
 */
import type { Translate } from '../ui/strings.ts'

export const replySentText = (t: Translate, name: string): string =>
  t(`Đã gửi phản hồi tới ${name}.`, `Reply sent to ${name}.`)

/**
 * `balance` is printed as it comes, so it must already be the one after the gift; nothing is
 * subtracted here.
 */
export const giftedText = (t: Translate, amount: number, name: string, balance: number): string => t(
  `Đã tặng ${amount} điểm cho ${name}. Bạn còn ${balance} điểm.`,
  `Gifted ${amount} points to ${name}. You have ${balance} points left.`,
)

/** On the button that can't be pressed again yet. */
export const giftedAgainText = (t: Translate, lastAmount: number | undefined, time: string): string => t(
  `Đã tặng ${lastAmount ?? ''} · tặng lại sau ${time}`,
  `Gifted ${lastAmount ?? ''} · again after ${time}`,
)
