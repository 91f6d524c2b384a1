import { phone } from '#phone'
import { todayQuotaDayKey } from '../core/formats.ts'
import { refreshSections } from './refresh.ts'
import type { Scope } from './scope.ts'

const longAbsence = 600_000

/** Who comes back after ten minutes or on a new quota day finds today's apps, the own status and the group fresh. */
export function refreshOnReturn(scope: Scope): () => void {
  let left: { at: number; day: string } | undefined
  return phone.onForegroundChange((foreground) => {
    if (!foreground) {
      left = { at: Date.now(), day: todayQuotaDayKey() }
    } else if (left) {
      const wasLong = Date.now() - left.at >= longAbsence || left.day !== todayQuotaDayKey()
      left = undefined
      if (wasLong) refreshSections(scope, ['today', 'profile', 'group'])
    }
  })
}
