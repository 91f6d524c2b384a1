/*
 * Lets an administrator decide, week by week, whose names may glow. GlowReviewScreen holds the
 * chosen week, and both the loaded review and the decision handlers follow from it. GlowWeek sorts
 * the rows into sections and passes every decision up to useGlowDecisions, which calls the
 * backend, clears the cached glow names and reloads the week. Ranks come from the loaded review
 * and aren't worked out here, so the reload after a decision is what shows the new order.
 */
import { useState } from 'react'
import { MdChevronLeft, MdChevronRight, MdDoneAll } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { formatDayKeyShort, formatTimeDayMonth } from '../core/formats.ts'
import { clearGlowNamesCache } from '../points/glowNames.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { GlowPhaseScope } from '../ui/effects/GlowPhaseScope.tsx'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { approveAllGlowRows, type GlowStatus, reviewGlowRow } from './adminCalls.ts'
import { AdminEmptyText, AdminRefreshButton, AdminSectionTitle, RowsCard } from './adminParts.tsx'
import styles from './GlowReview.module.css'
import { GlowReviewTile } from './GlowReviewTile.tsx'
import { addDays, glowPendingCountProvider, type GlowReviewRow, type GlowWeekReview, glowWeekReviewProvider, moveGlowWeek } from './glowWeek.ts'

/** Whose names glow this week: last week's ten best, once an administrator has looked at them. */
export function GlowReviewScreen() {
  const scope = useScope()
  /** The empty text is the active week. */
  const [week, setWeek] = useState('')
  // The week is part of the source's key, so moving to another week reads another source, and each
  // week has its own loading state.
  const review = useSource(glowWeekReviewProvider(week))
  const decisions = useGlowDecisions(week)
  // Serves the button, the page's own refresh and the retry after an error. The pending count is
  // started without waiting; the promise ends with the week's review, which is what the page
  // shows.
  async function refreshGlowReview() {
    void scope.refresh(glowPendingCountProvider)
    await scope.refresh(glowWeekReviewProvider(week))
  }
  return (
    <Page title="Tên phát sáng tuần" actions={<AdminRefreshButton onRefresh={refreshGlowReview} />} onRefresh={refreshGlowReview}>
      <GlowPhaseScope>
        <AsyncView value={{ ...review, retry: () => void refreshGlowReview() }} loading={<SkeletonList count={8} leadingSize={40} />}>
          {(shown) => <GlowWeek review={shown} decisions={decisions} onMove={(weeks) => setWeek(moveGlowWeek(shown, weeks))} />}
        </AsyncView>
      </GlowPhaseScope>
    </Page>
  )
}

/**
 * The three tests exclude each other and together cover every row, so nobody is listed twice or
 * lost. A row outside the top with effectiveRank 11 is a reserve; without a rank it counts as
 * removed or locked. A change to one test has to keep this true for the others.
 */
const sections: readonly { title: string; holds: (row: GlowReviewRow) => boolean }[] = [
  { title: 'Top 10', holds: ({ inTop }) => inTop },
  { title: 'Dự bị (vào top khi có người bị loại)', holds: ({ inTop, effectiveRank }) => !inTop && effectiveRank !== undefined },
  { title: 'Đã loại / bị khóa', holds: ({ inTop, effectiveRank }) => !inTop && effectiveRank === undefined },
]

interface GlowWeekProps {
  review: GlowWeekReview
  /**
   * Derived from the hook, so the props follow when its handlers change.
   */
  decisions: ReturnType<typeof useGlowDecisions>
  onMove: (weeks: number) => void
}

/**
 * isBusy is asked in two ways: with a user id to mark the row being decided, and without a key to
 * learn whether anything is running, so that the other rows can hold back too.
 */
function GlowWeek({ review, decisions: { decideGlowRow, approveAllPendingGlow, isBusy }, onMove }: GlowWeekProps) {
  const { isActive, rows } = review
  return (
    <Content>
      <GlowWeekCard review={review} isBusy={isBusy} onMove={onMove} onApproveAll={() => void approveAllPendingGlow(review)} />
      {rows.length === 0 && <AdminEmptyText>Tuần này không có ai có điểm (hoặc chưa chốt).</AdminEmptyText>}
      {sections.map(({ title, holds }) => {
        // A section without rows yields false, which React renders as nothing, so its title
        // disappears with it. The rows are keyed by user and status, so a decided row gets a fresh
        // tile.
        const shown = rows.filter(holds)
        return shown.length > 0 && (
          <section key={title}>
            <AdminSectionTitle>{title}</AdminSectionTitle>
            <RowsCard folds rows={shown} keyOf={({ userId, status }) => `${userId} ${status}`}>
              {(row) => (
                <GlowReviewTile
                  row={row} isActive={isActive} isDeciding={isBusy(row.userId)} isAnyBusy={isBusy()}
                  onDecide={(status) => void decideGlowRow(review, row, status)}
                />
              )}
            </RowsCard>
          </section>
        )
      })}
    </Content>
  )
}

/**
 * onMove takes a step in weeks, -1 or 1, and not a date; the screen works out the target from the
 * review being shown.
 */
interface GlowWeekCardProps {
  review: GlowWeekReview
  isBusy: (key?: string) => boolean
  onMove: (weeks: number) => void
  onApproveAll: () => void
}

/**
 * The start day counts as the first of seven, hence the 6: a week that starts on the 1st is shown
 * as 1st to 7th. Moving forward stops at the active week. The approve-all button shows itself busy
 * for its own key 'all' and is merely disabled while a single row is being decided.
 */
function GlowWeekCard({ review: { weekStart, isActive, glowFrom, glowUntil, pending }, isBusy, onMove, onApproveAll }: GlowWeekCardProps) {
  return (
    <Card>
      <div className={styles.week}>
        <IconButton icon={<MdChevronLeft />} label="Tuần trước" onClick={() => onMove(-1)} />
        <h2 className="title-medium">Xếp hạng tuần {formatDayKeyShort(weekStart)} – {formatDayKeyShort(addDays(weekStart, 6))}</h2>
        <IconButton icon={<MdChevronRight />} label="Tuần sau" disabled={isActive} onClick={() => onMove(1)} />
      </div>
      <p className={styles.hint}>
        {isActive
          ? `Tên sáng từ ${formatGlowTime(glowFrom)} tới ${formatGlowTime(glowUntil)}. Chưa duyệt thì chưa sáng. Loại 1 người thì người dưới dồn lên.`
          : 'Tuần cũ — chỉ xem, không duyệt được nữa.'}
      </p>
      {isActive && pending > 0 && (
        <Button icon={<MdDoneAll />} busy={isBusy('all')} disabled={isBusy() && !isBusy('all')} onClick={onApproveAll}>
          Duyệt tất cả còn chờ ({pending})
        </Button>
      )}
    </Card>
  )
}

/**
 * Either end of the glow period may be missing; a dash then keeps the sentence whole.
 */
const formatGlowTime = (time: Date | undefined): string => (time ? formatTimeDayMonth(time) : '—')

/**
 * Typed by GlowStatus, so adding a status without a text fails to compile. Pending is a decision
 * here as well: it takes back an earlier one.
 */
const doneTexts: Readonly<Record<GlowStatus, (name: string) => string>> = {
  approved: (name) => `Đã duyệt ${name}`,
  rejected: (name) => `Đã loại ${name} — người dưới dồn lên`,
  pending: (name) => `Đã bỏ quyết định với ${name}`,
}

/** One decision at a time, whatever week is shown meanwhile: each moves the others up or down. */
function useGlowDecisions(week: string) {
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()

  // The key names what is busy: a user id for one row, 'all' for the whole week. The steps are
  // awaited in order, so a failed call leaves the cache, the count and the list alone and shows no
  // success.
  const runGlowAction = (key: string, action: () => Promise<unknown>, success: string) => run(key, async () => {
    await action()
    // Cleared before the toast and the reload, so that names cached under the old decision aren't
    // kept after success is announced.
    await clearGlowNamesCache(scope)
    void scope.refresh(glowPendingCountProvider)
    showToast(success)
    // The week that was decided, also when another one is shown by now. Until it is there its rows offer the same again.
    await scope.refresh(glowWeekReviewProvider(week))
  })

  // The week comes from the review that holds the row and not from the hook's argument, which is
  // empty for the active week; the backend call gets the actual start day.
  async function decideGlowRow({ weekStart }: GlowWeekReview, { userId, displayName }: GlowReviewRow, status: GlowStatus) {
    // Rejecting alone asks first, since it moves other people up. For approving or taking back,
    // the left side is already true, so no dialog opens.
    const isSure = status !== 'rejected' || await dialogs.confirm({
      title: `Loại ${displayName}?`, cancelLabel: 'Thôi', confirmLabel: 'Loại',
      body: 'Người này sẽ không phát sáng tuần này; những người phía dưới dồn lên 1 hạng, người dự bị kế tiếp vào top 10 (vẫn phải duyệt mới sáng). Bỏ loại được.',
    })
    if (isSure) await runGlowAction(userId, () => reviewGlowRow(weekStart, userId, status), doneTexts[status](displayName))
  }

  // The count in the toast is the one shown on the button when it was pressed, not a number
  // returned by the backend.
  const approveAllPendingGlow = ({ weekStart, pending }: GlowWeekReview) =>
    runGlowAction('all', () => approveAllGlowRows(weekStart), `Đã duyệt ${pending} người`)

  // isBusy is handed out as a function, not as a boolean, because the rows and the approve-all
  // button ask about different keys.
  return { decideGlowRow, approveAllPendingGlow, isBusy }
}
