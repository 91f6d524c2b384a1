import { createContext, createElement, useCallback, useContext, useEffect, useSyncExternalStore } from 'react'
import type { ReactNode } from 'react'
import { phone } from '#phone'
import { EnglishStrings } from './strings/english.ts'
import { VietnameseStrings } from './strings/vietnamese.ts'

export { EnglishStrings, VietnameseStrings }

/** The language of a view, with the few texts that need plural rules or a place outside any view. */
export interface AppStrings {
  readonly localeName: 'vi' | 'en'
  readonly appTitle: string
  readonly notificationChannelName: string
  readonly notificationChannelDescription: string
  reportsSummary(days: number, testers: number): string
  /** `action` is the wire text of a `QuotaAction` or 'open_app'; any other text gives a general phrase. */
  quotaNotMet(count: number, action: string): string
  slotHelp(perSlot: number, reports: number, used: number, needForNext: number, missing: number): string
  showChipLabel(text: string): string
  giftSongPlayLine(points: number, play: number): string
  paidRewardNoStake(amount: string): string
  paidRewardGoldStake(amount: string): string
}

const languageOf = (locale: string) => locale.split(/[-_]/)[0]?.toLowerCase()

/** For work outside any view. Without a chosen locale the first of the device's languages that the application speaks decides. */
export function appStringsForLocale(locale?: string): AppStrings {
  const language = (locale === undefined ? phone.languages() : [locale]).map(languageOf).find((each) => each === 'vi' || each === 'en')
  return language === 'vi' ? VietnameseStrings : EnglishStrings
}

/** One of two texts (or two pieces of a view) by the language of the strings. Views use `useText`. */
export const textIn = <Vi, En>(strings: AppStrings, vi: Vi, en: En): Vi | En =>
  strings.localeName === 'vi' ? vi : en

const StringsContext = createContext<AppStrings | undefined>(undefined)

function onLanguageChange(listener: () => void): () => void {
  window.addEventListener('languagechange', listener)
  return () => window.removeEventListener('languagechange', listener)
}

/** Gives the views below their language: the chosen locale, or the device's while none is chosen. */
export function StringsProvider({ locale, children }: { locale: string | undefined; children?: ReactNode }) {
  const strings = useSyncExternalStore(onLanguageChange, () => appStringsForLocale(locale))
  useEffect(() => { document.documentElement.lang = strings.localeName }, [strings])
  return createElement(StringsContext, { value: strings }, children)
}

export function useAppStrings(): AppStrings {
  const strings = useContext(StringsContext)
  if (!strings) throw new Error('useAppStrings needs a StringsProvider above it')
  return strings
}

export type Translate = <Vi, En>(vi: Vi, en: En) => Vi | En

/** `const t = useText()`, then `t('Hôm nay', 'Today')`. Takes pieces of a view as well. */
export function useText(): Translate {
  const strings = useAppStrings()
  return useCallback((vi, en) => textIn(strings, vi, en), [strings])
}
