import { backendClient, request } from '../../backend/client.ts'
import { source } from '../../backend/source.ts'
import { logFailure } from '../../core/backendErrors.ts'
import { isObject } from '../../core/json.ts'

/** The member's current run of days with the testing quota met; none when it isn't known. */
export const quotaStreakProvider = source<number | undefined>({
  name: 'quota_streak',
  sections: ['profile'],
  fetch: async ({ user }) => {
    if (!user) return undefined
    try {
      const { data } = await request(async () =>
        (await backendClient()).from('profiles').select('quota_streak').eq('id', user.userId).maybeSingle().throwOnError())
      return isObject(data) && typeof data.quota_streak === 'number' ? Math.trunc(data.quota_streak) : undefined
    } catch (error) {
      logFailure('quota_streak', error)
      return undefined
    }
  },
})
