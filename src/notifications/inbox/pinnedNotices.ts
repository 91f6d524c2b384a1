import { parseFacebookLink } from '../../accounts/profile/communityPost.ts'
import { callProcedure } from '../../backend/client.ts'
import { source } from '../../backend/source.ts'
import { FormatError, logFailure } from '../../core/backendErrors.ts'
import { asObject, optionalInt, optionalText, optionalTime, textOf } from '../../core/json.ts'

/** News that stand above the inbox until their end. */
export type PinnedNotice = ReturnType<typeof parsePinnedNotice>

export function parsePinnedNotice(value: unknown) {
  const json = asObject(value, 'pinned_notices')
  const id = optionalInt(json, 'id')
  if (id === undefined) throw new FormatError('pinned_notices: id missing')
  return {
    id,
    title: textOf(json, 'title'),
    body: textOf(json, 'body'),
    /** Where there is one, it holds, also when it is empty. */
    titleEn: optionalText(json, 'title_en'),
    bodyEn: optionalText(json, 'body_en'),
    facebookLink: parseFacebookLink(json.fb_url),
    pinnedUntil: optionalTime(json, 'pinned_until'),
    createdAt: optionalTime(json, 'created_at') ?? new Date(),
  }
}

/** The inbox does without those that can't be read, and has them as soon as they can. */
export const pinnedNoticesProvider = source<readonly PinnedNotice[]>({
  name: 'pinned_notices',
  async fetch({ user }) {
    if (!user) return []
    try {
      const answer = await callProcedure('pinned_notices')
      return Array.isArray(answer) ? answer.map(parsePinnedNotice) : []
    } catch (error) {
      logFailure('Đọc tin ghim', error)
      throw error
    }
  },
})

export const isPinned = ({ pinnedUntil }: PinnedNotice): boolean => pinnedUntil === undefined || pinnedUntil > new Date()
