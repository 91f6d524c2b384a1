/*
 * Sorts missions into tabs and shows each tab as its own refreshable list. The created, doing and
 * done tabs are cut from one shared source of the user's missions, while open and admin read paged
 * sources of their own. The screen computes the tab counts; each MissionTabPage then loads its
 * source, and `listOf` filters and orders the result. An empty result goes to NoMissions, which
 * looks for the reason before it falls back to the tab's standard text.
 */
import { type ReactNode, useState } from 'react'
import { MdAddTask, MdAssignment, MdAssignmentTurnedIn, MdExplore, MdLock } from 'react-icons/md'
import type { PagedSource } from '../backend/pagedSource.ts'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { type MissionTab, missionTabs } from '../core/kinds.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { CountTab } from '../ui/controls/CountTab.tsx'
import { EdgeSwipeBack } from '../ui/controls/EdgeSwipeBack.tsx'
import { EmptyStateView } from '../ui/controls/EmptyStateView.tsx'
import { LazyRows } from '../ui/controls/LazyRows.tsx'
import { NextPage } from '../ui/controls/NextPage.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { PullToRefresh } from '../ui/controls/PullToRefresh.tsx'
import { Scroller } from '../ui/controls/Scroller.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { TabPages } from '../ui/controls/TabPages.tsx'
import { Tabs } from '../ui/controls/Tabs.tsx'
import { TitleWithSubtitle } from '../ui/controls/TitleWithSubtitle.tsx'
import { missionTabTexts } from '../ui/kindTexts.ts'
import { useText } from '../ui/strings.ts'
import { NewMissionButton } from './HomeSections.tsx'
import type { Mission } from './mission.ts'
import { MissionListCard } from './MissionListCard.tsx'
import { canSubmitNow, first, isHiddenByJoinBlock, isMissionEnded, missionTabOf, sortMissions } from './missionRules.ts'
import styles from './MissionsScreen.module.css'
import { adminMissionsProvider, myMissionsProvider, openMissionPages, openMissionsProvider } from './missionSources.ts'
import { unlockExplanation, unlockText } from './missionTexts.ts'

/** Lists of the whole community's missions, which arrive page by page. */
const pages: Partial<Record<MissionTab, PagedSource<Mission>>> = { open: openMissionPages, admin: adminMissionsProvider }

/** Every mission that concerns the user, by what there is to do about it. */
export function MissionsScreen({ initialTab }: { initialTab: MissionTab | undefined }) {
  const t = useText()
  const { data: profile } = useSource(userProfileProvider)
  // Until the missions arrive this is an empty list, so the counts start at 0 instead of blocking
  // the screen.
  const mine = useSource(myMissionsProvider).data ?? []
  // The tab counts only missions that the user could still join, so joined ones are taken out here
  // and again in `listOf`.
  const unjoined = (useSource(openMissionsProvider).data ?? []).filter(({ isMember }) => !isMember)
  // `initialTab` matters only at the first render; a later change of the prop doesn't move the
  // user to another tab.
  const [chosen, setTab] = useState<MissionTab>(initialTab ?? 'created')
  // Without a loaded profile `isAdmin` is undefined, so the admin tab stays hidden until the
  // profile proves otherwise.
  const tabs = missionTabs.filter((name) => name !== 'admin' || profile?.isAdmin)
  // The choice itself is kept. Someone who opens the screen on "admin" sees "created" while the
  // profile loads, then moves to "admin" once that tab exists.
  const tab = tabs.includes(chosen) ? chosen : 'created'
  const inTab = (name: MissionTab) => mine.filter((mission) => missionTabOf(mission) === name)
  // Done and admin have no entry, so the `count={0}` in the label stands for them. `attention`
  // marks a tab where something can be done: a submission to review, a report to submit, or a
  // mission that nothing blocks the user from joining.
  const counts: Partial<Record<MissionTab, { count: number; attention: boolean }>> = {
    created: { count: inTab('created').length, attention: inTab('created').some(({ pendingReviews = 0 }) => pendingReviews > 0) },
    doing: { count: inTab('doing').length, attention: inTab('doing').some(canSubmitNow) },
    open: { count: unjoined.length, attention: unjoined.some(({ joinBlock }) => !joinBlock) },
  }
  // The button for a new mission needs at least one app of the user's own; while the profile is
  // loading the number counts as 0 and the button is absent.
  return (
    <Page
      scrollsItself title={t('Nhiệm vụ đặc biệt', 'Special missions')}
      header={(
        <Tabs
          scrollable label={t('Nhiệm vụ đặc biệt', 'Special missions')} value={tab} onChange={setTab}
          options={tabs.map((value) => ({
            value, label: <CountTab label={t(...missionTabTexts[value])} count={0} {...counts[value]} />,
          }))}
        />
      )}
      floating={(profile?.myAppsCount ?? 0) > 0 && <NewMissionButton />}
    >
      <EdgeSwipeBack>
        <TabPages value={tab} onChange={setTab} pages={Object.fromEntries(tabs.map((name) => [name, <MissionTabPage key={name} tab={name} />]))} />
      </EdgeSwipeBack>
    </Page>
  )
}

/**
 * Handed to LazyRows as the height of one card. It has to be kept in step with the card's layout.
 */
const rowHeight = 112

function MissionTabPage({ tab }: { tab: MissionTab }) {
  const scope = useScope()
  // Undefined for created, doing and done. It serves two purposes: it selects the source, and it
  // decides whether a next page can be loaded.
  const more = pages[tab]
  const source = more ?? myMissionsProvider
  const missions = useSource(source)
  // Refreshes the tab's source, not just its visible part: pulling down in "doing" also renews
  // "created" and "done", which share it.
  const refreshMissionTab = () => scope.refresh(source)
  const list = (
    <AsyncView value={missions} loading={<SkeletonList count={4} leadingSize={44} />}>
      {(all) => {
        // Filtering may leave nothing of the pages loaded so far although later ones have
        // something to show. NextPage is therefore rendered below the empty view too. `hasJoined`
        // looks at the unfiltered list, because the open tab has already dropped joined missions
        // from `shown`.
        const shown = listOf(tab, all)
        return (
          <>
            {shown.length === 0
              ? <NoMissions tab={tab} hasJoined={all.some(({ isMember }) => isMember)} />
              : <Content>{tab === 'done' ? <DoneMissions missions={shown} /> : <MissionRows missions={shown} />}</Content>}
            {more && <NextPage of={more} />}
          </>
        )
      }}
    </AsyncView>
  )
  // While there is nothing to refresh, a failure has its own retry.
  return missions.data ? <PullToRefresh onRefresh={refreshMissionTab}>{list}</PullToRefresh> : <Scroller>{list}</Scroller>
}

/**
 * The mission's id is the key, so a card keeps its identity when a refresh changes the order.
 */
const MissionRows = ({ missions }: { missions: readonly Mission[] }) => (
  <LazyRows items={missions} rowHeight={rowHeight}>{(mission) => <MissionListCard key={mission.id} mission={mission} />}</LazyRows>
)

/**
 * The finishing time if there is one, else the creation time. With neither it is 0, which puts the
 * mission last when the newest come first.
 */
const timeOf = ({ finishedAt, createdAt }: Mission): number => (finishedAt ?? createdAt)?.getTime() ?? 0

/** What waits for the user comes first. */
function listOf(tab: MissionTab, all: readonly Mission[]): readonly Mission[] {
  // Returned as it came, without filter or sorting, so the order of the pages is preserved.
  if (tab === 'admin') return all
  if (tab === 'open') {
    // Missions that a join block hides are dropped; those with a block that doesn't hide them
    // stay, and the missing `joinBlock` is what the ordering looks for.
    return sortMissions(all.filter((mission) => !mission.isMember && !isHiddenByJoinBlock(mission)), first(({ joinBlock }) => !joinBlock))
  }
  // `filter` makes a new array. The `sort` calls below work in place, and without this copy they
  // would reorder the data held by the source.
  const mine = all.filter((mission) => missionTabOf(mission) === tab)
  if (tab === 'doing') return sortMissions(mine, first(canSubmitNow))
  // Most pending reviews first, a missing count being 0: counts of 0, 3 and 1 become 3, 1, 0.
  // Equal counts keep their order.
  if (tab === 'created') return mine.sort((a, b) => (b.pendingReviews ?? 0) - (a.pendingReviews ?? 0))
  // Running missions count as 0 and ended ones as 1, so running comes first. Only when both are
  // alike is the difference 0, and then the later time wins.
  return mine.sort((a, b) => Number(isMissionEnded(a)) - Number(isMissionEnded(b)) || timeOf(b) - timeOf(a))
}

/**
 * Splits the list into missions that still run for others and those that have ended. Both parts
 * keep the order that `listOf` gave them.
 */
function DoneMissions({ missions }: { missions: readonly Mission[] }) {
  const t = useText()
  const ended = missions.filter(isMissionEnded)
  const running = missions.filter((mission) => !isMissionEnded(mission))
  // With nothing running there is nothing to set apart, so the ended missions appear without
  // headings.
  if (running.length === 0) return <MissionRows missions={ended} />
  return (
    <>
      <TitleWithSubtitle
        title={t('Bạn đã xong phần mình', 'Your part is done')}
        subtitle={t(
          'Nhiệm vụ vẫn đang chạy cho người khác. Khi nhiệm vụ kết thúc, bạn xóa được khỏi danh sách.',
          'These missions are still running for others. You can remove them from your list once they end.',
        )}
      />
      <MissionRows missions={running} />
      {ended.length > 0 && (
        <div className={styles.ended}>
          <TitleWithSubtitle
            title={t('Đã kết thúc', 'Ended')}
            subtitle={t(
              'Tự xóa khỏi danh sách sau 48 giờ. Muốn giữ lại để xem sau thì nhấn ⋮ → Giữ lại; muốn xóa liền thì nhấn nhãn đếm ngược hoặc ⋮ → Xóa.',
              'Removed from your list automatically after 48 hours. To keep one for later, tap ⋮ → Keep; to remove now, tap the countdown or ⋮ → Delete.',
            )}
          />
          <MissionRows missions={ended} />
        </div>
      )}
    </>
  )
}

/**
 * A pair in the order that `t` expects, so it can be spread into the call. This lets the table
 * below live outside the components, where no translation function exists yet.
 */
type Texts = readonly [vi: string, en: string]

/**
 * The Record type demands an entry for each tab, while the subtitle may be left out, as for admin.
 */
const emptyTexts: Record<MissionTab, { icon: ReactNode; title: Texts; subtitle?: Texts }> = {
  created: {
    icon: <MdAddTask />,
    title: ['Bạn chưa có nhiệm vụ nào đang chạy', 'No running missions'],
    subtitle: [
      'Tạo nhiệm vụ để thuê tester test kỹ, test liên tục hay nhận xét góp ý cho app của bạn. Nhiệm vụ đã kết thúc nằm ở tab Đã xong.',
      'Create a mission to hire testers for deep testing, continuous testing or written reviews and feedback for your app. Finished missions are in the Done tab.',
    ],
  },
  doing: {
    icon: <MdAssignment />,
    title: ['Bạn chưa làm nhiệm vụ nào', "You're not doing any missions"],
    subtitle: [
      'Tham gia nhiệm vụ ở tab Đang mở để nhận thưởng. Làm xong phần của bạn thì nhiệm vụ chuyển qua tab Đã xong.',
      'Join a mission in the Open tab to earn rewards. Once your part is done, it moves to the Done tab.',
    ],
  },
  open: {
    icon: <MdExplore />,
    title: ['Chưa có nhiệm vụ nào đang mở', 'No open missions'],
    subtitle: [
      'Nhiệm vụ mới được hệ thống mở công khai vào một giờ ngẫu nhiên trong 24h sau khi chủ app tạo. Bạn sẽ nhận thông báo khi có nhiệm vụ mới.',
      'New missions go public at a random time within 24h after the owner creates them. You get a notification when one opens.',
    ],
  },
  done: {
    icon: <MdAssignmentTurnedIn />,
    title: ['Chưa có nhiệm vụ nào xong', 'No finished missions yet'],
    subtitle: [
      'Nhiệm vụ đã kết thúc, đã hủy, hoặc bạn đã làm xong phần của mình sẽ hiện ở đây.',
      'Missions that ended, were cancelled, or where you finished your part show up here.',
    ],
  },
  admin: { icon: <MdAssignment />, title: ['Chưa có nhiệm vụ nào đang mở', 'No open missions'] },
}

/** `hasJoined`: the user takes part in whatever the list could show. */
function NoMissions({ tab, hasJoined }: { tab: MissionTab; hasJoined: boolean }) {
  const t = useText()
  // While the profile is loading this is 0, so the locked view appears only once reports are known
  // to be missing.
  const missing = useSource(userProfileProvider).data?.missionReportsMissing ?? 0
  const { icon, title, subtitle } = emptyTexts[tab]
  // Checked before `hasJoined`, so a user who still owes reports learns how to unlock missions
  // even after joining some.
  if (tab === 'open' && missing > 0) {
    return (
      <EmptyStateView
        scrollable icon={<MdLock />} title={unlockText(t, missing)}
        subtitle={<span className={styles.explanation}>{unlockExplanation(t, missing)}</span>}
      />
    )
  }
  // One joined mission in the loaded list is enough here, because this view appears only when none
  // of the loaded missions could be shown.
  if (tab === 'open' && hasJoined) {
    return (
      <EmptyStateView
        scrollable icon={icon} title={t('Bạn đã tham gia hết nhiệm vụ đang mở.', "You've joined every open mission.")}
        subtitle={t('Nhiệm vụ bạn đã tham gia nằm ở tab Đang làm nha.', 'Missions you joined are in the Doing tab.')}
      />
    )
  }
  // The check on `subtitle` keeps an absent pair from being spread, which would throw.
  return <EmptyStateView scrollable icon={icon} title={t(...title)} subtitle={subtitle && t(...subtitle)} />
}
