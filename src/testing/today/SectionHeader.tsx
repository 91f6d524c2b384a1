/*
 * Shows the title, the dots and the count of the section in view while the sections are swiped.
 * The shared position arrives in two ways. Rounded, it renders the header again when another
 * section becomes the nearest; unrounded, it goes through useDotWeights straight into the styles
 * of the dots. Titles, counts, labels and glows are all picked by index, so they rely on one
 * order: normal, bonus, favorites, production.
 */
import { useAtomValue } from 'jotai'
import { useEffect, useRef, useSyncExternalStore } from 'react'
import { MdSearch } from 'react-icons/md'
import { todayListModes } from '../../core/kinds.ts'
import type { Observable } from '../../core/observable.ts'
import { favoritesGateProvider } from '../../quota/quota.ts'
import type { AppListing } from '../../records/appListing.ts'
import { useAfterFirstFrame, useAnimationsActive } from '../../ui/activity.ts'
import { CrossFadeStackSwitcher } from '../../ui/controls/CrossFadeStackSwitcher.tsx'
import { DotsButton } from '../../ui/controls/DotsButton.tsx'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { dotWeights } from '../../ui/controls/sectionPager.ts'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { plural } from '../../ui/strings/english.ts'
import styles from './SectionHeader.module.css'
import { favoriteAppsProvider, productionAppsHereProvider } from './sections.ts'
import { bonusSlotsLeftToday, isDoneToday, type TodaySections } from './todayApps.ts'

interface SectionHeaderProps {
  sections: TodaySections
  /**
   * The place in fractions: 1.5 is halfway between the sections 1 and 2.
   */
  position: Observable<number>
  /** The user's tests belong to a group, the open apps are a choice. */
  isInGroup: boolean
  onNext: () => void
}

/** The name and the count of the section in view, between them the dots that lead to the next one. */
export function SectionHeader({ sections, position, isInGroup, onNext }: SectionHeaderProps) {
  const t = useText()
  const { push } = useNavigation()
  // Rounding keeps the snapshot equal during most of a swipe, so React renders again only when the
  // number changes, as from 0.4 to 0.6.
  const section = useSyncExternalStore(position.subscribe, () => Math.round(position.get()))
  // Holds back ProductionCount, and with it the reading of productionAppsHereProvider, until the
  // first frame is over.
  const isAfterFirstFrame = useAfterFirstFrame()
  const isSearchOpen = useAtomValue(favoritesGateProvider) === 'open'
  const testing = isInGroup ? t('App Pool (không bắt buộc)', 'Pool apps (optional)') : t('App cần test', 'Apps to test')
  // The first two sections share theirs.
  const titles = [testing, t('App ưa thích', 'Favorite apps'), 'Production']
  // Three titles serve four sections: 0 and 1 both lead to title 0, section 2 to title 1 and
  // section 3 to title 2. The counts have an entry for each section and take the index as it is.
  return (
    <div className={styles.header}>
      <h2 className={styles.title}>
        <CrossFadeStackSwitcher
          index={Math.max(0, section - 1)}
          pages={titles.map((title) => <div key={title} className="title-medium ellipsis">{title}</div>)}
        />
      </h2>
      <SectionFilterIndicator sections={sections} position={position} section={section} onClick={onNext} />
      {isSearchOpen && (
        <IconButton
          icon={<MdSearch />} label={t('Tìm app / tester', 'Search apps / testers')} className={styles.search}
          onClick={() => void push('/search')}
        />
      )}
      <div className={styles.count}>
        <CrossFadeStackSwitcher
          index={section} alignment="right" delay={700}
          pages={[
            <TestedCount key="normal" apps={sections.normal.all} />,
            <TestedCount key="bonus" apps={sections.bonus.all} isHiddenWhenEmpty />,
            <FavoritesCountLabel key="favorites" />,
            isAfterFirstFrame && <ProductionCount key="production" apps={sections.production.all} />,
          ]}
        />
      </div>
    </div>
  )
}

function TestedCount({ apps, isHiddenWhenEmpty = false }: { apps: readonly AppListing[]; isHiddenWhenEmpty?: boolean }) {
  const t = useText()
  // The user's own apps count neither as done nor in the total: five apps, one of them the user's
  // and two of the others done, give 2/4.
  const others = apps.filter((app) => !app.isOwner)
  const done = others.filter(isDoneToday).length
  // Used for the bonus section. The normal one shows 0/0 when it has no apps of others, and that
  // counts as complete.
  if (isHiddenWhenEmpty && others.length === 0) return null
  const count = `${done}/${others.length}`
  return <span data-complete={done === others.length}>{t(`${count} app`, `${count} apps`)}</span>
}

function FavoritesCountLabel() {
  const t = useText()
  const apps = useAtomValue(favoriteAppsProvider)
  // No count before the lists are known, since a 0 would look like a result.
  if (!apps) return null
  const count = apps.favorites.length + apps.returned.length
  return t(`${count} app`, `${count} ${plural(count, 'app', 'apps')}`)
}

function ProductionCount({ apps }: { apps: readonly AppListing[] }) {
  const t = useText()
  const here = useAtomValue(productionAppsHereProvider)
  const count = t(`${apps.length} app`, `${apps.length} ${plural(apps.length, 'app', 'apps')}`)
  // With two of five on this phone it reads 2/5 apps, with none just 5 apps. Singular or plural
  // follows the total. The user's own apps aren't left out here, unlike in TestedCount.
  return here < 1 ? count : `${here}/${count}`
}

interface SectionFilterIndicatorProps {
  sections: TodaySections
  position: Observable<number>
  section: number
  onClick: () => void
}

function SectionFilterIndicator({ sections, position, section, onClick }: SectionFilterIndicatorProps) {
  const t = useText()
  const isActive = useAnimationsActive()
  const dots = useDotWeights(position)
  // One app of someone else is enough, if it isn't done today and still has a bonus slot; the glow
  // ends with the last such app.
  const paysNow = sections.bonus.all.some((app) => !app.isOwner && !isDoneToday(app) && bonusSlotsLeftToday(app) > 0)
  // These texts and the glows below must follow the order of todayListModes, from which the dots
  // are drawn.
  const texts = [
    t('Đang hiện: app cần test', 'Showing: apps to test'),
    t('Đang hiện: app có thưởng thêm', 'Showing: apps with bonus rewards'),
    t('Đang hiện: app ưa thích', 'Showing: favorite apps'),
    t('Đang hiện: app đã lên Production', 'Showing: apps live in Production'),
  ]
  const glows = [false, paysNow, false, sections.production.all.length > 0]
  // useDotWeights looks for the fill as the first child of each dot, so the b has to stay directly
  // inside the i, and the dots directly inside the element that gets the ref.
  return (
    <DotsButton ref={dots} label={texts[section] ?? ''} className={styles.dots} data-moving={isActive} onClick={onClick}>
      {todayListModes.map((mode, index) => <i key={mode} className={styles[mode]} data-glowing={glows[index]}><b /></i>)}
    </DotsButton>
  )
}

/** Fills the dots while the sections move, without rendering anything again. */
function useDotWeights(position: Observable<number>) {
  const dots = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    // The last whole place that was reached. During a swipe from 1 to 1.4 it stays 1, so
    // dotWeights learns where the movement began as well as where it is.
    let settled = Math.round(position.get())
    const fill = (place: number) => {
      const isSettled = Number.isInteger(place)
      if (isSettled) settled = place
      dots.current?.toggleAttribute('data-settled', isSettled)
      const weights = dotWeights(place, settled, todayListModes.length)
      for (const [index, weight] of weights.entries()) {
        const filling = dots.current?.children[index]?.firstElementChild
        // The JSX gives the b no style of its own, so a later render leaves this opacity in place.
        if (filling instanceof HTMLElement) filling.style.opacity = String(weight)
      }
    }
    // Draws the starting place, so the dots are right before anything moves. The subscription
    // below follows the changes, and what it returns ends it on unmount or for another position.
    fill(position.get())
    return position.subscribe(fill)
  }, [position])
  return dots
}
