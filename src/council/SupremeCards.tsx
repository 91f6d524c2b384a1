/*
 * Draws a Supreme Council appeal as a list entry, a summary, a ballot and a final result. The
 * components get the appeal as a prop and load nothing themselves; the ballot passes a choice up
 * through onVote and leaves the sending to its caller. A side is a boolean throughout, true for
 * the owner's, and supremeSideLabel turns it into words for the case at hand. One helper picks the
 * state colour for the list, the summary and the result, so that they agree.
 */
import {
  MdAccountBalance, MdAddCircle, MdCheck, MdChevronRight, MdContentCopy, MdGavel, MdHourglassEmpty, MdRemoveCircle, MdVisibility,
} from 'react-icons/md'
import { formatDayKeyShort, formatTimeDayMonth } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { QuotaGateLine } from '../quota/QuotaNotices.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { Divider } from '../ui/controls/Divider.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { NoteLine } from '../ui/controls/NoteLine.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { type Translate, useText } from '../ui/strings.ts'
import { caseColors, councilClosingCountdown } from './caseStatus.tsx'
import { SideButtons } from './SideButtons.tsx'
import styles from './SupremeCards.module.css'
import {
  isOwnerDisputeCase, type SupremeCase, type SupremeCaseDetail, supremeOutcomeLabel, supremeSideLabel, type SupremeVote,
} from './supremeCase.ts'

/**
 * Votes cast over the votes that close the case: 3 cast with 7 needed gives "3/7". The list, the
 * summary and the ballot share it so that they show the same count in the same form.
 */
const votesOf = ({ votesTotal, votesToClose }: SupremeCase): string => `${votesTotal}/${votesToClose}`

/**
 * An open case is gold whatever its outcome field holds. A closed one that was neither overturned
 * nor upheld is muted. appealState in SupremeAppealCard uses the same colours for the same states,
 * so change both together.
 */
function supremeOutcomeColour({ isOpen, outcome }: SupremeCase): string {
  if (isOpen) return 'var(--gold-text)'
  return outcome === 'overturned' ? caseColors.alert : outcome === 'upheld' ? caseColors.primary : caseColors.muted
}

/**
 * The ballot and the lines of cast votes both take the owner's icon from here, so that side looks
 * the same before and after the case closes.
 */
const ownerSideIcon = (appeal: SupremeCase) => (isOwnerDisputeCase(appeal) ? <MdGavel /> : <MdContentCopy />)

/** An appeal in the list. */
export function SupremeCaseListCard({ appeal }: { appeal: SupremeCase }) {
  const t = useText()
  const { go } = useNavigation()
  const { id, appName, appellantName, isOpen, closesAt } = appeal
  // The countdown while the case is open, the outcome once it is closed. An open case without a
  // closing time gives undefined, and the subtitle then ends after the voter count instead of with
  // a loose separator.
  const state = isOpen ? closesAt && councilClosingCountdown(t, closesAt) : supremeOutcomeLabel(t, appeal)
  const filed = t(`${appellantName} kiện · ${votesOf(appeal)} người`, `${appellantName} appealed · ${votesOf(appeal)} voters`)
  return (
    <Card flush>
      <ListTile
        icon={<MdAccountBalance color={supremeOutcomeColour(appeal)} />} title={<span className="two-lines">{appName}</span>}
        subtitle={state === undefined ? filed : `${filed} · ${state}`} trailing={<MdChevronRight />}
        onClick={() => go(pathTo('/supreme/:id', { id }))}
      />
    </Card>
  )
}

/** What was decided first, and who doesn't accept it. */
export function SupremeCaseSummaryCard({ appeal }: { appeal: SupremeCase }) {
  const t = useText()
  const { appName, missionTitle, testerName, day, isOpen, closesAt, appellantName, reason } = appeal
  const color = supremeOutcomeColour(appeal)
  // Missing or empty parts are dropped before the join, so no doubled separators appear: without a
  // tester name, the mission and the day are joined by a single " · ".
  const about = [missionTitle, testerName, day && formatDayKeyShort(day)].filter((part) => part).join(' · ')
  // Turns the verdict string into the side boolean; whatever isn't 'duplicate' reads as the
  // tester's side.
  const verdict = supremeSideLabel(t, appeal, appeal.firstVerdict === 'duplicate')
  // These are the votes of the first Council, owner's side first, so 4 against 2 reads as 4 with
  // the owner's label, then 2 with the tester's. The votes on the appeal itself come from votesOf
  // and show just while it is open.
  const tallies = `${appeal.firstVotesDup} ${supremeSideLabel(t, appeal, true)} / ${appeal.firstVotesOk} ${supremeSideLabel(t, appeal, false)}`
  const role = appellantRoleLabel(t, appeal)
  return (
    <Card className={styles.card}>
      <div className={styles.head}>
        <MdAccountBalance size={24} color={color} />
        <div className={styles.names}>
          <h2 className="title-medium two-lines">{appName}</h2>
          <p className="body-small muted">{about}</p>
        </div>
        <b className="label-medium" style={{ color }}>{supremeOutcomeLabel(t, appeal)}</b>
      </div>
      <p>{t(`Hội đồng kết luận "${verdict}" · ${tallies}`, `Council verdict "${verdict}" · ${tallies}`)}</p>
      {isOpen && (
        <p className="muted">
          {t(`${votesOf(appeal)} người · `, `${votesOf(appeal)} voters · `)}{closesAt && councilClosingCountdown(t, closesAt)}
        </p>
      )}
      <Divider />
      <p>{t(`${appellantName} kiện (${role})`, `${appellantName} appealed (${role})`)}</p>
      <h3 className="label-medium muted">{t('Lý do người kiện', "Appellant's reason")}</h3>
      <p className={styles.reason}>{reason}</p>
    </Card>
  )
}

/**
 * A role that is neither defendant nor plaintiff, a missing one included, is worded as a juror of
 * the losing side.
 */
function appellantRoleLabel(t: Translate, { appellantRole }: SupremeCase): string {
  if (appellantRole === 'defendant') return t('bị cáo', 'defendant')
  return appellantRole === 'plaintiff' ? t('nguyên cáo', 'plaintiff') : t('người phán xử phe thua', 'losing-side juror')
}

interface SupremeBallotProps {
  appeal: SupremeCase
  /**
   * Passed on to the side buttons; the case screen sets it while a vote is being sent.
   */
  busy: boolean
  /** True is the owner's side. */
  onVote: (duplicate: boolean) => void
}

/** An open appeal: to judge, or why not. */
export function SupremeBallot({ appeal, busy, onVote }: SupremeBallotProps) {
  const t = useText()
  const { canVote, isAppellant, deposit, myVote, winPoints, losePoints, tiePoints } = appeal
  const votes = votesOf(appeal)
  // Without the right to vote, the appellant is told that the appeal is waiting and how much is
  // staked, whatever voteBlock says. Anyone else gets the reason that goes with voteBlock.
  if (!canVote) {
    return isAppellant
      ? (
        <NoteLine icon={<MdHourglassEmpty />} color="var(--gold-text)">
          {t(
            `Đơn của bạn đang chờ Tối cao xử · ${votes} người. Cọc ${deposit} điểm.`,
            `Your appeal is waiting for the Supreme Council · ${votes} voters. Stake: ${deposit} points.`,
          )}
        </NoteLine>
      )
      : <NoteLine icon={<MdVisibility />} color={caseColors.muted}>{supremeVoteBlockText(t, appeal)}</NoteLine>
  }
  // Compared with undefined because false is a real vote, the one for the tester's side; a plain
  // truth test would treat that member as not having voted. The result is the label of the chosen
  // side, or false when there is no vote yet.
  const side = myVote !== undefined && supremeSideLabel(t, appeal, myVote)
  // The minus signs belong to the text, so losePoints and tiePoints are expected as positive
  // amounts: 2 reads as "−2", while −2 would show two signs.
  return (
    <Card className={styles.card}>
      <QuotaGateLine action="council" />
      <p>
        {side
          ? t(`Bạn đã bỏ phiếu "${side}" · ${votes} người. Đổi phiếu được.`, `You voted "${side}" · ${votes} voters. You can change it.`)
          : t(`Bạn xử lại vụ này ra sao? ${votes} người.`, `How do you rule on this case? ${votes} voters.`)}
      </p>
      <p className="body-small muted">
        {t(`Thắng +${winPoints} · Thua −${losePoints} · Hòa −${tiePoints}`, `Win +${winPoints} · Lose −${losePoints} · Tie −${tiePoints}`)}
      </p>
      <SideButtons
        ownerLabel={supremeSideLabel(t, appeal, true)} ownerIcon={ownerSideIcon(appeal)} testerLabel={supremeSideLabel(t, appeal, false)}
        chosen={myVote} busy={busy} onChoose={onVote}
      />
    </Card>
  )
}

/**
 * Puts the reason code into words. A code without a case of its own, or none at all, ends in the
 * general view-only line, so a new code still shows something but needs a case here to be
 * explained.
 */
function supremeVoteBlockText(t: Translate, { voteBlock }: SupremeCase): string {
  switch (voteBlock) {
    case 'related':
      return t('Bạn có liên quan tới vụ gốc nên không xử vụ này được.', 'You are involved in the original case, so you cannot judge this one.')
    case 'same_device':
      return t(
        'Bạn dùng cùng máy với người liên quan tới vụ gốc nên không xử vụ này được.',
        'You share a device with someone involved in the original case, so you cannot judge this one.',
      )
    case 'admin': return t('Admin không bỏ phiếu ở Hội đồng Tối cao.', 'Admins do not vote at the Supreme Council.')
    case 'locked':
      return t(
        'Tài khoản đang bị khóa vì đủ cảnh báo — chưa xử vụ Tối cao được.',
        'Your account is locked for strikes — you cannot judge Supreme cases yet.',
      )
    case 'rules': return t('Hãy hoàn thành onboarding bước 1 trước.', 'Finish onboarding step 1 first.')
    case 'expired': return t('Vụ này đã hết giờ bỏ phiếu, đang chờ đóng.', 'Voting time is over; the case is about to close.')
    default: return t('Bạn không xử vụ này được (chỉ xem).', 'You cannot judge this case (view only).')
  }
}

/** How an appeal ended. */
export function SupremeVerdictCard({ appeal }: { appeal: SupremeCaseDetail }) {
  const t = useText()
  // The defaults stand in for undefined fields: absent tallies read as 0, and absent points count
  // as 0, which shows neither the gain nor the loss line.
  const { verdict, votesDup = 0, votesOk = 0, closedBy, closedAt, myPoints = 0, votes } = appeal
  // False when there is no verdict, which leaves out the "Final verdict" line. Otherwise whatever
  // isn't 'duplicate' is shown as the tester's side, as in the summary.
  const final = verdict !== undefined && supremeSideLabel(t, appeal, verdict === 'duplicate')
  const tallies = `${votesDup} ${supremeSideLabel(t, appeal, true)} / ${votesOk} ${supremeSideLabel(t, appeal, false)}`
  const time = closedAt && formatTimeDayMonth(closedAt)
  // For a loss the text writes its own minus and the number is negated first: myPoints of −3 gives
  // −(−3) = 3 and reads as "−3". The remark about Council rank appears just when closedBy is
  // 'rank', to explain a decision that the equal tallies beside it can't.
  return (
    <Card className={styles.card}>
      <h2 className="title-medium" style={{ color: supremeOutcomeColour(appeal) }}>{supremeOutcomeLabel(t, appeal)}</h2>
      {final && <p>{t(`Kết luận cuối: ${final}`, `Final verdict: ${final}`)}</p>}
      <p className="muted">
        {t(`Tối cao: ${tallies}`, `Supreme Council: ${tallies}`)}
        {closedBy === 'rank' && t(' Ngang phiếu — xử theo hạng Hội đồng.', ' Equal votes — decided by Council rank.')}
      </p>
      {time !== undefined && <p className="muted">{t(`Đóng lúc ${time}`, `Closed at ${time}`)}</p>}
      {myPoints > 0 && (
        <NoteLine icon={<MdAddCircle />} color={caseColors.primary}>{t(`Bạn +${myPoints} điểm ở vụ này`, `You +${myPoints} points in this case`)}</NoteLine>
      )}
      {myPoints < 0 && (
        <NoteLine icon={<MdRemoveCircle />} color={caseColors.alert}>{t(`Bạn −${-myPoints} điểm ở vụ này`, `You −${-myPoints} points in this case`)}</NoteLine>
      )}
      {votes.length > 0 && <h3 className="title-small">{t(`Phiếu Tối cao (${votes.length})`, `Supreme votes (${votes.length})`)}</h3>}
      {votes.map((vote, index) => (
        // Voters have no identity here but their place.
        // oxlint-disable-next-line react/no-array-index-key
        <SupremeVoteLine key={index} appeal={appeal} vote={vote} />
      ))}
    </Card>
  )
}

/**
 * The icon's colour tells the side, and the colour of the label tells whether the vote was right.
 * correct has three states: undefined shows no mark, true a tick, false a cross. It is compared
 * with false so that an unmarked vote stays muted instead of looking wrong.
 */
function SupremeVoteLine({ appeal, vote: { voterName, duplicate, correct, rank } }: { appeal: SupremeCase; vote: SupremeVote }) {
  const t = useText()
  const { alert, primary, muted } = caseColors
  return (
    <div className={styles.vote}>
      <span style={{ color: duplicate ? alert : primary }}>{duplicate ? ownerSideIcon(appeal) : <MdCheck />}</span>
      <span className="two-lines">{voterName} · {rank === undefined ? t('chưa có hạng', 'unranked') : t(`hạng ${rank}`, `rank ${rank}`)}</span>
      <span className="body-small" style={{ color: correct === false ? alert : muted }}>
        {supremeSideLabel(t, appeal, duplicate)}{correct === undefined ? '' : correct ? ' ✓' : ' ✗'}
      </span>
    </div>
  )
}
