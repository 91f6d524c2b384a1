/*
 * Shows the group screenshots sent in for apps and lets an administrator approve or reject the
 * pending ones. The screen loads the list and gives each proof a card; the card takes its decision
 * handler and busy flag from useAppProofReview. A decision goes to the backend, is reported in a
 * toast worded by the award that came back, and ends with a reload of the list. That reload is
 * what moves a card out of its pending state, since the card keeps no status of its own.
 */
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { formatTimeAndDate } from '../core/formats.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { InfoChip } from '../ui/controls/Chip.tsx'
import { FoldingRows } from '../ui/controls/FoldingRows.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { reviewAppGroupProof } from './adminCalls.ts'
import { AdminEmptyText, AdminRefreshButton } from './adminParts.tsx'
import { ProofCard } from './ProofCard.tsx'
import { type AppGroupProof, appGroupProofsProvider } from './proofs.ts'

/** Screenshots that show the community's Google Group among an app's testers. */
export function AppGroupProofsScreen() {
  const scope = useScope()
  // The cards are keyed by id and status together, so a proof whose status changed gets a fresh
  // card instead of the old one with its leftover state.
  const proofs = useSource(appGroupProofsProvider)
  return (
    <Page title="Admin: duyệt ảnh Google Group" actions={<AdminRefreshButton onRefresh={() => scope.refresh(appGroupProofsProvider)} />}>
      <AsyncView
        noRetry value={proofs} loading={<SkeletonList count={3} leadingSize={56} />}
        empty={<AdminEmptyText>Chưa có ảnh nào cần duyệt.</AdminEmptyText>}
      >
        {(items) => (
          <Content>
            <FoldingRows>{items.map((proof) => <AppGroupProofCard key={`${proof.id} ${proof.status}`} proof={proof} />)}</FoldingRows>
          </Content>
        )}
      </AsyncView>
    </Page>
  )
}

/**
 * Pending has no entry: the card falls back to "Chờ duyệt" for it, and for any other status not
 * listed here.
 */
const statusLabels: Readonly<Record<string, string>> = { approved: 'Đã duyệt', rejected: 'Từ chối' }

/**
 * Leaving decisions undefined is how a proof that is no longer pending goes without choices. For
 * such a proof the reviewer's name is shown if there is one; without it, ocrOk decides between "tự
 * duyệt (OCR)" and a dash.
 */
function AppGroupProofCard({ proof }: { proof: AppGroupProof }) {
  const { runAppProofReview, isBusy } = useAppProofReview(proof)
  const { status, createdAt, reviewedAt, reviewerName, ocrOk, manualReview } = proof
  const isPending = status === 'pending'
  return (
    <ProofCard
      proof={proof} isBusy={isBusy} onDecide={runAppProofReview} decisions={isPending ? { reject: 'Từ chối', approve: 'Duyệt (+15)' } : undefined}
      chips={(
        <>
          {manualReview && isPending && <InfoChip accent label="Nhờ duyệt tay" />}
          <InfoChip success={status === 'approved'} danger={status === 'rejected'} label={statusLabels[status] ?? 'Chờ duyệt'} />
        </>
      )}
    >
      {createdAt && <p className="body-small muted">Nộp lúc: {formatTimeAndDate(createdAt)}</p>}
      {!isPending && reviewedAt && (
        <p className="body-small muted">
          Duyệt lúc: {formatTimeAndDate(reviewedAt)} · {reviewerName ?? (ocrOk ? 'tự duyệt (OCR)' : '—')}
        </p>
      )}
    </ProofCard>
  )
}

function useAppProofReview({ id, ownerName }: AppGroupProof) {
  const scope = useScope()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()
  // The call, the toast and the reload run inside one busy action, in that order. If the call
  // throws, the steps after it are skipped, so no success is announced.
  const runAppProofReview = (approve: boolean) => void run(async () => {
    const award = await reviewAppGroupProof(id, approve)
    // The award matters for an approval alone; a rejection has one fixed text.
    showToast(approve ? awardText(award, ownerName) : `Đã từ chối ${ownerName}`)
    // Until the list knows it, the card offers the same again.
    await scope.refresh(appGroupProofsProvider)
  })
  return { runAppProofReview, isBusy: isBusy() }
}

/**
 * An approval can succeed without giving points, so the text follows the award and not the
 * decision. 'awarded' reports +15 and 'device_used' says why nothing was added; anything else,
 * also undefined, reads as points received earlier.
 */
function awardText(award: string | undefined, ownerName: string): string {
  if (award === 'awarded') return `Đã duyệt — ${ownerName} +15 điểm`
  return award === 'device_used'
    ? 'Đã duyệt nhưng KHÔNG cộng điểm: thiết bị đã nhận onboarding ở tài khoản khác'
    : 'Đã duyệt (đã nhận điểm bước này trước đó)'
}
