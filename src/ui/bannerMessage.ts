import type { IconType } from 'react-icons'
import { observable } from '../core/observable.ts'

export interface BannerMessage {
  readonly title: string
  readonly body?: string
  readonly icon: IconType
  /** As in CSS; green when not given. */
  readonly colour?: string
}

export interface ShownBanner extends BannerMessage {
  readonly key: number
}

let messageCount = 0

/** The one message of the banner that slides in above every page. */
export const shownBanner = observable<ShownBanner | undefined>(undefined)

/** Any feature may post one, also from work that belongs to no view. */
export const postBannerMessage = (message: BannerMessage): void => shownBanner.set({ ...message, key: messageCount++ })
