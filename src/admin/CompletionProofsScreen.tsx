/*
 * Shows completion certificates with the council's outcome and lets an administrator settle them.
 * A card offers one of two pairs of choices: confirm or revoke when the proof awaits an admin
 * check, approve or reject while it is pending. Approving goes straight to the backend, whereas
 * the negative choice first asks for a reason in CompletionRejectDialog. The points that come back
 * choose the toast, and the reload that follows brings the card's new state.
 */
import { useState } from 'react'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { Button } from '../ui/controls/Button.tsx'
import { InfoChip } from '../ui/controls/Chip.tsx'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { FoldingRows } from '../ui/controls/FoldingRows.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { reviewCompletionProof } from './adminCalls.ts'
import { AdminEmptyText, AdminRefreshButton } from './adminParts.tsx'
import { ProofCard } from './ProofCard.tsx'
import { type CompletionProof, completionProofsProvider, completionStatusOf, councilLineOf } from './proofs.ts'
import styles from './reviews.module.css'

/** Certificates of finished tests, as the council left them. */
export function CompletionProofsScreen() {
  const scope = useScope()
  // The card key holds the id, the status and the awaiting flag, because the flag can change while
  // the status stays the same, and the choices change with it.
  const proofs = useSource(completionProofsProvider)
  return (
    <Page title="Admin: chứng nhận hoàn thành" actions={<AdminRefreshButton onRefresh={() => scope.refresh(completionProofsProvider)} />}>
      <AsyncView
        noRetry value={proofs} loading={<SkeletonList count={3} leadingSize={56} />}
        empty={<AdminEmptyText>Chưa có chứng nhận nào.</AdminEmptyText>}
      >
        {(items) => (
          <Content>
            <FoldingRows>
              {items.map((proof) => <CompletionProofCard key={`${proof.id} ${proof.status} ${proof.isAwaitingAdminCheck}`} proof={proof} />)}
            </FoldingRows>
          </Content>
        )}
      </AsyncView>
    </Page>
  )
}

/**
 * An empty review note and a missing one look alike, as the default turns the missing one into an
 * empty text. Voters' notes are treated the same way, but the voter's name is listed even without
 * a note.
 */
function CompletionProofCard({ proof }: { proof: CompletionProof }) {
  const { runCompletionProofReview, isBusy } = useCompletionProofReview(proof)
  const { status, reviewNote = '', notes, isAwaitingAdminCheck } = proof
  const councilLine = councilLineOf(proof)
  // The admin check is tested first, so a proof that awaits it gets confirm and revoke whatever
  // its status is. After that, pending alone gives choices; any other status leaves decisions
  // undefined.
  const decisions = isAwaitingAdminCheck ? { reject: 'Thu hồi', approve: 'Xác nhận OK' }
    : status === 'pending' ? { reject: 'Từ chối', approve: 'Duyệt (+10)' } : undefined
  return (
    <ProofCard
      proof={proof} isBusy={isBusy} decisions={decisions} onDecide={(approve) => void runCompletionProofReview(approve)}
      chips={<InfoChip success={status === 'approved'} danger={status === 'rejected'} label={completionStatusOf(proof)} />}
    >
      {reviewNote !== '' && <p className="body-small danger">Ghi chú: {reviewNote}</p>}
      {councilLine !== undefined && <p className={styles.council}>{councilLine}</p>}
      {notes.map(({ name, note = '' }, index) => (
        // Two voters may bear one name, and the list never changes in place.
        // oxlint-disable-next-line react/no-array-index-key
        <p key={index} className="body-small danger">✗ {name}{note !== '' && `: ${note}`}</p>
      ))}
    </ProofCard>
  )
}

function useCompletionProofReview(proof: CompletionProof) {
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()
  const { id, ownerName } = proof

  // Here approve = false stands for both rejecting and revoking. The call is the same for the two;
  // the dialog's wording and the returned points tell them apart.
  async function runCompletionProofReview(approve: boolean) {
    // Approving needs no reason and sends an empty one. The dialog is awaited outside run, so the
    // card isn't marked busy while the reason is being typed.
    const note = approve ? '' : await dialogs.open<string>((close) => <CompletionRejectDialog proof={proof} onClose={close} />)
    // Compared with undefined on purpose: an empty text is a confirmed decision without a reason,
    // and a plain falsy test would take it for a cancel.
    if (note === undefined) return
    await run(async () => {
      const points = await reviewCompletionProof(id, approve, note)
      // Not awaited, so the toast doesn't wait for the profile. The list is awaited further down
      // because the card's busy state depends on it.
      void scope.refresh(userProfileProvider)
      showToast(resultText(approve, points, ownerName))
      // Until the list knows it, the card offers the same again.
      await scope.refresh(completionProofsProvider)
    })
  }
  return { runCompletionProofReview, isBusy: isBusy() }
}

/**
 * The order of the tests matters. A revocation also has approve = false, so negative points must
 * be caught before the rejection text.
 */
function resultText(approve: boolean, points: number, ownerName: string): string {
  // The number brings its own minus sign: -10 reads "-10 điểm", whereas the approval below has to
  // add the plus, as in "+10 điểm".
  if (points < 0) return `Đã thu hồi — ${ownerName} ${points} điểm`
  if (!approve) return `Đã từ chối ${ownerName}`
  // Zero points after an approval means that a council result was confirmed and nothing was added.
  return points === 0 ? 'Đã xác nhận ca hội đồng 7/7' : `Đã duyệt — ${ownerName} +${points} điểm`
}

/**
 * Cancelling calls onClose without an argument, and that undefined is what stops the review in the
 * caller.
 */
interface CompletionRejectDialogProps {
  proof: CompletionProof
  /** The reason as typed, also an empty one; nothing when it was cancelled. */
  onClose: (note?: string) => void
}

/**
 * One dialog for both negative decisions: the proof's awaiting flag, not the caller, picks the
 * verb and the explanation of what happens to the voters.
 */
function CompletionRejectDialog({ proof, onClose }: CompletionRejectDialogProps) {
  const [note, setNote] = useState('')
  // Revoking explains the points that are taken back. Rejecting explains the vote instead, and
  // just when somebody voted: 2 yes and 1 no show "(2 đồng ý / 1 không)", 0 and 0 show nothing.
  const { ownerName, votesYes: yes, votesNo: no, isAwaitingAdminCheck: revokes } = proof
  const verb = revokes ? 'Thu hồi' : 'Từ chối'
  return (
    <DialogBody
      title={`${verb} chứng nhận của ${ownerName}?`}
      actions={(
        <>
          <Button kind="text" onClick={() => onClose()}>Hủy</Button>
          <Button onClick={() => onClose(note)}>{verb}</Button>
        </>
      )}
    >
      {revokes && (
        <p className={styles.effect}>
          Chủ app bị trừ lại điểm đã nhận; người bỏ phiếu "Đồng ý" chuyển thành thua (trừ lại điểm thắng + trừ điểm thua).
        </p>
      )}
      {!revokes && yes + no > 0 && (
        <p className={styles.effect}>Người bỏ phiếu "Không đồng ý" thắng, "Đồng ý" thua ({yes} đồng ý / {no} không).</p>
      )}
      <TextField
        label="Lý do (owner sẽ thấy)" hint="vd ảnh không phải màn đủ điều kiện" multiline rows={2} maxLength={300}
        value={note} onChange={setNote}
      />
    </DialogBody>
  )
}
