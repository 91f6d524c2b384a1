/*
 * Builds the mission parts of the home page: the open missions, the viewer's own missions, and the
 * button that creates a new one. The open missions pass through a filter that the user cycles with
 * the dots in the header, while the counter, the glow and the pulse always look at the unfiltered
 * list. When the number of visible rows changes, the parent element is marked for a moment. The
 * invitation to add a mission and the button start the same creation flow.
 */
import { clsx } from 'clsx'
import { useAtomValue } from 'jotai'
import { useLayoutEffect, useRef } from 'react'
import { MdAddTask } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { appSettingsProvider } from '../backend/settings.ts'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { missionTabs } from '../core/kinds.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Fab } from '../ui/controls/Fab.tsx'
import { FoldingRows } from '../ui/controls/FoldingRows.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import styles from './HomeSections.module.css'
import { CountedSectionHeader, MissionFilterDots, MissionUnlockGate, TapHereHint } from './ListControls.tsx'
import type { Mission } from './mission.ts'
import { MissionListCard } from './MissionListCard.tsx'
import { canSubmitNow, hasFreeSlots, isActionable, missionTabOf, needsResubmit, topPriorityMission } from './missionRules.ts'
import { myMissionsProvider, openMissionsProvider } from './missionSources.ts'
import { cycleMissionOpenFilter, missionOpenFilterProvider } from './openFilter.ts'
import { useStartNewMission } from './startNewMission.tsx'

/** The open missions among today's apps, as many as the viewer wants to see. */
export function SpecialMissionsSection() {
  const t = useText()
  const scope = useScope()
  // The raw value is kept beside the fallback list: undefined means not loaded yet, and the
  // invitation below must not appear until an answer is there.
  const open = useSource(openMissionsProvider).data
  const missions = open ?? []
  const filter = useAtomValue(missionOpenFilterProvider)
  // The hint beside the dots goes away once at least three tap days are recorded in the settings.
  const knowsDots = useAtomValue(appSettingsProvider).missionDotsTapDays.length >= 3
  const missing = useSource(userProfileProvider).data?.missionReportsMissing ?? 0
  const startNewMission = useStartNewMission()
  // 'all' lets everything through, 'unjoined' keeps missions without the viewer plus those that
  // need another submission, and 'none' keeps nothing.
  const shown = missions.filter((mission) => filter === 'all' || (filter === 'unjoined' && (!mission.isMember || needsResubmit(mission))))
  const first = topPriorityMission(missions)
  // An empty result falls back to the mission with the highest priority. With four open missions
  // and the filter at 'none', the list is empty after filtering, yet one card remains if
  // topPriorityMission names one.
  const visible = shown.length === 0 && first ? [first] : shown
  const section = useCalmBelow(visible.length)
  const joined = missions.filter(({ isMember }) => isMember).length
  const cycle = () => cycleMissionOpenFilter(scope)
  return (
    <section ref={section} className={styles.section}>
      <div className={styles.header}>
        <h2 className="title-medium ellipsis">{t('Nhiệm vụ đặc biệt', 'Special missions')}</h2>
        <MissionFilterDots filter={filter} glow={glowOf(missions)} pulses={missions.some(needsResubmit)} onClick={cycle} />
        {missions.length > 0 && !knowsDots && <TapHereHint onClick={cycle} />}
        {missions.length > 0 && (
          <span className={clsx(styles.count, joined === missions.length && styles.complete)}>
            {t(`${joined}/${missions.length} nhiệm vụ`, `${joined}/${missions.length} missions`)}
          </span>
        )}
      </div>
      {missing > 0 && <MissionUnlockGate missing={missing} />}
      <FoldingRows>{visible.map((mission) => <MissionListCard key={mission.id} mission={mission} />)}</FoldingRows>
      {open && visible.length === 0 && missing === 0 && filter !== 'none' && (
        <button type="button" className={`pressable ${styles.invitation}`} onClick={() => void startNewMission()}>
          {t('Chưa có việc gì hết. Nhấn vô đây để thêm việc.', 'No missions yet. Tap here to add one.')}
        </button>
      )}
    </section>
  )
}

/** What glows first: money that the viewer can earn, then anything else that waits. */
function glowOf(missions: readonly Mission[]): 'none' | 'gold' | 'vnd' {
  // A member earns by submitting, so it must be possible now; anyone else must first find a free
  // place. Owners are left out because the reward comes from them.
  const paysNow = (mission: Mission) =>
    mission.vnd && !mission.isOwner && (mission.isMember ? canSubmitNow(mission) : hasFreeSlots(mission))
  // Money is tested before everything else, so one payable mission outweighs any number of
  // missions that wait for points.
  if (missions.some(paysNow)) return 'vnd'
  return missions.some(isActionable) ? 'gold' : 'none'
}

/** Missions that arrive or go move what lies below: for a moment no tap reaches it. */
function useCalmBelow(count: number) {
  const section = useRef<HTMLElement>(null)
  // Starts at the first count, so the initial render does not count as a change.
  const last = useRef(count)
  // A layout effect runs before the browser paints, so the mark is set by the time the moved
  // content becomes visible.
  useLayoutEffect(() => {
    const list = section.current?.parentElement
    if (!list || last.current === count) return
    last.current = count
    list.dataset.settling = ''
    const timer = setTimeout(() => delete list.dataset.settling, 400)
    // If the count changes again within the 400 ms, this stops the old timer before a new period
    // begins; otherwise the old timer would end the new period early. It also removes the mark on
    // unmount.
    return () => {
      clearTimeout(timer)
      delete list.dataset.settling
    }
  }, [count])
  return section
}

/** What the user created or joined, at the end of the own apps. */
export function MyMissionsSection() {
  const t = useText()
  const { push } = useNavigation()
  const missions = useSource(myMissionsProvider).data ?? []
  // Picks the first tab, in the order of missionTabs, that holds at least one mission, so "View
  // all" does not open on an empty tab. An empty list finds none, and the whole section
  // disappears.
  const tab = missionTabs.find((name) => missions.some((mission) => missionTabOf(mission) === name))
  if (tab === undefined) return null
  return (
    <section>
      <CountedSectionHeader
        title={t('Nhiệm vụ của tôi', 'My missions')} count={missions.length}
        action={<Button kind="text" onClick={() => void push(`/missions?tab=${tab}`)}>{t('Xem tất cả', 'View all')}</Button>}
      />
      <FoldingRows>{missions.map((mission) => <MissionListCard key={mission.id} mission={mission} />)}</FoldingRows>
    </section>
  )
}

export function NewMissionButton() {
  const startNewMission = useStartNewMission()
  return <Fab extended icon={<MdAddTask />} label={useText()('Tạo nhiệm vụ', 'New mission')} onClick={() => void startNewMission()} />
}
