/*
 * Gives the board two administrator actions, each of them a dialog, then one server call, then a
 * reload of the board. Both calls go through one `run`, under the key 'trap' or the case's id, and
 * share its error handler: a toast, plus a reload when the outcome is unknown. The dialog
 * component only reports a choice; the hook makes the call.
 */
import { isOutcomeUnknown } from '../core/backendErrors.ts'
import { pathTo } from '../core/paths.ts'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import { type CouncilCase, councilOutcomeText } from './councilCase.ts'
import { closeCouncilCaseNow, openCouncilTrapCase } from './councilSources.ts'

/** What administrators do on the board: set traps, and close cases before their time. */
export function useAdminTools(refreshBoard: () => Promise<void>) {
  const t = useText()
  const dialogs = useDialogs()
  const { push } = useNavigation()
  const isMounted = useIsMounted()
  const { showToast, showErrorToast } = useToast()
  const { run, isBusy } = useBusyAction((error) => {
    showErrorToast(error)
    // The call may have arrived.
    if (isOutcomeUnknown(error)) void refreshBoard()
  })

  async function openCouncilTrapFlow() {
    // The answer travels inside an object because null is a real choice here. Unwrapped, null and
    // false would both be stopped by the `!chosen` check.
    const chosen = await dialogs.open<{ answer: boolean | null }>((close) => <CouncilTrapChoiceDialog onChoose={(answer) => close({ answer })} />)
    if (!chosen) return
    await run('trap', async () => {
      const { id } = await openCouncilTrapCase(chosen.answer)
      await refreshBoard()
      // The user may have left during the call or the reload. Without this check the push would
      // drag them from their new page to the trap case.
      if (!isMounted()) return
      showToast(t('Đã tạo case bẫy', 'Trap case created'))
      void push(pathTo('/council/:id', { id }))
    })
  }

  async function closeCouncilCaseNowFlow(each: CouncilCase) {
    // Taken from the case as the board last loaded it, so votes cast since then are not in the
    // question.
    const votes = each.votesTotal
    const isSure = await dialogs.confirm({
      title: t('Đóng case ngay?', 'Close the case now?'),
      body: t(
        `Kết luận theo ${votes} phiếu hiện có (trùng cần ≥ 2 phiếu và quá bán; hòa → giữ nguyên báo cáo).`,
        `Decide based on the ${votes} votes so far (duplicate needs ≥ 2 votes and a majority; tie → report upheld).`,
      ),
      confirmLabel: t('Đóng case', 'Close case'),
    })
    if (!isSure) return
    await run(each.id, async () => {
      const closed = await closeCouncilCaseNow(each.id)
      // Comes before the reload, so that a slow or failing reload does not hold back the result.
      showToast(closed ? councilOutcomeText(t, closed) : t('Case đã đóng trước đó', 'Case was already closed'))
      await refreshBoard()
    })
  }

  // `isClosing` has to ask for the key under which the closing runs, the case's id.
  return { openCouncilTrapFlow, closeCouncilCaseNowFlow, isClosing: (caseId: string) => isBusy(caseId) }
}

/**
 * True stands for the owner's side, false for the tester's, and null leaves the side to the
 * server.
 */
function CouncilTrapChoiceDialog({ onChoose }: { onChoose: (answer: boolean | null) => void }) {
  const t = useText()
  return (
    <DialogBody flush title={t('Tạo case AI gài bẫy (admin)', 'Create AI trap case (admin)')}>
      <ListTile title={t('Theo xu hướng phiếu gần đây', 'Follow recent voting trend')} onClick={() => onChoose(null)} />
      <ListTile title={t('Bẫy "Trùng" (ảnh cũ chỉnh sửa)', '"Duplicate" trap (edited old screenshot)')} onClick={() => onChoose(true)} />
      <ListTile title={t('Bẫy "Không trùng" (2 ảnh khác nhau)', '"Not duplicate" trap (2 different screenshots)')} onClick={() => onChoose(false)} />
    </DialogBody>
  )
}
