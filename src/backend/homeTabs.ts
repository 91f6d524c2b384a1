import { atom } from 'jotai'
import { perUserState } from './perUserState.ts'

export type HomeTab = 'today' | 'myApps' | 'group' | 'ranking' | 'profile'

/** The selected tab. Another user starts on Today. */
export const homeTabProvider = perUserState<HomeTab>('today')
/** Whether this user was already led to the page of the locked account. */
export const strikeLockShownProvider = perUserState(false)

/** The element that scrolls the Today list, while one is shown. */
export const homeScrollControllerProvider = atom<HTMLElement | null>(null)
