/*
 * Lays out the content of the Today tab: notices and quota on top, then the group's apps, then the
 * sections that lie side by side, and the user's own apps at the end. `buildTodaySections` sorts
 * the apps into these places in one go, and each place gets its share from that result. The chosen
 * section lives in `todaySectionProvider`, while a pager holds the position on the way to it. Dots
 * and swipes both write the atom, and an effect then slides the pager to match.
 */
import { useAtomValue } from 'jotai'
import { type ReactNode, useEffect, useMemo, useState } from 'react'
import { MdCardGiftcard, MdInbox, MdRocketLaunch } from 'react-icons/md'
import { useScope } from '../../backend/scope.ts'
import { isGuestProvider } from '../../backend/session.ts'
import { appSettingsProvider } from '../../backend/settings.ts'
import { useSource } from '../../backend/source.ts'
import { userProfileProvider } from '../../backend/userProfile.ts'
import { isUiToggleOn, todayListModes } from '../../core/kinds.ts'
import { pathTo } from '../../core/paths.ts'
import type { AppListing } from '../../records/appListing.ts'
import { dailyQuotaStatusProvider, todayProductionAppsProvider } from '../../records/todayBundle.ts'
import { useReducedMotion } from '../../ui/activity.ts'
import { AsyncView } from '../../ui/controls/AsyncView.tsx'
import { Button } from '../../ui/controls/Button.tsx'
import { EmptyStateView } from '../../ui/controls/EmptyStateView.tsx'
import { LazyRows } from '../../ui/controls/LazyRows.tsx'
import { PagedSliverStack } from '../../ui/controls/PagedSliverStack.tsx'
import { createSectionPager } from '../../ui/controls/sectionPager.ts'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { plural } from '../../ui/strings/english.ts'
import { useDrag } from '../../ui/useDrag.ts'
import { useUnsentReports } from '../send/reportQueue.ts'
import { FavoritesSection } from './FavoritesSection.tsx'
import { GroupQuotaCard } from './GroupQuotaCard.tsx'
import { SectionHeader } from './SectionHeader.tsx'
import { todaySectionProvider } from './sections.ts'
import { TodayAppRow } from './TodayAppRow.tsx'
import { type AppSection, buildTodaySections, type TodaySections } from './todayApps.ts'
import styles from './TodayLists.module.css'
import { GoogleGroupNotice, GuestTodayBanner, TodayFreshnessLine } from './TodayNotices.tsx'

/**
 * The highest position of the pager. A section is known by its index in `todayListModes`, so the
 * children of `PagedSliverStack` must stand in that same order; adding a mode means adding a child
 * at the same place.
 */
const lastSection = todayListModes.length - 1
/**
 * What `LazyRows` is told about the height of a `TodayAppRow`. When the layout of the row changes,
 * this number has to be checked along with it.
 */
const rowHeight = 88

/** Where the user stands today, the group's apps, and four sections of apps side by side. */
export function TodayLists({ apps, missions }: { apps: readonly AppListing[]; missions?: ReactNode }) {
  const isGuest = useAtomValue(isGuestProvider)
  const { data: profile } = useSource(userProfileProvider)
  const production = useSource(todayProductionAppsProvider)
  const status = useAtomValue(dailyQuotaStatusProvider).data
  const showTested = isUiToggleOn(useAtomValue(appSettingsProvider), 'testedToday')
  const unsent = useUnsentReports()
  // The unsent reports go in so that an app whose report still waits here isn't hidden along with
  // the tested ones. Until the production apps have loaded, an empty list stands in for them, and
  // the other sections can be shown already.
  const sections = useMemo(
    () => buildTodaySections(apps, production.data ?? [], showTested, unsent), [apps, production.data, showTested, unsent])
  const { pager, selectNext, swipe } = useSections()
  // False while the quota status is still unknown. The group block can appear even then, because
  // having group apps is enough for it.
  const isInGroup = status?.mode === 'group'
  return (
    <div className={styles.tab} {...swipe}>
      <TodayFreshnessLine />
      {isGuest ? <GuestTodayBanner /> : <GroupQuotaCard status={status} groupApps={sections.group.all} gems={profile?.gems} />}
      {!isGuest && profile && missions}
      {profile && !profile.groupJoinedVerifiedAt && <GoogleGroupNotice />}
      {(isInGroup || sections.group.all.length > 0) && (
        <GroupApps apps={sections.group} groupId={status?.groupId} groupSeq={profile?.groupSeq} />
      )}
      <SectionHeader sections={sections} position={pager.position} isInGroup={isInGroup} onNext={selectNext} />
      <PagedSliverStack position={pager.position}>
        <SectionList key="normal" section={sections.normal} empty={<TodayEmptyState />} />
        <SectionList key="bonus" section={sections.bonus} empty={<BonusEmptyState />} />
        <FavoritesSection key="favorites" position={pager.position} />
        <AsyncView key="production" value={production}>
          {() => <SectionList section={sections.production} empty={<ProductionEmptyState />} checkDevice />}
        </AsyncView>
      </PagedSliverStack>
      {sections.own.length > 0 && <OwnApps apps={sections.own} />}
    </div>
  )
}

/** The chosen section, and the place on the way to it: by the dots, or by a finger that moves the lists sideways. */
function useSections() {
  const scope = useScope()
  const reducedMotion = useReducedMotion()
  const section = todayListModes.indexOf(useAtomValue(todaySectionProvider))
  // The initializer keeps one pager for the life of the component. The section passed here counts
  // for the first render alone; later choices arrive through the effect below.
  const [pager] = useState(() => createSectionPager(section, lastSection))
  // Follows the atom rather than the dots or the finger, so a section chosen from elsewhere moves
  // the lists too.
  useEffect(() => pager.slideTo(section, reducedMotion), [pager, section, reducedMotion])
  // `pager.stop` is returned, not called: React runs it as the cleanup, so that no slide goes on
  // after the tab is gone.
  useEffect(() => pager.stop, [pager])
  // An index outside the list falls back to 'normal'.
  const select = (index: number) => scope.set(todaySectionProvider, todayListModes[index] ?? 'normal')
  const swipe = useDrag({
    axis: 'x',
    onStart: pager.grab,
    // Turns pixels into a share of a section, one section being as wide as the body. The sign
    // flips because a finger moving left brings up the next section: on a body 400 wide, a step of
    // -100 moves the position by +0.25.
    onMove: ({ stepX }) => pager.moveBy(-stepX / document.body.clientWidth),
    // `release` gets the speed in the same unit as the steps and answers with the index to settle
    // on. That index goes through the atom like any other choice.
    onEnd: ({ speedX }) => select(pager.release(-speedX / document.body.clientWidth)),
    // A cancelled drag leaves the atom as it was, so the effect above wouldn't run. The lists have
    // to be sent back to the chosen section from here.
    onCancel: () => pager.slideTo(section),
  })
  // Wraps around: from the last of four sections, (3 + 1) % 4 gives 0, the first.
  return { pager, swipe, selectNext: () => select((section + 1) % todayListModes.length) }
}

interface SectionListProps {
  section: AppSection
  empty: ReactNode
  checkDevice?: boolean
}

/**
 * Looks at `all`, not at `shown`, to decide on the empty state. With 4 apps that are hidden
 * without exception, the user reads that 4 are hidden rather than that there are none.
 */
function SectionList({ section: { all, shown }, empty, checkDevice }: SectionListProps) {
  if (all.length === 0) return empty
  return (
    <>
      <LazyRows items={shown} rowHeight={rowHeight}>
        {(app) => <TodayAppRow key={app.id} app={app} highlightOwn checkDevice={checkDevice} />}
      </LazyRows>
      <HiddenLine count={all.length - shown.length} />
    </>
  )
}

function HiddenLine({ count }: { count: number }) {
  const t = useText()
  if (count === 0) return null
  return (
    <p className={styles.hidden}>
      {t(
        `Đã ẩn ${count} app đã test hôm nay`,
        `${count} ${plural(count, 'app tested today is hidden', 'apps tested today are hidden')}`,
      )}
    </p>
  )
}

interface GroupAppsProps {
  apps: TodaySections['group']
  groupId: string | undefined
  groupSeq: number | undefined
}

/**
 * The id comes from the quota status and the number from the profile, so either can be there
 * before the other. Until the number is known the title does without it, and until the id is known
 * the button is disabled, as there is no page to go to.
 */
function GroupApps({ apps: { all, shown }, groupId, groupSeq }: GroupAppsProps) {
  const t = useText()
  const { push } = useNavigation()
  const count = all.length
  return (
    <section className={styles.group}>
      <div className={styles.groupHeader}>
        <h2 className="title-medium">
          {groupSeq === undefined ? t('App trong nhóm', 'Apps in the group') : t(`Nhóm #${groupSeq}`, `Group #${groupSeq}`)}
        </h2>
        <Button
          kind="text" disabled={groupId === undefined}
          onClick={() => { if (groupId !== undefined) void push(pathTo('/group/:id', { id: groupId })) }}
        >
          {t(`${count} app · xem nhóm`, `${count} ${plural(count, 'app', 'apps')} · view group`)}
        </Button>
      </div>
      {shown.map((app) => <TodayAppRow key={app.id} app={app} />)}
      <HiddenLine count={count - shown.length} />
    </section>
  )
}

/**
 * An own app can stand here and in the normal section at once, so hiding or moving it in one place
 * doesn't do so in the other. `highlightOwn` is left off because in this list it would set nothing
 * apart.
 */
function OwnApps({ apps }: { apps: readonly AppListing[] }) {
  const t = useText()
  return (
    <section className={styles.own}>
      <h2 className="title-medium">{t('App của bạn', 'Your apps')}</h2>
      {apps.map((app) => <TodayAppRow key={app.id} app={app} />)}
    </section>
  )
}

/**
 * Appears when the normal section has no apps whatsoever, not when they are just hidden for today.
 */
function TodayEmptyState() {
  const t = useText()
  const { push } = useNavigation()
  return (
    <EmptyStateView
      scrollable icon={<MdInbox />}
      title={t('Chưa có app nào của người khác đang cần test', 'No apps from others need testing yet')}
      subtitle={t('Hãy đăng app của bạn và mời bạn bè cùng tham gia.', 'Add your app and invite friends to join.')}
      actionLabel={t('Đăng app của tôi', 'Add my app')} onAction={() => void push('/apps/new')}
    />
  )
}

function BonusEmptyState() {
  const t = useText()
  return (
    <EmptyStateView
      scrollable icon={<MdCardGiftcard />} title={t('Chưa có app nào thưởng thêm', 'No bonus apps yet')}
      subtitle={t(
        'Chủ app bật "Thưởng thêm" ở trang app của mình thì app hiện ở đây — người test nhận thêm điểm mỗi ngày.',
        'When app owners turn on "Bonus reward" on their app page, the app shows up here — testers earn extra points every day.',
      )}
    />
  )
}

/**
 * Belongs inside `AsyncView`: before the source has data, `sections.production` is empty as well,
 * and this text would then claim something that isn't known yet.
 */
function ProductionEmptyState() {
  const t = useText()
  return (
    <EmptyStateView
      scrollable icon={<MdRocketLaunch />} title={t('Chưa có app nào lên Production', 'No apps in Production yet')}
      subtitle={t(
        'App của thành viên lên Google Play chính thức sẽ hiện ở đây, kể cả khi chủ app đang tạm dừng nhận test.',
        "Members' apps that go live on Google Play show up here, even when the owner has paused testing.",
      )}
    />
  )
}
