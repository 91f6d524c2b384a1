/*
 * Shows one appeal in full: the summary, then the ballot while it is open or the result once it
 * has closed, and below them the evidence of the original case. The appeal and the evidence come
 * from separate sources, so a failure to load the evidence leaves the rest of the page in use. A
 * vote is confirmed in a dialog, sent, and followed by a reload of the appeal. That reload is what
 * turns the ballot into the result when the vote has closed the case.
 */
import { useState } from 'react'
import { MdImageNotSupported } from 'react-icons/md'
import { refreshSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { useQuotaGuard } from '../quota/QuotaNotices.tsx'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { NoteLine } from '../ui/controls/NoteLine.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import { caseColors } from './caseStatus.tsx'
import styles from './CouncilCaseScreen.module.css'
import { CouncilEvidenceView } from './CouncilEvidenceView.tsx'
import { CouncilRulesButton } from './CouncilRulesSheet.tsx'
import { councilCaseProvider } from './councilSources.ts'
import { MissionDisputeEvidence } from './DisputeEvidence.tsx'
import evidence from './Evidence.module.css'
import { SupremeBallot, SupremeCaseSummaryCard, SupremeVerdictCard } from './SupremeCards.tsx'
import { type SupremeCase, supremeOutcomeLabel, supremeSideLabel } from './supremeCase.ts'
import { castSupremeVote, supremeCaseProvider, supremeCasesForMeProvider } from './supremeSources.ts'

/** One appeal, with the evidence of the case that it is about. */
export function SupremeCaseScreen({ appealId }: { appealId: string }) {
  const t = useText()
  const scope = useScope()
  const detail = useSource(supremeCaseProvider(appealId))
  // Serves the page's own refresh and the one after a vote. The returned promise covers the appeal
  // alone; the list of cases is refreshed alongside and nobody waits for it.
  function refreshSupremeCase() {
    void scope.refresh(supremeCasesForMeProvider)
    return scope.refresh(supremeCaseProvider(appealId))
  }
  const { voteOnSupremeCase, isVoting } = useAppealVote(refreshSupremeCase)
  return (
    <Page title={t('Hội đồng Tối cao', 'Supreme Council')} actions={<CouncilRulesButton />} onRefresh={refreshSupremeCase}>
      <AsyncView value={detail}>
        {(appeal) => (
          <Content gap={12} className={styles.case}>
            <SupremeCaseSummaryCard appeal={appeal} />
            {appeal.isOpen
              ? <SupremeBallot appeal={appeal} busy={isVoting} onVote={(duplicate) => void voteOnSupremeCase(appeal, duplicate)} />
              : <SupremeVerdictCard appeal={appeal} />}
            <AppealedCaseEvidence caseId={appeal.caseId} />
          </Content>
        )}
      </AsyncView>
    </Page>
  )
}

function useAppealVote(refreshSupremeCase: () => Promise<void>) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const isMounted = useIsMounted()
  const { showToast } = useToast()
  // Handed to useBusyAction so that an error thrown while voting goes to the quota guard to be
  // shown.
  const { showActionError } = useQuotaGuard()
  const { run, isBusy } = useBusyAction(showActionError)

  async function voteOnSupremeCase(appeal: SupremeCase, duplicate: boolean) {
    // The same words stand in the question and on its confirm button, so the member sees which
    // side is about to get the vote.
    const label = supremeSideLabel(t, appeal, duplicate)
    const { winPoints, losePoints, tiePoints } = appeal
    const isSure = await dialogs.confirm({
      title: t(`Bỏ phiếu "${label}"?`, `Vote "${label}"?`),
      body: t(
        `Thắng +${winPoints}, thua −${losePoints}, hòa −${tiePoints} điểm. Đổi phiếu được khi vụ còn mở.`,
        `Win +${winPoints}, lose −${losePoints}, tie −${tiePoints} points. You can change your vote while the case is open.`,
      ),
      confirmLabel: label,
    })
    // The answer may come after the screen has gone, and then no vote is sent, even if it was yes.
    if (!isSure || !isMounted()) return
    await run(async () => {
      // Renamed because case is a reserved word. judged is the case as returned after this vote,
      // while appeal was captured before it; the toast has to use judged, or a first vote that
      // moves the count from 4/7 to 5/7 would still be reported as 4/7.
      const { case: judged, closedNow } = await castSupremeVote(appeal.id, duplicate)
      refreshSections(scope, ['today', 'profile', 'reports', 'council'])
      // Awaited inside run, so the buttons stay busy until the appeal has reloaded, and the toast
      // appears over a page that already shows the new state. The sections above are refreshed
      // without waiting.
      await refreshSupremeCase()
      const outcome = supremeOutcomeLabel(t, judged)
      const votes = `${judged.votesTotal}/${judged.votesToClose}`
      // closedNow means that this vote was the one that closed the case, so the toast gives the
      // outcome; otherwise it gives the new count.
      showToast(closedNow
        ? t(`Đủ phiếu — vụ đã đóng: ${outcome}`, `Enough votes — case closed: ${outcome}`)
        : t(`Đã ghi phiếu · ${votes}`, `Vote recorded · ${votes}`))
    })
  }
  return { voteOnSupremeCase, isVoting: isBusy() }
}

function AppealedCaseEvidence({ caseId }: { caseId: string }) {
  const t = useText()
  // Held here and passed to CouncilEvidenceView with its setter; mission evidence does not use it.
  const [showsRaw, setShowsRaw] = useState(false)
  const detail = useSource(councilCaseProvider(caseId))
  // The note replaces the evidence just when loading failed and there is no data at all. If a
  // reload fails while earlier data is still held, AsyncView receives both. Once loaded, the kind
  // of the original case picks the view: 'mission' has its own, and the other kinds share
  // CouncilEvidenceView.
  return (
    <section className={evidence.evidence}>
      <h2 className="title-medium">{t('Bằng chứng vụ gốc', 'Evidence from the original case')}</h2>
      {detail.data === undefined && detail.error !== undefined
        ? (
          <NoteLine icon={<MdImageNotSupported />} color={caseColors.muted}>
            {t('Không tải được ảnh vụ gốc.', 'Could not load the original case images.')}
          </NoteLine>
        )
        : (
          <AsyncView value={detail}>
            {(loaded) => (loaded.case.kind === 'mission'
              ? <MissionDisputeEvidence detail={loaded} />
              : <CouncilEvidenceView detail={loaded} showsRaw={showsRaw} onShowRaw={setShowsRaw} />)}
          </AsyncView>
        )}
    </section>
  )
}
