/*
 * Builds the two lists of the council board, the cases still to judge and those being followed.
 * Both flatten their headers and cases into a single array of rows for lazy rendering, and leave
 * the look of a case to a row maker supplied by the caller. That maker is first given the ids of
 * the whole list, so every row knows what it can be paged with. A shared wrapper handles loading
 * and errors before either list is shown.
 */
import { isValidElement, type ReactElement, type ReactNode } from 'react'
import { MdInfoOutline, MdOutlineGavel, MdSmartToy, MdTaskAlt } from 'react-icons/md'
import type { AsyncValue } from '../backend/source.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { EmptyStateView } from '../ui/controls/EmptyStateView.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { LazyRows } from '../ui/controls/LazyRows.tsx'
import { Content } from '../ui/controls/Page.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { useText } from '../ui/strings.ts'
import { groupByCaseKind } from './caseBuckets.ts'
import { councilCaseKindLabel, councilKindColour } from './caseStatus.tsx'
import type { CouncilCase } from './councilCase.ts'
import styles from './CouncilLists.module.css'

/** Makes the rows of a list whose cases can be paged through. */
type RowIn = (caseIds: readonly string[], compact?: boolean) => (each: CouncilCase) => ReactElement

/** Cases between the headers of their groups. */
const Rows = ({ rows }: { rows: readonly (ReactElement | false | undefined)[] }) => (
  <LazyRows items={rows.filter((row) => isValidElement(row))} rowHeight={150}>{(row) => row}</LazyRows>
)

/**
 * The loaded value is used only to decide what state to show. The children do not receive it from
 * here, so the caller must build them from the same data.
 */
interface CaseListProps {
  cases: AsyncValue<readonly CouncilCase[]>
  onRetry: () => Promise<void>
  children: ReactNode
}

/**
 * The children are put on the page only once the value has loaded; until then a skeleton of four
 * rows stands in. The retry replaces whatever the value itself carried.
 */
export const CaseList = ({ cases, onRetry, children }: CaseListProps) => (
  <AsyncView value={{ ...cases, retry: () => void onRetry() }} loading={<SkeletonList count={4} leadingSize={40} />}>
    {() => <Content>{children}</Content>}
  </AsyncView>
)

interface ToJudgeListProps {
  cases: readonly CouncilCase[]
  rowIn: RowIn
  /** Where there is something to follow. */
  onFollow?: () => void
}

/**
 * The array may hold false or undefined where a banner or header is not wanted, and Rows filters
 * those out. Five cases in two kinds, 3 and 2, make 8 rows: the banner, two headers and the cases.
 * Three cases of one kind make 4, because a single group needs no header. Header keys are built
 * from the kind's colour, so two groups must not share a colour.
 */
export function ToJudgeList({ cases, rowIn, onFollow }: ToJudgeListProps) {
  const t = useText()
  const groups = groupByCaseKind(cases)
  // The paging order is that of the cases as passed in, taken before grouping. The true asks for
  // compact rows.
  const rowOf = rowIn(cases.map(({ id }) => id), true)
  return (
    <>
      <Rows
        rows={[
          cases.length > 0 && <AiTrapWarningBanner key="warning" />,
          ...groups.flatMap((group) => [
            groups.length > 1 && group[0] && (
              <CouncilKindGroupHeader
                key={`of ${councilKindColour(group[0])}`} label={councilCaseKindLabel(t, group[0])} count={group.length}
                color={councilKindColour(group[0])}
              />
            ),
            ...group.map(rowOf),
          ]),
        ]}
      />
      {cases.length === 0 && (
        <EmptyStateView
          scrollable icon={<MdTaskAlt />}
          title={t('Bạn đã phán xét hết rồi 🎉', 'You’re all caught up 🎉')}
          subtitle={t('Có vụ mới sẽ báo cho bạn nha.', 'We’ll notify you when a new case comes in.')}
          actionLabel={t('Xem vụ đang theo dõi', 'See cases you follow')} onAction={onFollow}
        />
      )}
    </>
  )
}

interface FollowingListProps {
  /**
   * Must not overlap with concluded: a case in both would be counted twice and appear under both
   * headers.
   */
  awaiting: readonly CouncilCase[]
  /**
   * The header calls these the last 72 hours, but nothing is filtered by time here, so the caller
   * has to pass only cases from that period.
   */
  concluded: readonly CouncilCase[]
  rowIn: RowIn
}

export function FollowingList({ awaiting, concluded, rowIn }: FollowingListProps) {
  const t = useText()
  // The ids are joined in the order in which the rows appear, so paging runs on from the last
  // awaiting case into the first concluded one. With 2 awaiting and 3 concluded, that is 5 ids
  // and, with both headers, 7 rows.
  const rowOf = rowIn([...awaiting, ...concluded].map(({ id }) => id))
  if (awaiting.length + concluded.length === 0) {
    return (
      <EmptyStateView
        scrollable icon={<MdOutlineGavel />} title={t('Không có case nào liên quan tới bạn', 'No cases involving you')}
      />
    )
  }
  return (
    <Rows
      rows={[
        awaiting.length > 0 && (
          <CouncilKindGroupHeader key="awaiting" label={t('Đang chờ kết quả', 'Awaiting result')} count={awaiting.length} />
        ),
        ...awaiting.map(rowOf),
        concluded.length > 0 && (
          <CouncilKindGroupHeader key="concluded" label={t('Đã kết luận · 72 giờ qua', 'Concluded · last 72 hours')} count={concluded.length} />
        ),
        ...concluded.map(rowOf),
      ]}
    />
  )
}

/**
 * Without a color the inline style sets nothing and the stylesheet decides, as for the two headers
 * of the following list.
 */
export const CouncilKindGroupHeader = ({ label, count, color }: { label: string; count: number; color?: string }) => (
  <h2 className={styles.header} style={{ color }}>{label} ({count})</h2>
)

function AiTrapWarningBanner() {
  const t = useText()
  // This is the app's own dialog and hides the browser's global alert inside the function. Its
  // promise is dropped, as nothing depends on the dialog being closed.
  const { alert } = useDialogs()
  return (
    <div className={styles.warning}>
      <MdSmartToy />
      <span>{t('Hãy cẩn thận sẽ có trường hợp hình AI gài bẫy', 'Watch out — some screenshots are AI traps')}</span>
      <IconButton
        icon={<MdInfoOutline />} label={t('AI gài bẫy', 'AI traps')}
        onClick={() => void alert({
          body: t(
            'Hãy xem kỹ — có vụ là do AI gài bẫy, xử theo đáp án đúng chứ không theo đa số.',
            'Look carefully — some cases are AI traps, judged by the true answer rather than the majority.',
          ),
          confirmLabel: t('Đóng', 'Close'),
        })}
      />
    </div>
  )
}
