/*
 * Shows the council's cases in two tabs and its ranking in a third. One case source is active at a
 * time, the viewer's own or the admin's full one, and its result is split into the lists and the
 * counts on the tabs. Pulling down, retrying and the admin's tools share one refresh function,
 * which renews the active source and those that other parts of the board depend on. The bar's
 * actions read their own sources and report back only the admin's choices.
 */
import { useState } from 'react'
import { MdOutlineAccountBalance, MdOutlineVolunteerActivism, MdSmartToy } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { CountTab } from '../ui/controls/CountTab.tsx'
import { EdgeSwipeBack } from '../ui/controls/EdgeSwipeBack.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { Menu } from '../ui/controls/Menu.tsx'
import { Page } from '../ui/controls/Page.tsx'
import { PullToRefresh } from '../ui/controls/PullToRefresh.tsx'
import { TabPages } from '../ui/controls/TabPages.tsx'
import { Tabs } from '../ui/controls/Tabs.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { useAdminTools } from './adminTools.tsx'
import { splitCouncilCases } from './caseBuckets.ts'
import { CouncilAppBarTitle } from './CouncilAppBarTitle.tsx'
import { CouncilCaseRow } from './CouncilCaseRow.tsx'
import type { CouncilCase } from './councilCase.ts'
import { CaseList, FollowingList, ToJudgeList } from './CouncilLists.tsx'
import { CouncilRankingTab } from './CouncilRankingTab.tsx'
import { CouncilRulesButton } from './CouncilRulesSheet.tsx'
import { adminCouncilCasesProvider, councilCasesForMeProvider, councilLeaderboardProvider } from './councilSources.ts'
import { needsMySupremeVote } from './supremeCase.ts'
import { supremeCasesForMeProvider } from './supremeSources.ts'
import { isNotMine } from './vouch.ts'
import { vouchListProvider } from './vouchSources.ts'

/**
 * Tab options and pages use these same keys, so a new tab needs an entry in both.
 */
type BoardTab = 'judge' | 'following' | 'ranking'

/** The council's home: cases to judge, cases to follow, and the judges themselves. */
export function CouncilBoardScreen() {
  const t = useText()
  const scope = useScope()
  const [tab, setTab] = useState<BoardTab>('judge')
  const [showsAll, setShowsAll] = useState(false)
  // Both tabs follow this choice, so switching to all cases changes the lists and their counts
  // together.
  const source = showsAll ? adminCouncilCasesProvider : councilCasesForMeProvider
  const cases = useSource(source)
  // Until data arrives the lists are empty and the counts 0. The lists' wrapper therefore gets the
  // whole source result, not just the split cases.
  const { toJudge, awaiting, concluded } = splitCouncilCases(cases.data ?? [])

  // The returned promise settles with the active case source alone; the others are started first
  // and run alongside, so a slow leaderboard doesn't hold up the visible list.
  async function refreshCouncilBoard() {
    const others = [
      councilCasesForMeProvider, adminCouncilCasesProvider, councilLeaderboardProvider, userProfileProvider, vouchListProvider,
      supremeCasesForMeProvider,
    ]
    // The active source is skipped because it is awaited below and would otherwise be refreshed
    // twice. The cast is for the type checker: these providers hold different kinds of data.
    for (const other of others) if (other !== source) void scope.refresh(other as typeof source)
    await scope.refresh(source)
  }
  const { openCouncilTrapFlow, closeCouncilCaseNowFlow, isClosing } = useAdminTools(refreshCouncilBoard)
  // Takes the list's case ids first and returns the function that draws one row, so each row knows
  // the list it stands in. The key is set here, and callers can map over cases with the result
  // directly.
  const rowIn = (caseIds: readonly string[], compact = false) => function rowOf(each: CouncilCase) {
    // Closing at once is offered only in the view of all cases, for an open case that isn't a
    // production screenshot. Otherwise the row gets no handler.
    const canClose = showsAll && each.isOpen && each.kind !== 'production'
    return (
      <CouncilCaseRow
        key={each.id} case={each} caseIds={caseIds} compact={compact} busy={isClosing(each.id)}
        onCloseNow={canClose ? () => void closeCouncilCaseNowFlow(each) : undefined}
      />
    )
  }

  // With 2 cases awaiting and 5 concluded, the second tab has a count of 7 and the text "2|5". The
  // link from the first tab to the second is passed on only when that sum is above 0.
  return (
    <Page
      title={<CouncilAppBarTitle />} scrollsItself
      actions={<BoardActions showsAll={showsAll} onToggleAll={() => setShowsAll(!showsAll)} onOpenTrap={() => void openCouncilTrapFlow()} />}
      header={(
        <Tabs
          value={tab} onChange={setTab} label={t('Hội đồng Người Phán Xử', 'Judgement council')}
          options={[
            { value: 'judge', label: <CountTab attention label={t('Cần bạn', 'To judge')} count={toJudge.length} /> },
            {
              value: 'following',
              label: (
                <CountTab
                  label={t('Theo dõi', 'Following')} count={awaiting.length + concluded.length} text={`${awaiting.length}|${concluded.length}`}
                />
              ),
            },
            { value: 'ranking', label: t('Xếp hạng', 'Ranking') },
          ]}
        />
      )}
    >
      <EdgeSwipeBack distance={56}>
        <TabPages
          value={tab} onChange={setTab}
          pages={{
            judge: (
              <PullToRefresh onRefresh={refreshCouncilBoard}>
                <CaseList cases={cases} onRetry={refreshCouncilBoard}>
                  <ToJudgeList
                    cases={toJudge} rowIn={rowIn}
                    onFollow={awaiting.length + concluded.length > 0 ? () => setTab('following') : undefined}
                  />
                </CaseList>
              </PullToRefresh>
            ),
            following: (
              <PullToRefresh onRefresh={refreshCouncilBoard}>
                <CaseList cases={cases} onRetry={refreshCouncilBoard}>
                  <FollowingList awaiting={awaiting} concluded={concluded} rowIn={rowIn} />
                </CaseList>
              </PullToRefresh>
            ),
            ranking: <CouncilRankingTab />,
          }}
        />
      </EdgeSwipeBack>
    </Page>
  )
}

interface BoardActionsProps {
  showsAll: boolean
  onToggleAll: () => void
  onOpenTrap: () => void
}

/**
 * The appeals button and the admin menu come and go with the data. CouncilCaseAppBarTitle keeps 48
 * pixels free for each of them and for the vouching button, so a change to the buttons or their
 * conditions must be made there, too.
 */
function BoardActions({ showsAll, onToggleAll, onOpenTrap }: BoardActionsProps) {
  const t = useText()
  const { push } = useNavigation()
  // A profile that hasn't loaded counts as no admin, so the menu appears only once the role is
  // known.
  const isAdmin = useSource(userProfileProvider).data?.isAdmin === true
  // One appeal is enough to show the button, but the badge counts those that still need the
  // viewer's vote: 3 appeals with 1 to vote on give a badge of 1.
  const appeals = useSource(supremeCasesForMeProvider).data ?? []
  // The viewer's own vouching cases are left out of the badge; before the list has loaded it is 0.
  const vouches = useSource(vouchListProvider).data?.cases.filter(isNotMine) ?? []
  return (
    <>
      {appeals.length > 0 && (
        <IconButton
          icon={<MdOutlineAccountBalance />} label={t('Hội đồng Tối cao', 'Supreme Council')}
          badge={appeals.filter(needsMySupremeVote).length} onClick={() => void push('/supreme')}
        />
      )}
      <IconButton
        icon={<MdOutlineVolunteerActivism />} label={t('Bảo lãnh', 'Vouching')} badge={vouches.length}
        onClick={() => void push('/bail')}
      />
      <CouncilRulesButton />
      {isAdmin && (
        <Menu
          label="Admin"
          items={[
            { label: t('Tạo case AI gài bẫy (admin)', 'Create AI trap case (admin)'), icon: <MdSmartToy />, onClick: onOpenTrap },
            { label: t('Xem tất cả (admin)', 'Show all (admin)'), checked: showsAll, onClick: onToggleAll },
          ]}
        />
      )}
    </>
  )
}
