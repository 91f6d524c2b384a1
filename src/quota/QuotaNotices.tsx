/*
 * Tells the user that the day's quota is still open, in the form each place needs: a toast, a line
 * above content, or a panel instead of it. The quota forms get their requirement from the loaded
 * daily status, from a server error or from the caller, and share one reminder text and one
 * explanation dialog. The favourites panel has fixed wording and its own help text, because its
 * gate follows other rules.
 */
import { useAtomValue } from 'jotai'
import { useMemo } from 'react'
import { MdInfoOutline, MdLockOutline } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { parseQuotaRequirement, type QuotaRequirement } from '../core/balances.ts'
import type { QuotaAction } from '../core/kinds.ts'
import { dailyQuotaStatusProvider } from '../records/todayBundle.ts'
import { Button } from '../ui/controls/Button.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { type AppStrings, useAppStrings, useText } from '../ui/strings.ts'
import { pendingQuotaRequirement } from './quota.ts'
import { quotaExplanation } from './quotaExplanation.ts'
import styles from './QuotaNotices.module.css'

/**
 * With 5 required and 3 done the text speaks of 2; the lower bound keeps 6 of 5 from giving -1. A
 * requirement without an action, or with an empty one, uses the wording for 'other'.
 */
const quotaReminderText = (strings: AppStrings, { required, done, action }: QuotaRequirement): string =>
  strings.quotaNotMet(Math.max(0, required - done), action === undefined || action === '' ? 'other' : action)

export function useQuotaExplanation(): (requirement: Pick<QuotaRequirement, 'required' | 'done'>) => void {
  const t = useText()
  const { alert } = useDialogs()
  return function showQuotaExplanation({ required, done }) {
    // `quotaExplanation` ends in the middle of a sentence in both languages, and the count
    // completes it: 3 of 5 reads "Today you have tested 3 / 5 apps." Whoever edits that text has
    // to keep its open ending and the final space.
    void alert({
      icon: <MdInfoOutline />,
      title: t('Vì sao phải đủ quota?', 'Why do I need to meet the quota?'),
      body: (
        <p className={styles.explanation}>
          {t(`${quotaExplanation.vi}${done} / ${required} app.`, `${quotaExplanation.en}${done} / ${required} apps.`)}
        </p>
      ),
    })
  }
}

/** For actions that may have to wait until the day's tests are done. */
export function useQuotaGuard() {
  const strings = useAppStrings()
  const scope = useScope()
  const { showToast, showErrorToast } = useToast()
  const showQuotaExplanation = useQuotaExplanation()
  // Keeps the returned object the same between renders until a dependency changes, so callers can
  // list it in their own dependencies.
  return useMemo(() => {
    const showQuotaReminder = (requirement: QuotaRequirement) => showToast(
      quotaReminderText(strings, requirement),
      { error: true, action: 'ⓘ', onAction: () => showQuotaExplanation(requirement) },
    )
    return {
      /** Shows why an action failed: the server refuses some of them until the quota is met. */
      showActionError(error: unknown): void {
        // Catches what the check beforehand let through, such as a quota refusal that arrives
        // while the daily status isn't loaded. An error that yields no requirement gets the
        // ordinary error toast.
        const requirement = parseQuotaRequirement(error)
        if (requirement) showQuotaReminder(requirement)
        else showErrorToast(error)
      },
      /** True: the action has to wait, and the user was told so. */
      guardDailyQuota(action: QuotaAction): boolean {
        // Reads the status at the moment of the call instead of subscribing, so a changed status
        // needs no new guard. The result is undefined when the status isn't loaded, its gate is
        // off or enough is done; the action then goes ahead, and the server has the last word.
        const requirement = pendingQuotaRequirement(scope.get(dailyQuotaStatusProvider).data, action)
        if (requirement) showQuotaReminder(requirement)
        return requirement !== undefined
      },
    }
    // The explanation changes with the strings alone.
    // oxlint-disable-next-line react/exhaustive-deps
  }, [strings, scope, showToast, showErrorToast])
}

/** The same as something to watch: a screen that shows its content only once the quota is met. */
export const usePendingQuota = (action: QuotaAction): QuotaRequirement | undefined =>
  pendingQuotaRequirement(useAtomValue(dailyQuotaStatusProvider).data, action)

/** Above what waits for the day's tests; nothing once they are done. */
export function QuotaGateLine({ action, className }: { action: QuotaAction; className?: string }) {
  const t = useText()
  const strings = useAppStrings()
  const requirement = usePendingQuota(action)
  const showQuotaExplanation = useQuotaExplanation()
  // Has to stay below the hooks: the requirement comes and goes while this is mounted, and React
  // needs the same hooks on every render.
  if (!requirement) return null
  // The button holds nothing but an icon, so this text serves as its accessible name and as its
  // tooltip.
  const why = t('Vì sao phải đủ quota?', 'Why do I need to meet the quota?')
  return (
    <p className={className}>
      <span className={styles.line}>
        <MdLockOutline />
        <span>
          {quotaReminderText(strings, requirement)}{' '}
          <button
            type="button" aria-label={why} title={why} className={`pressable ${styles.why}`}
            onClick={() => showQuotaExplanation(requirement)}
          >
            <MdInfoOutline />
          </button>
        </span>
      </span>
    </p>
  )
}

/** In the place of what can't be seen yet. */
export function QuotaLockedNotice({ requirement }: { requirement: QuotaRequirement }) {
  // Doesn't look at the status itself: the caller decides that the content is locked and hands
  // over the requirement, usually from `usePendingQuota`.
  const t = useText()
  const strings = useAppStrings()
  const showQuotaExplanation = useQuotaExplanation()
  return (
    <div className={styles.locked}>
      <MdLockOutline />
      <p>{quotaReminderText(strings, requirement)}</p>
      <Button kind="text" icon={<MdInfoOutline />} onClick={() => showQuotaExplanation(requirement)}>
        {t('Vì sao phải đủ quota?', 'Why do I need to meet the quota?')}
      </Button>
    </div>
  )
}

/** In the place of favourites and the search. */
export function FavoritesLockedPanel() {
  // Takes no requirement, since there may be none to count down. A group with quota 0 and 0 done
  // keeps favourites locked in `favoritesGateOf`, while `pendingQuotaRequirement` finds 0 < 0
  // false and returns undefined.
  const t = useText()
  const { alert } = useDialogs()
  const title = t('App ưa thích & tìm kiếm', 'Favorites & search')
  const showFavoritesHelpDialog = () => void alert({
    icon: <MdInfoOutline />,
    title,
    body: <p className={styles.explanation}>{t(favoritesHelp.vi, favoritesHelp.en)}</p>,
  })
  return (
    <div className={styles.locked}>
      <MdLockOutline />
      <p>
        {t('Hãy thực hiện đủ quota hôm nay để thấy danh sách ưa thích', "Finish today's quota to see your favorites list")}
      </p>
      <Button kind="text" icon={<MdInfoOutline />} onClick={showFavoritesHelpDialog}>{title}</Button>
    </div>
  )
}

/**
 * Read only when the help dialog opens, so it may be defined below the component. Line breaks and
 * bullets belong to the strings; indenting these lines would put the spaces into the text.
 */
const favoritesHelp = {
  vi: `Làm đủ quota test hôm nay thì mở được:
• Trang ♡ "App ưa thích": app bạn đã ♡ + app của những người đã test app của bạn hôm qua và hôm nay (báo cáo chưa bị từ chối).
• Kính lúp 🔍: tìm app theo tên app hoặc tên tester, chạm ♡ để thêm vào yêu thích.

Đang ở nhóm mà nhóm chưa có quota (đang cài app, chưa tới ngày test…) thì chưa mở. Qua ngày mới (3 giờ sáng) làm đủ quota lại là mở tiếp. App đã dừng, bị ẩn thì không hiện.`,
  en: `Finish today's testing quota to unlock:
• The ♡ "Favorite apps" page: apps you ♡ + apps of people who tested your apps yesterday or today (reports not rejected).
• The 🔍 search: find apps by app name or tester name, tap ♡ to add a favorite.

In a group that has no quota yet (installing apps, testing not started…) it stays locked. A new day starts at 3 AM — finish the quota again to unlock. Stopped or hidden apps are not shown.`,
}
