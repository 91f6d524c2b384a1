import { useAtomValue } from 'jotai'
import { useEffect, useState } from 'react'
import { AuthLinks } from '../accounts/AuthLinks.tsx'
import { maintenancePeriods } from '../backend/maintenance.ts'
import { createScope, type Scope, ScopeProvider } from '../backend/scope.ts'
import { type AppSettings, appSettingsProvider, loadAppSettings } from '../backend/settings.ts'
import { startShareIntents } from '../catalogue/form/shareIntents.ts'
import { DonateThanksWatcher } from '../notifications/inbox/DonateThanksWatcher.tsx'
import { followTappedMessages } from '../notifications/tappedMessages.ts'
import { startDeepLinks } from '../platform/deepLinks.ts'
import { RewardCoinOverlay } from '../points/rewards/RewardCoinOverlay.tsx'
import { DialogHost } from '../ui/controls/dialogs.tsx'
import { ToastHost } from '../ui/controls/ToastHost.tsx'
import { NavigationContext, openRoute } from '../ui/navigation.ts'
import { SlideInBanner } from '../ui/SlideInBanner.tsx'
import { StringsProvider, useText } from '../ui/strings.ts'
import { MaintenanceGate } from './MaintenanceScreen.tsx'
import { createPageStack, type PageStack } from './pageStack.ts'
import { PageStackView } from './PageStackView.tsx'
import { UpdateGate } from './UpdateGate.tsx'
import { useTheme } from './useTheme.ts'

interface Life {
  /** One for each maintenance period that ended. */
  period: number
  scope: Scope
  stack: PageStack
  /** Ends what reaches the pages from outside. */
  stopArrivals: () => void
}

function startLife(period: number, settings: AppSettings): Life {
  const scope = createScope()
  scope.set(appSettingsProvider, settings)
  const stack = createPageStack(period === 0 ? undefined : '/')
  return { period, scope, stack, stopArrivals: followArrivals(scope, stack) }
}

/** Links and shares from other apps, and tapped messages, open pages here; one that is in front already takes what is new by itself. */
function followArrivals(scope: Scope, stack: PageStack): () => void {
  const open = (route: string) => openRoute(stack, route)
  const stops = [startDeepLinks(open), startShareIntents(scope, open), followTappedMessages(scope, open)]
  return () => stops.forEach((stop) => stop())
}

function endLife({ scope, stack, stopArrivals }: Life): void {
  stopArrivals()
  stack.dispose()
  scope.close()
}

/** After a maintenance period everything starts again from the backend's current state. */
export function AppRoot({ settings }: { settings: AppSettings }) {
  const [life, setLife] = useState(() => startLife(0, settings))
  useEffect(() => maintenancePeriods.subscribe(async (period) => {
    const reloaded = await loadAppSettings()
    // Another period ended meanwhile: its own call goes on.
    if (period !== maintenancePeriods.get()) return
    endLife(life)
    setLife(startLife(period, reloaded))
  }), [life])
  return (
    <ScopeProvider key={life.period} scope={life.scope}>
      <AppRouterView stack={life.stack} />
    </ScopeProvider>
  )
}

function AppRouterView({ stack }: { stack: PageStack }) {
  const { locale, themeMode } = useAtomValue(appSettingsProvider)
  useTheme(themeMode)
  return (
    <StringsProvider locale={locale}>
      <Title />
      <AuthLinks />
      <NavigationContext value={stack}>
        <ToastHost>
          <SlideInBanner>
            <RewardCoinOverlay>
              <MaintenanceGate>
                <UpdateGate>
                  <PageStackView stack={stack} />
                  <DialogHost><DonateThanksWatcher /></DialogHost>
                </UpdateGate>
              </MaintenanceGate>
            </RewardCoinOverlay>
          </SlideInBanner>
        </ToastHost>
      </NavigationContext>
    </StringsProvider>
  )
}

/** The document starts with a title of its own, which would stand before one that is rendered. */
function Title() {
  const t = useText()
  useEffect(() => { document.title = t('Quorvel 12 tester', 'Quorvel 12 testers') }, [t])
  return null
}
