/*
 * Fetches the community's latest Facebook post and tells whether the member has yet to open it.
 * The provider reads the address and time from the server settings, and newCommunityPostProvider
 * compares that time with the one remembered on the phone. markCommunityPostSeen updates both the
 * atom and the stored preference, which hides the post at once and after a restart.
 */
import { atom } from 'jotai'
import { phone } from '#phone'
import type { Scope } from '../../backend/scope.ts'
import { fetchSettingsRow, fetchStatusSettings, statusSettingsKey } from '../../backend/serverSettings.ts'
import { isGuestProvider } from '../../backend/session.ts'
import { writePreference } from '../../backend/settings.ts'
import { type Source, source } from '../../backend/source.ts'
import { logFailure } from '../../core/backendErrors.ts'
import { type JsonObject, parseDateTimeOrNull } from '../../core/json.ts'
import { parseUrl } from '../../core/url.ts'
import { openedPreferences } from '../../platform/preferences.ts'

/** The community's latest post on Facebook. */
export type CommunityPost = NonNullable<ReturnType<typeof readPost>>

const facebookHosts = ['facebook.com', 'fb.com', 'fb.me', 'fb.watch']

/** The address, when it leads to Facebook and nowhere else. */
export function parseFacebookLink(text: unknown): string | undefined {
  // Anything but a text counts as no link, since the value comes from untyped settings.
  const link = typeof text === 'string' ? parseUrl(text.trim()) : undefined
  if (!link) return undefined
  const { protocol, hostname, href } = link
  const isFacebook = hostname.endsWith('.facebook.com') || facebookHosts.includes(hostname)
  return protocol === 'https:' && isFacebook ? href : undefined
}

/**
 * A post needs both a valid link and a readable time; if either is missing there is no post.
 */
function readPost(settings: JsonObject) {
  const url = parseFacebookLink(settings.fb_post_url)
  const at = parseDateTimeOrNull(settings.fb_post_at)
  return url !== undefined && at ? { url, at } : undefined
}

const columns = ['fb_post_url', 'fb_post_at']
const goodFor = 30 * 60_000

/**
 * The type is written out because fetch refers to this provider itself, which TypeScript couldn't
 * infer.
 */
export const communityPostProvider: Source<CommunityPost | undefined> = source({
  name: 'community_post',
  lifetime: 'scope',
  key: statusSettingsKey(columns),
  async fetch({ scope }): Promise<CommunityPost | undefined> {
    if (scope.get(isGuestProvider)) return undefined
    // The shared status settings come first; the separate row is requested only when they give
    // nothing. If that request fails too, the post known so far stays.
    const settings = await fetchStatusSettings(scope, columns)
    if (settings) return readPost(settings)
    try {
      return readPost((await fetchSettingsRow(columns.join(','))) ?? {})
    } catch (error) {
      logFailure('Đọc bài Facebook mới', error)
      return scope.peek(communityPostProvider)
    }
  },
})

/** Who comes back after half an hour finds a newer post, if there is one. */
export const refreshPostOnReturn = (scope: Scope): (() => void) => phone.onForegroundChange((isForeground) => {
  // 30 minutes in milliseconds, counted from the last fetch; an earlier return to the foreground
  // requests nothing.
  if (isForeground && Date.now() - scope.fetchedAt(communityPostProvider) >= goodFor) void scope.refresh(communityPostProvider)
})

const seenKey = 'fb_post_seen_at'
/**
 * Reading a preference doesn't notify Jotai of later changes, so this atom makes the seen state
 * update during the session. Once set, it wins over the stored time.
 */
const seenNow = atom<string | undefined>(undefined)
/** The time of the post that was last opened on this phone. */
const seenCommunityPostProvider = atom((get) => get(seenNow) ?? openedPreferences().get(seenKey))

/** The post, until it was opened. */
export const newCommunityPostProvider = atom((get): CommunityPost | undefined => {
  const post = get(communityPostProvider).data
  // Any difference in time counts as new, even with the same address.
  return post && post.at.toISOString() !== get(seenCommunityPostProvider) ? post : undefined
})

export function markCommunityPostSeen(scope: Scope, post: CommunityPost): void {
  // Must be the same ISO form that newCommunityPostProvider compares with.
  const time = post.at.toISOString()
  scope.set(seenNow, time)
  writePreference(seenKey, time)
}
