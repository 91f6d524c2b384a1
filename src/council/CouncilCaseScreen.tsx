/*
 * Shows a council case in full, with its siblings as further pages when it was opened from a list.
 * The screen owns the id of the page in view, the raw-picture switch and the voting hook, and
 * hands them down, while each page reads its own case from its source. A vote or a refresh goes
 * through one reload function that renews the case in view along with the data depending on it.
 * What a page shows below its header follows the state of the case: voting, administrator's review
 * or result, then a possible appeal and the evidence.
 */
import { useState } from 'react'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { EdgeSwipeBack } from '../ui/controls/EdgeSwipeBack.tsx'
import { FoldingRows } from '../ui/controls/FoldingRows.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { PullToRefresh } from '../ui/controls/PullToRefresh.tsx'
import { RefreshButton } from '../ui/controls/RefreshButton.tsx'
import { TabPages } from '../ui/controls/TabPages.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useText } from '../ui/strings.ts'
import { CouncilAdminReviewCard, CouncilCaseHeaderCard, CouncilResultCard } from './CaseCards.tsx'
import { CouncilCaseAppBarTitle } from './CouncilAppBarTitle.tsx'
import { type CouncilCase, type CouncilCaseDetail, isAwaitingAdmin, isTieCase } from './councilCase.ts'
import { CouncilEvidenceView } from './CouncilEvidenceView.tsx'
import { councilCaseProvider, councilCasesForMeProvider } from './councilSources.ts'
import styles from './CouncilCaseScreen.module.css'
import { CouncilVotePanel } from './CouncilVotePanel.tsx'
import { MissionDisputeEvidence, ProductionProofEvidence } from './DisputeEvidence.tsx'
import { SupremeAppealCard } from './SupremeAppealCard.tsx'
import { appealInfoProvider } from './supremeSources.ts'
import { useCaseVote } from './useCaseVote.tsx'

interface CouncilCaseScreenProps {
  caseId: string
  /** The list it was opened from, to page through. */
  caseIds?: readonly string[]
}

export function CouncilCaseScreen({ caseId, caseIds }: CouncilCaseScreenProps) {
  const t = useText()
  const scope = useScope()
  const { showToast } = useToast()
  // The prop is only the starting page. From then on paging changes this state, and reloading
  // follows it rather than caseId.
  const [shownId, setShownId] = useState(caseId)
  // Held above the pages, so the choice between raw and ordinary pictures stays the same while
  // paging from case to case.
  const [showsRaw, setShowsRaw] = useState(false)
  // The opened case must be among the pages, or there would be none for shownId to select. With a
  // list of a and b and a caseId of c, the list is dropped and c becomes the single page.
  const ids = caseIds?.includes(caseId) ? caseIds : [caseId]

  // Created anew on each render, so it always names the case in view at that render.
  function reloadCouncilCase() {
    // The user's case list and the appeal information are refreshed on the side. Only the promise
    // of the case itself is returned, so callers that wait for the reload wait for that one alone.
    void scope.refresh(councilCasesForMeProvider)
    void scope.refresh(appealInfoProvider(shownId))
    return scope.refresh(councilCaseProvider(shownId))
  }
  // Shared by all pages: isVoting reaches every vote panel as busy, not only the one that was
  // pressed.
  const { voteOnCouncilCase, isVoting } = useCaseVote(reloadCouncilCase)
  const pages = (
    <TabPages
      value={shownId} onChange={setShownId}
      pages={Object.fromEntries(ids.map((id) => [id, (
        <CasePage
          key={id} caseId={id} busy={isVoting} onVote={voteOnCouncilCase} onReload={reloadCouncilCase} showsRaw={showsRaw} onShowRaw={setShowsRaw}
        />
      )]))}
    />
  )
  // The swipe wrapper with its "last case" message is added only when a list was given, as a case
  // opened by itself has no end of a list to run past.
  return (
    <Page
      scrollsItself title={<CouncilCaseAppBarTitle />}
      actions={<RefreshButton onRefresh={reloadCouncilCase} />}
    >
      {caseIds === undefined ? pages : (
        <EdgeSwipeBack distance={56} onPastEnd={() => showToast(t('Đây là vụ cuối rồi', 'This is the last case'))}>{pages}</EdgeSwipeBack>
      )}
    </Page>
  )
}

interface CasePageProps {
  caseId: string
  busy: boolean
  /**
   * The flag is the side chosen, true for the side called duplicate; the case is passed along
   * because one handler serves all pages.
   */
  onVote: (each: CouncilCase, duplicate: boolean) => Promise<void>
  onReload: () => Promise<void>
  showsRaw: boolean
  onShowRaw: (showsRaw: boolean) => void
}

function CasePage({ caseId, busy, onVote, onReload, showsRaw, onShowRaw }: CasePageProps) {
  // Each page subscribes to its own case, so pages load and fail independently of one another.
  const detail = useSource(councilCaseProvider(caseId))
  // The retry of the error view is replaced with onReload, so that trying again renews the list
  // and the appeal information too, just like pulling down.
  return (
    <PullToRefresh onRefresh={onReload}>
      <AsyncView value={{ ...detail, retry: () => void onReload() }}>
        {(loaded) => (
          <Content gap={12} className={styles.case}>
            <CouncilCaseHeaderCard case={loaded.case} refAppName={loaded.refAppName} />
            <FoldingRows>
              {loaded.case.isOpen
                ? <CouncilVotePanel key="vote" case={loaded.case} busy={busy} onVote={(duplicate) => void onVote(loaded.case, duplicate)} />
                : isAwaitingAdmin(loaded.case)
                  ? <CouncilAdminReviewCard key="review" case={loaded.case} votes={loaded.votes} />
                  : <CouncilResultCard key="result" case={loaded.case} votes={loaded.votes} />}
            </FoldingRows>
            {canBeAppealed(loaded.case) && <SupremeAppealCard caseId={caseId} />}
            <Evidence detail={loaded} showsRaw={showsRaw} onShowRaw={onShowRaw} />
          </Content>
        )}
      </AsyncView>
    </PullToRefresh>
  )
}

/**
 * An appeal needs a final verdict with a winning side. Open cases, those waiting for an
 * administrator and ties have none; trap cases and kinds other than duplicate and mission, such as
 * production, are left out as well.
 */
const canBeAppealed = (each: CouncilCase): boolean =>
  !each.isOpen && !isAwaitingAdmin(each) && (each.kind === 'duplicate' || each.kind === 'mission') && !each.isTrap && !isTieCase(each)

interface EvidenceProps {
  detail: CouncilCaseDetail
  showsRaw: boolean
  onShowRaw: (showsRaw: boolean) => void
}

/**
 * The raw-picture switch concerns only the screenshot comparison. Mission and production evidence
 * is drawn without those two props, and any other kind falls through to the comparison.
 */
function Evidence({ detail, showsRaw, onShowRaw }: EvidenceProps) {
  if (detail.case.kind === 'mission') return <MissionDisputeEvidence detail={detail} />
  if (detail.case.kind === 'production') return <ProductionProofEvidence detail={detail} />
  return <CouncilEvidenceView detail={detail} showsRaw={showsRaw} onShowRaw={onShowRaw} showsPairedCase />
}
