/*
 * Draws the cards of one council case: its subject, then either the decided result or the notice
 * that it went to the admin, each of the latter two followed by the votes. Everything comes in
 * through props and nothing is changed here; the only actions are links to the app's page. Both
 * closing cards hand their case and votes to the same list, which draws one line per vote. The
 * verdict "duplicate" doubles as the refusal of a production screenshot, so icons, notes and
 * buttons depend on the case's kind as well as on the verdict.
 */
import type { ReactElement } from 'react'
import { MdCancel, MdCheck, MdCheckCircle, MdClose, MdComment, MdContentCopy, MdSmartToy, MdUpload } from 'react-icons/md'
import { formatDayKeyShort, formatTimeDayMonth } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { NoteLine } from '../ui/controls/NoteLine.tsx'
import { Avatar } from '../ui/controls/ProfileAvatar.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { type Translate, useText } from '../ui/strings.ts'
import styles from './CaseCards.module.css'
import { caseColors, councilCaseWhoLabel, describeCouncilCaseStatus } from './caseStatus.tsx'
import { type CouncilCase, type CouncilVote, councilOutcomeText, isTieCase, missionRewardText, sideLabel } from './councilCase.ts'
import { councilLineText } from './councilLine.ts'
import { resultText } from './resultTexts.ts'

/** What is judged, and by whom. */
export function CouncilCaseHeaderCard({ case: each, refAppName }: { case: CouncilCase; refAppName: string | undefined }) {
  const t = useText()
  const { push } = useNavigation()
  const status = describeCouncilCaseStatus(t, each)
  // The comparison with undefined matters: an answer of false is an answer, too, and must get its
  // label. Without an answer the value is false, which hides the note below.
  const side = each.trapAnswer !== undefined && sideLabel(t, each, each.trapAnswer)
  return (
    <Card>
      <div className={styles.head}>
        <Avatar address={each.testerAvatar} name={each.testerName} radius={20} />
        <h2 className="title-medium">{councilCaseWhoLabel(t, each)}</h2>
        <button type="button" className={`pressable accent ${styles.subject}`} onClick={() => void push(pathTo('/apps/:id', { id: each.appId }))}>
          {subjectText(t, each)}
        </button>
        <span className={styles.status} style={{ color: status.color }}>{status.icon}{status.label}</span>
      </div>
      <p className={`muted ${styles.council}`}>{councilLineText(t, each, refAppName)}</p>
      {each.isOpen && each.isTrap && side && (
        <NoteLine icon={<MdSmartToy />} color={caseColors.accent}>
          {t(
            `Admin: case AI gài bẫy (người chơi không biết khi đang mở) — đáp án "${side}".`,
            `Admin: AI trap case (hidden from players while open) — answer "${side}".`,
          )}
        </NoteLine>
      )}
    </Card>
  )
}

/**
 * Names the subject by kind. The first two kinds return early, so the day, streak and points at
 * the end are read only for the remaining ones.
 */
function subjectText(t: Translate, each: CouncilCase): string {
  // A mission without a title leaves a gap in the sentence instead of the word "undefined".
  const { kind, appName, day, missionTitle = '', reportStreakDay, reportPoints } = each
  if (kind === 'production') return t(`${appName} · ảnh đủ điều kiện production`, `${appName} · production-access screenshot`)
  if (kind === 'mission') {
    // Both languages are written out before one is chosen, so each passes its own word for points
    // to the reward text.
    return t(
      `${appName} · nhiệm vụ ${missionTitle} · thưởng ${missionRewardText(each, 'điểm')}`,
      `${appName} · mission ${missionTitle} · ${missionRewardText(each, 'points')}`,
    )
  }
  // For a streak of 5 days worth 10 points the English line ends in "streak day 5 · +10".
  const date = formatDayKeyShort(day)
  return t(
    `${appName} · ${date} · ngày ${reportStreakDay} liên tục · +${reportPoints}`,
    `${appName} · ${date} · streak day ${reportStreakDay} · +${reportPoints}`,
  )
}

/**
 * The votes are shown in the order in which they arrive; nothing here sorts them.
 */
interface DecidedProps {
  case: CouncilCase
  votes: readonly CouncilVote[]
}

/**
 * Shows a closed case from the viewer's side: the outcome, then the notes that apply, then the
 * votes. Each note has its own condition, so several can appear together, such as a trap's answer
 * along with the points won.
 */
export function CouncilResultCard({ case: each, votes }: DecidedProps) {
  const t = useText()
  const { push } = useNavigation()
  const { alert, muted, primary } = caseColors
  const { verdict, closedAt, isTrap, trapAnswer, myVoteCorrect, winBonus, wrongPenalty, proofStatus } = each
  // The order decides: "duplicate" is tested first and takes the alert colour whatever the tie
  // check says; a void or tied case is muted, and what remains gets the primary colour.
  const color = verdict === 'duplicate' ? alert : verdict === 'void' || isTieCase(each) ? muted : primary
  const time = closedAt && formatTimeDayMonth(closedAt)
  const side = trapAnswer !== undefined && sideLabel(t, each, trapAnswer)
  // For a production screenshot "duplicate" means refused. The admin's reason and the button for
  // another screenshot both hang on this.
  const isRefusedProof = each.kind === 'production' && verdict === 'duplicate'
  // A reason of blanks only becomes an empty text, which counts as none.
  const note = each.proofNote?.trim()
  // Another screenshot is offered only to the case's owner, and not while the proof is pending or
  // already approved. The viewer's own vote has three states: true shows the bonus, false the
  // penalty, and undefined neither, which is why both are compared explicitly.
  return (
    <Card className={styles.result}>
      <h2 className="title-medium" style={{ color }}>{councilOutcomeText(t, each)}</h2>
      <p className="muted">{resultText(t, each)}</p>
      {time !== undefined && <p className="muted">{t(`Đóng lúc ${time}`, `Closed at ${time}`)}</p>}
      {isTrap && side && (
        <NoteLine icon={<MdSmartToy />} color={alert}>
          {t(`Đây là case AI gài bẫy — đáp án đúng: "${side}".`, `This was an AI trap case — correct answer: "${side}".`)}
        </NoteLine>
      )}
      {isRefusedProof && note && (
        <NoteLine icon={<MdComment />} color={alert}>{t(`Lý do admin: ${note}`, `Admin’s reason: ${note}`)}</NoteLine>
      )}
      {isRefusedProof && each.isMine && proofStatus !== 'pending' && proofStatus !== 'approved' && (
        <Button kind="tonal" icon={<MdUpload />} onClick={() => void push(pathTo('/apps/:id', { id: each.appId }))}>
          {t('Nộp lại ảnh khác', 'Submit another screenshot')}
        </Button>
      )}
      {myVoteCorrect === true && (
        <NoteLine icon={<MdCheckCircle />} color={primary}>
          {t(`Bạn bỏ phiếu đúng (thắng): +${winBonus} điểm.`, `You voted correctly (won): +${winBonus} points.`)}
        </NoteLine>
      )}
      {myVoteCorrect === false && (
        <NoteLine icon={<MdCancel />} color={alert}>
          {t(`Bạn bỏ phiếu sai (thua): −${wrongPenalty} điểm.`, `You voted wrong (lost): −${wrongPenalty} points.`)}
        </NoteLine>
      )}
      <CouncilVoteList case={each} votes={votes} />
    </Card>
  )
}

/** A proof on which the council didn't agree. */
export function CouncilAdminReviewCard({ case: each, votes }: DecidedProps) {
  const t = useText()
  // Missing counts are shown as 0. With 3 votes to close and 2 in favour, a timeout reads "without
  // 3/3 agreeing (2 voters)". Any reason other than "timeout", even a missing one, gets the text
  // about disagreeing votes.
  const { votesToClose: all, votesOk: ok = 0, votesDup: dup = 0, escalateReason } = each
  return (
    <Card className={styles.result}>
      <h2 className="title-medium" style={{ color: caseColors.accent }}>{councilOutcomeText(t, each)}</h2>
      <p className="muted">
        {escalateReason === 'timeout'
          ? t(
            `Hết hạn mà chưa đủ ${all}/${all} đồng ý (${ok} người) → đã chuyển admin xem xét. Điểm được tính khi admin quyết định.`,
            `The deadline passed without ${all}/${all} agreeing (${ok} voters) → sent to the admin. Points are settled when the admin decides.`,
          )
          : t(
            `Có ${dup} phiếu không đồng ý (${ok} đồng ý) → đã chuyển admin xem xét. Hội đồng dừng bỏ phiếu; điểm được tính khi admin quyết định.`,
            `${dup} disagree vote(s) (${ok} agree) → sent to the admin. Voting has stopped; points are settled when the admin decides.`,
          )}
      </p>
      <CouncilVoteList case={each} votes={votes} />
    </Card>
  )
}

/**
 * Tells people from votes, since one person's vote may weigh more than 1.
 */
function CouncilVoteList({ case: each, votes }: DecidedProps) {
  const t = useText()
  // Without votes the heading goes, too.
  if (votes.length === 0) return null
  // Weights of 3, 1 and 1 make 3 people, 5 votes and a highest weight of 3: the heading gives both
  // numbers and the explanation says ×3. When every weight is 1 the sums are equal, and the short
  // heading stands alone.
  const people = votes.length
  const weight = votes.reduce((sum, vote) => sum + vote.weight, 0)
  const most = Math.max(1, ...votes.map((vote) => vote.weight))
  return (
    <section className={styles.votes}>
      <h3 className="title-small">
        {weight === people
          ? t(`Phiếu (${people})`, `Votes (${people})`)
          : t(`Phiếu (${people} người · ${weight} phiếu)`, `Votes (${people} people · ${weight} votes)`)}
      </h3>
      {weight !== people && (
        <p className="body-small muted">
          {t(
            `×${most}: người trong top bảng xếp hạng Hội đồng, mỗi phiếu tính ${most} phiếu.`,
            `×${most}: in the top of the council leaderboard, so each of their votes counts as ${most}.`,
          )}
        </p>
      )}
      {votes.map((vote, index) => (
        // Voters have no identity here but their place.
        // oxlint-disable-next-line react/no-array-index-key
        <VoteLine key={index} case={each} vote={vote} />
      ))}
    </section>
  )
}

/**
 * The icon's colour tells the side taken, the label's colour whether it was wrong. A correct
 * "duplicate" vote therefore has an alert icon beside a muted label with ✓. While correctness is
 * undefined the label is muted and has no mark.
 */
function VoteLine({ case: each, vote: { voterName, duplicate, correct, note, weight } }: { case: CouncilCase; vote: CouncilVote }) {
  const t = useText()
  const reason = note?.trim()
  const { alert, muted, primary } = caseColors
  return (
    <div className={styles.vote}>
      <SideIcon color={duplicate ? alert : primary} icon={!duplicate ? <MdCheck /> : each.kind === 'production' ? <MdClose /> : <MdContentCopy />} />
      <span className={`two-lines ${styles.voter}`}>{voterName}</span>
      {weight > 1 && <span className={styles.weight}>×{weight}</span>}
      <span className="body-small" style={{ color: correct === false ? alert : muted }}>
        {sideLabel(t, each, duplicate)}{correct === undefined ? '' : correct ? ' ✓' : ' ✗'}
      </span>
      {reason && <p className={styles.reason}>{t(`Lý do: ${reason}`, `Reason: ${reason}`)}</p>}
    </div>
  )
}

/**
 * The colour is set on the span because react-icons draw in the current text colour.
 */
const SideIcon = ({ icon, color }: { icon: ReactElement; color: string }) => <span className={styles.side} style={{ color }}>{icon}</span>
