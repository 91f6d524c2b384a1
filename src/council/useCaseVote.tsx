/*
 * Takes a vote from the question to the message about its result. The hook opens the dialog, which
 * closes with a note or, when cancelled, with nothing; then it sends the vote, refreshes what
 * depends on it, reloads the case and shows a toast. The toast is worded from the answer to the
 * vote and not from the reloaded case.
 */
import { useState } from 'react'
import { refreshSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { useQuotaGuard } from '../quota/QuotaNotices.tsx'
import { Button } from '../ui/controls/Button.tsx'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import { type CouncilCase, councilOutcomeText, isAwaitingAdmin, sideLabel } from './councilCase.ts'
import { castCouncilVote } from './councilSources.ts'
import { voteText, voteTitle } from './voteTexts.ts'

/** Asks, sends the vote, and tells what it did. */
export function useCaseVote(reloadCouncilCase: () => Promise<unknown>) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const isMounted = useIsMounted()
  const { showToast } = useToast()
  const { showActionError } = useQuotaGuard()
  const { run, isBusy } = useBusyAction(showActionError)

  async function voteOnCouncilCase(each: CouncilCase, duplicate: boolean) {
    const note = await dialogs.open<string>((close) => <CouncilVoteDialog case={each} duplicate={duplicate} onClose={close} />)
    // Compared with undefined because an empty note is a valid vote. The dialog may stay open for
    // long, so the screen can be gone by then.
    if (note === undefined || !isMounted()) return
    await run(async () => {
      // The dialog holds an earlier note even when it shows no field for it, so the note is
      // dropped here unless the field was visible.
      const { case: judged, closedNow } = await castCouncilVote(each.id, duplicate, each.kind === 'production' && duplicate ? note : '')
      refreshSections(scope, ['today', 'profile', 'reports', 'council'])
      // A rejection here would skip the toast although the vote is recorded, so the function
      // passed in should deal with its own failures.
      await reloadCouncilCase()
      const outcome = councilOutcomeText(t, judged)
      // For example "4/7": four votes in, closing at seven.
      const votes = `${judged.votesTotal}/${judged.votesToClose}`
      showToast(closedNow || isAwaitingAdmin(judged)
        ? t(`Đủ phiếu → đã đóng: ${outcome}`, `Enough votes → closed: ${outcome}`)
        : t(
          `Đã ghi phiếu (${votes}). Có thể đổi phiếu trước khi đóng.`,
          `Vote recorded (${votes}). You can change it before the case closes.`,
        ))
    })
  }

  return { voteOnCouncilCase, isVoting: isBusy() }
}

interface CouncilVoteDialogProps {
  case: CouncilCase
  duplicate: boolean
  /** Gives the note, empty when there is none. */
  onClose: (note?: string) => void
}

function CouncilVoteDialog({ case: each, duplicate, onClose }: CouncilVoteDialogProps) {
  const t = useText()
  // Starts from the user's earlier note, so that changing a vote doesn't mean typing it again.
  const [note, setNote] = useState(each.myVoteNote ?? '')
  return (
    <DialogBody
      title={voteTitle(t, each, duplicate)}
      actions={(
        <>
          <Button kind="text" onClick={() => onClose()}>{t('Hủy', 'Cancel')}</Button>
          <Button wide={false} onClick={() => onClose(note)}>{sideLabel(t, each, duplicate)}</Button>
        </>
      )}
    >
      <p>{voteText(t, each, duplicate)}</p>
      {each.kind === 'production' && duplicate && (
        <div style={{ marginTop: 12 }}>
          <TextField
            multiline rows={2} value={note} onChange={setNote} maxLength={300}
            label={t('Lý do (tuỳ chọn, admin sẽ đọc)', 'Reason (optional, the admin will read it)')}
            hint={t('vd: không phải màn đủ điều kiện, ảnh app khác…', 'e.g. not the eligibility screen, another app…')}
          />
        </div>
      )}
    </DialogBody>
  )
}
