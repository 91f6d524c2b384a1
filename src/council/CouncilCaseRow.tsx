/*
 * Draws one council case as a card that opens the case when tapped. Whether the case is still
 * undecided steers most of the layout: it picks between a voting bar and final tallies, dims
 * settled cases, and decides if the last line may reveal a win or loss. The wording helpers pick
 * their text by testing the case's kind in a fixed order. Nothing is fetched or stored here; all
 * of it is derived from the case passed in.
 */
import { clsx } from 'clsx'
import type { CSSProperties, ReactElement, ReactNode } from 'react'
import { MdAndroid, MdChevronRight, MdEmojiEvents, MdGavel, MdRemoveCircle, MdSchedule, MdStars, MdTrendingDown } from 'react-icons/md'
import { formatDayKeyShort, formatTimeDayMonth } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { Card } from '../ui/controls/Card.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { SmallIconLabel } from '../ui/controls/NoteLine.tsx'
import { SizedImage } from '../ui/controls/SizedImage.tsx'
import { Tooltip } from '../ui/controls/Tooltip.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { type Translate, useText } from '../ui/strings.ts'
import {
  caseColors, councilCaseKindIcon, councilCaseKindLabel, councilCaseWhoLabel, councilClosingCountdown, councilKindColour,
  describeCouncilCaseStatus, isClosingSoon,
} from './caseStatus.tsx'
import { type CouncilCase, councilOutcomeText, isAwaitingAdmin, isOwnerRejection, isTieCase, sideLabel } from './councilCase.ts'
import styles from './CouncilCaseRow.module.css'

interface CouncilCaseRowProps {
  case: CouncilCase
  /** Of the whole list, to page through. */
  caseIds: readonly string[]
  /** Among the cases that wait for the user's vote. */
  compact?: boolean
  /** An administrator's, to close it on the votes cast so far. */
  onCloseNow?: () => void
  /**
   * Has an effect only together with onCloseNow, because it is handed to that button and nothing
   * else.
   */
  busy?: boolean
}

/** A case in one of the board's lists. */
export function CouncilCaseRow({ case: each, caseIds, compact = false, onCloseNow, busy = false }: CouncilCaseRowProps) {
  const t = useText()
  // The id list goes along with the path when the card is tapped, so the opened case can be paged
  // through in the order of this list.
  const { push } = useNavigation()
  // A case waiting for an administrator counts as active although its voting is over. It therefore
  // stays undimmed and MyPart keeps quiet about winning or losing, yet it shows tallies instead of
  // the progress bar, which needs an open case that is not waiting.
  const isActive = each.isOpen || isAwaitingAdmin(each)
  // Used only when the right-hand slot is free: the close button comes first, then the chevron of
  // a compact row, and the status pill is what remains.
  const status = describeCouncilCaseStatus(t, each)
  return (
    <Card
      className={clsx(styles.row, !isActive && styles.over)} style={{ '--kind': councilKindColour(each) } as CSSProperties}
      onClick={() => void push(pathTo('/council/:id', { id: each.id }), caseIds)}
    >
      <div className={styles.head}>
        <SizedImage address={each.appIcon} size={40} fallback={<span className={styles.android}><MdAndroid /></span>} />
        <div className={styles.names}>
          <b className="title-small two-lines">{each.appName}</b>
          <p className="body-small two-lines">
            <span className={styles.kind}>{councilCaseKindIcon(each)}{councilCaseKindLabel(t, each)}</span> · {councilCaseWhoLabel(t, each)}
          </p>
        </div>
        {onCloseNow
          ? <IconButton icon={<MdGavel />} label={t('Đóng ngay (admin)', 'Close now (admin)')} busy={busy} onClick={onCloseNow} />
          : compact ? <MdChevronRight className="muted" size={22} />
          : <CouncilStatusPill label={status.label} icon={status.icon} color={status.color} />}
      </div>
      <p className={`body-small muted ${styles.detail}`}>{detailText(t, each)}</p>
      {each.isOpen && !isAwaitingAdmin(each)
        ? <VotesProgress case={each} />
        : <p className="body-small muted">{talliesText(t, each)}</p>}
      {compact ? <Stakes case={each} /> : <MyPart case={each} isActive={isActive} />}
    </Card>
  )
}

interface CouncilStatusPillProps {
  label: string
  color: string
  icon?: ReactElement
  /**
   * Set by MyPart for settled results; the pill in the card's head leaves it off.
   */
  filled?: boolean
}

const CouncilStatusPill = ({ label, color, icon, filled = false }: CouncilStatusPillProps) => (
  <span className={clsx(styles.pill, filled && styles.filled)} style={{ color }}>{icon}<span className="two-lines">{label}</span></span>
)

/**
 * Tests run from the specific to the general. Mission and production cases return first, then
 * owner rejections, so the last line can assume a report whose pictures resemble earlier ones and
 * can quote a similarity.
 */
function detailText(t: Translate, each: CouncilCase): string {
  const day = formatDayKeyShort(each.day)
  if (each.kind === 'mission') {
    return t(`Ngày ${day} · nhiệm vụ ${each.missionTitle ?? ''}`, `${day} · mission ${each.missionTitle ?? ''}`)
  }
  if (each.kind === 'production') {
    return t(`${day} · ảnh Google xác nhận đủ điều kiện production`, `${day} · Google production-access screenshot`)
  }
  if (isOwnerRejection(each)) {
    // The || matters: a reason made only of spaces trims down to nothing and must also give way to
    // the placeholder, which ?? would not do.
    const reason = each.ownerRejectReason?.trim() || t('(không ghi lý do)', '(no reason given)')
    return t(`${day} · chủ app từ chối: ${reason}`, `${day} · owner rejected: ${reason}`)
  }
  const ref = each.refDay === undefined ? t('trước', 'earlier') : formatDayKeyShort(each.refDay)
  return t(`${day} · giống ${each.similarity}% ảnh ${ref}`, `${day} · ${each.similarity}% similar to image from ${ref}`)
}

/**
 * The same two counters carry different meanings by kind. votesDup is "disagree" for production,
 * the owner's side for an owner rejection and "duplicate" otherwise; votesOk is the opposite side
 * each time. With votesDup 4 and votesOk 1, a rejection reads "4 owner / 1 tester" and a suspected
 * duplicate "4 duplicate / 1 not".
 */
function talliesText(t: Translate, each: CouncilCase): string {
  const { votesDup: dup = 0, votesOk: ok = 0 } = each
  // Has to come before the outcome is worded, since a case handed to an administrator gets the
  // agree and disagree counts whatever its kind, with no verdict beside them.
  if (isAwaitingAdmin(each)) return t(`${ok} đồng ý / ${dup} không · đã chuyển admin`, `${ok} agree / ${dup} disagree · sent to admin`)
  const outcome = councilOutcomeText(t, each)
  if (each.kind === 'production') return t(`${ok} đồng ý / ${dup} không · ${outcome}`, `${ok} agree / ${dup} disagree · ${outcome}`)
  if (isOwnerRejection(each)) return t(`${dup} chủ app / ${ok} tester · ${outcome}`, `${dup} owner / ${ok} tester · ${outcome}`)
  return t(`${dup} trùng / ${ok} không · ${outcome}`, `${dup} duplicate / ${ok} not · ${outcome}`)
}

/**
 * The countdown appears only when closesAt is set; its tooltip gives the exact time.
 */
function VotesProgress({ case: { votesTotal, votesToClose, closesAt } }: { case: CouncilCase }) {
  const t = useText()
  // Kept between 0 and 1 for the bar's width. 3 votes of 5 give 0.6, so 60%; 7 of 5 are capped at
  // 100%. A target below 1 gives an empty bar and avoids dividing by zero, while the text beside
  // it still shows the real numbers.
  const share = votesToClose < 1 ? 0 : Math.min(1, votesTotal / votesToClose)
  return (
    <div className={styles.progress}>
      <span aria-hidden className={styles.bar}><span style={{ width: `${100 * share}%` }} /></span>
      <span className={styles.fact}>{t(`${votesTotal}/${votesToClose} người`, `${votesTotal}/${votesToClose} voters`)}</span>
      {closesAt && (
        <Tooltip text={formatTimeDayMonth(closesAt)}>
          <span className={clsx(styles.countdown, isClosingSoon(closesAt) && styles.urgent)}>
            <MdSchedule size={14} />{councilClosingCountdown(t, closesAt)}
          </span>
        </Tooltip>
      )}
    </div>
  )
}

/**
 * Takes the place of MyPart in compact rows, where the user has yet to vote. The minus signs are
 * part of the text, so penalties are expected as positive amounts: a wrongPenalty of 2 reads "−2".
 */
function Stakes({ case: { winBonus, wrongPenalty, tiePenalty } }: { case: CouncilCase }) {
  const t = useText()
  return (
    <ThirdLine>
      <SmallIconLabel icon={<MdStars />} color={caseColors.muted}>
        {t(`Thắng +${winBonus} · Thua −${wrongPenalty} · Hòa −${tiePenalty}`, `Win +${winBonus} · Lose −${wrongPenalty} · Tie −${tiePenalty}`)}
      </SmallIconLabel>
    </ThirdLine>
  )
}

/** What the user chose, and what became of it. */
function MyPart({ case: each, isActive }: { case: CouncilCase; isActive: boolean }) {
  const t = useText()
  const { myVote, myVoteCorrect, winBonus, wrongPenalty, tiePenalty } = each
  // Compared with undefined rather than tested for truth, so that a vote stored as false still
  // counts as a vote.
  if (myVote === undefined) return null
  const isTie = isTieCase(each)
  // Until there is a result to tell, only the chosen side is shown. A tie is let through without
  // myVoteCorrect, because nobody is right or wrong in it.
  if (isActive || (!isTie && myVoteCorrect === undefined)) {
    const side = sideLabel(t, each, myVote)
    return <ThirdLine><span className={styles.fact}>{t(`Bạn chọn: ${side}`, `Your vote: ${side}`)}</span></ThirdLine>
  }
  // From here the case is settled. The tie is tested first below; after it myVoteCorrect is known
  // to be defined, so a falsy value really means a lost vote and not a missing answer.
  const { muted, won, alert } = caseColors
  return (
    <ThirdLine>
      {isTie ? <CouncilStatusPill filled label={t(`Hòa −${tiePenalty}`, `Tie −${tiePenalty}`)} color={muted} icon={<MdRemoveCircle />} />
        : myVoteCorrect ? <CouncilStatusPill filled label={t(`Bạn thắng +${winBonus}`, `You won +${winBonus}`)} color={won} icon={<MdEmojiEvents />} />
        : <CouncilStatusPill filled label={t(`Bạn thua −${wrongPenalty}`, `You lost −${wrongPenalty}`)} color={alert} icon={<MdTrendingDown />} />}
    </ThirdLine>
  )
}

const ThirdLine = ({ children }: { children: ReactNode }) => <div className={styles.third}>{children}</div>
