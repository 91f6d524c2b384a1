import { useAtomValue } from 'jotai'
import type { AppListing } from '../../records/appListing.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { CountdownBuilder } from '../../ui/controls/timers.tsx'
import { useText } from '../../ui/strings.ts'
import { TEST_SECONDS, testLaunchWindowOf } from '../send/screenshotRules.ts'
import { testLaunchTimes, todaysLaunchOf, useLaunchForTesting } from './testLaunch.ts'

interface TestAppButtonProps {
  app: AppListing
  /** For a phone without the app: takes the installed mark back. */
  onUninstalled: () => void
  /** For the report form. */
  compact?: boolean
}

/** Opens the app on this phone, and counts the seconds of its test. */
export function TestAppButton({ app, onUninstalled, compact = false }: TestAppButtonProps) {
  const t = useText()
  const launchForTesting = useLaunchForTesting()
  const launchedAt = todaysLaunchOf(useAtomValue(testLaunchTimes), app.id)
  const label = compact ? 'Test App' : t('Test app (mở app trên máy)', 'Test app (open it on this device)')
  return (
    <Button kind="tonal" wide={!compact} onClick={() => void launchForTesting(app, onUninstalled)}>
      🚀{' '}
      <CountdownBuilder deadline={launchedAt && launchedAt.getTime() + TEST_SECONDS * 1000}>
        {(now) => {
          const { secondsLeft } = testLaunchWindowOf(launchedAt, new Date(now))
          return secondsLeft >= 1 ? t(`Đang test… ${secondsLeft}s`, `Testing… ${secondsLeft}s`) : label
        }}
      </CountdownBuilder>
    </Button>
  )
}
