/*
 * Shows an open case in one of three ways: a waiting note for the user's own case, a note for
 * those who may only watch, or the panel with the two sides to vote for. The checks run in that
 * order and the first that fits decides. The same panel serves a first vote and a changed one; a
 * press goes straight to `onVote`, and the panel keeps no state of its own.
 */
import { MdClose, MdContentCopy, MdGavel, MdHourglassEmpty, MdVisibility } from 'react-icons/md'
import { QuotaGateLine } from '../quota/QuotaNotices.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { NoteLine } from '../ui/controls/NoteLine.tsx'
import { useText } from '../ui/strings.ts'
import { caseColors } from './caseStatus.tsx'
import { type CouncilCase, isOwnerRejection, isTwoPartyCase, ownerSideLabel, sideLabel, testerSideLabel } from './councilCase.ts'
import { SideButtons } from './SideButtons.tsx'
import styles from './CouncilVotePanel.module.css'
import { ownCaseText, questionText } from './voteTexts.ts'

interface CouncilVotePanelProps {
  case: CouncilCase
  busy: boolean
  /** True is the owner's side. */
  onVote: (duplicate: boolean) => void
}

/** An open case: to judge, to change one's mind, or only to watch. */
export function CouncilVotePanel({ case: each, busy, onVote }: CouncilVotePanelProps) {
  const t = useText()
  const { isMine, canVote, isOwner, myVote, votesTotal, votesToClose } = each
  // Cast votes over those needed to close: 3 of 7 reads "3/7".
  const votes = `${votesTotal}/${votesToClose}`
  if (isMine) return <NoteLine icon={<MdHourglassEmpty />} color={caseColors.accent}>{ownCaseText(t, each)}</NoteLine>
  if (!canVote) {
    // An owner who rejected the report learns that this is why there is no vote; others only read
    // that they aren't on the council.
    return (
      <NoteLine icon={<MdVisibility />} color={caseColors.muted}>
        {isOwnerRejection(each) && isOwner
          ? t(
            `Bạn đã từ chối báo cáo này nên không bỏ phiếu, chỉ xem (${votes} người).`,
            `You rejected this report, so you can only watch (${votes} voters).`,
          )
          : t('Bạn không thuộc hội đồng của case này (chỉ xem).', 'You are not on this case’s council (view only).')}
      </NoteLine>
    )
  }
  // False is a real vote, for the tester's side, so the test is against undefined. Without a vote
  // `side` is false and the question is shown instead.
  const side = myVote !== undefined && sideLabel(t, each, myVote)
  return (
    <Card className={styles.panel}>
      <QuotaGateLine action="council" />
      <p>
        {side
          ? t(`Bạn đã bỏ phiếu "${side}" · ${votes} người. Có thể đổi phiếu.`, `You voted "${side}" · ${votes} voters. You can change your vote.`)
          : questionText(t, each)}
      </p>
      <SideButtons
        ownerLabel={ownerSideLabel(t, each)} testerLabel={testerSideLabel(t, each)} chosen={myVote} busy={busy} onChoose={onVote}
        ownerIcon={isTwoPartyCase(each) ? <MdGavel /> : each.kind === 'production' ? <MdClose /> : <MdContentCopy />}
      />
    </Card>
  )
}
