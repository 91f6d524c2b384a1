/*
 * Builds the head of a mission's page from the mission alone: icon, names, reward, a status line
 * when there is something to say, and buttons for the app. The buttons depend on a package name,
 * and the store button also on the rating kind. Opening the app prefers the installed one and
 * falls back to its store page.
 */
import { MdCardGiftcard, MdDownload, MdOpenInNew, MdShop } from 'react-icons/md'
import { useSource } from '../backend/source.ts'
import { formatTimeDayMonth } from '../core/formats.ts'
import { launchInstalledApp, openPlayStore } from '../platform/device.ts'
import { installStateProvider } from '../records/appSources.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { Divider } from '../ui/controls/Divider.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { type Translate, useText } from '../ui/strings.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import { EscrowStatusChip } from './EscrowStatusChip.tsx'
import type { Mission } from './mission.ts'
import { MissionIcon } from './MissionIcon.tsx'
import { isMissionActive } from './missionRules.ts'
import styles from './MissionSummaryCard.module.css'
import { missionRewardLine, missionStatusLabel } from './missionTexts.ts'

/** The head of a mission's page: the app, the reward, and the way to the app. */
export function MissionSummaryCard({ mission }: { mission: Mission }) {
  const t = useText()
  const { title, appName, ownerName, appProduction, kind } = mission
  // A missing or blank name becomes an empty string, which removes the whole row of buttons. Both
  // buttons receive the trimmed name.
  const packageName = mission.packageName?.trim() ?? ''
  const status = statusLine(t, mission)
  return (
    <Card className={styles.card}>
      <div className={styles.head}>
        <MissionIcon mission={mission} size={48} />
        <div className={styles.texts}>
          <h2 className="title-medium">{title}</h2>
          <p className="muted ellipsis">{appName} · {ownerName}</p>
          {appProduction && <p><b>{t('App production', 'Production app')}</b></p>}
          <EscrowStatusChip mission={mission} />
        </div>
      </div>
      <Divider />
      <p className={styles.reward}><MdCardGiftcard /><b>{missionRewardLine(t, mission)}</b></p>
      {status !== '' && <p className="title-small">{status}</p>}
      {packageName !== '' && (
        <div className="button-row">
          <OpenAppButton packageName={packageName} />
          {kind === 'rating' && <StoreButton packageName={packageName} />}
        </div>
      )}
    </Card>
  )
}

/**
 * Returns an empty string when there is nothing to say, and the card then leaves the paragraph
 * out.
 */
function statusLine(t: Translate, mission: Mission): string {
  const { status, kind, joinUntil } = mission
  // A paused mission gets no line here; other inactive states show their label.
  if (!isMissionActive(mission)) return status === 'paused' ? '' : missionStatusLabel(t, status)
  // Only a streak has a joining deadline worth showing, and only while it lies ahead; a deadline
  // equal to the current time counts as past. The clock is read during rendering, so the line
  // disappears at the next render, not at the exact moment.
  if (kind !== 'streak' || !joinUntil || joinUntil.getTime() <= Date.now()) return ''
  const time = formatTimeDayMonth(joinUntil)
  return t(`Nhận người tới ${time}`, `Joining until ${time}`)
}

/** A phone that can't tell tries to open the app first. */
function OpenAppButton({ packageName }: { packageName: string }) {
  const t = useText()
  // Compared strictly with false: while the state is loading or unknown, `data` is undefined and
  // the button still says "Open app".
  const isMissing = useSource(installStateProvider(packageName)).data === false
  const open = async () => {
    // A known missing app skips the launch and goes straight to the store. A launch that reports
    // failure falls through to the store as well.
    if (!isMissing && await launchInstalledApp(packageName)) return
    await openPlayStore(packageName)
  }
  return (
    <Button kind="outlined" icon={isMissing ? <MdDownload /> : <MdOpenInNew />} onClick={() => void open()}>
      {isMissing ? t('Cài đặt', 'Install') : t('Mở app', 'Open app')}
    </Button>
  )
}

function StoreButton({ packageName }: { packageName: string }) {
  const t = useText()
  const isMounted = useIsMounted()
  const { showToast } = useToast()
  const open = async () => {
    // The mounted check runs after the wait, since the user may have left the page meanwhile. The
    // toast appears only when the store didn't open and the button is still there.
    if (await openPlayStore(packageName) || !isMounted()) return
    showToast(t('Không mở được Play Store', 'Could not open the Play Store'), { error: true })
  }
  return <Button kind="outlined" icon={<MdShop />} onClick={() => void open()}>Google Play</Button>
}
