import { atom } from 'jotai'
import { perUserState } from './perUserState.ts'

/** The selected tab: 0 Today, 1 My apps, 2 Group test, 3 Ranking, 4 Profile. Another user starts on Today. */
export const homeTabProvider = perUserState(0)
/** Whether this user was already led to the page of the locked account. */
export const strikeLockShownProvider = perUserState(false)

/** The element that scrolls the Today list, while one is shown. */
export const homeScrollControllerProvider = atom<HTMLElement | null>(null)
