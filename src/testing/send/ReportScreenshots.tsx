/*
 * Renders the screenshot part of a report form: a heading with the button that launches the tested
 * app, a hint, and a pager whose add tile is held back by a countdown. The tile reads the app's
 * launch time from the shared `testLaunchTimes` atom and turns it into a deadline, so the wait
 * starts as soon as a launch is recorded there. Picking goes through `useAddScreenshots`, which
 * checks the launch window once more before it opens the gallery. When the app isn't on this
 * phone, the launch button gives way to a note and the wait is skipped.
 */
import { useAtomValue } from 'jotai'
import { MdOutlinePhotoCamera } from 'react-icons/md'
import { useSource } from '../../backend/source.ts'
import { formatDayKeyShort } from '../../core/formats.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { NetworkPhoto } from '../../ui/controls/NetworkPhoto.tsx'
import { ProgressRing } from '../../ui/controls/Progress.tsx'
import { CountdownBuilder } from '../../ui/controls/timers.tsx'
import { useText } from '../../ui/strings.ts'
import { TestAppButton } from '../install/TestAppButton.tsx'
import { testLaunchTimes, todaysLaunchOf } from '../install/testLaunch.ts'
import { openDuplicatePhotoViewer } from '../review/DuplicatePhotoViewer.tsx'
import { buildPhotoCatalogue } from '../review/photoCatalogue.ts'
import { myEarlierReportsProvider } from './earlierReports.ts'
import { type ReportForm, useAddScreenshots } from './reportForm.ts'
import styles from './ReportScreenshots.module.css'
import { AddScreenshotTile, ScreenshotPager } from './ScreenshotPager.tsx'
import { TEST_SECONDS, testLaunchWindowOf } from './screenshotRules.ts'

/** The screenshots of a report, with what their tester needs to take them. */
export function ReportScreenshots({ form, onUninstalled }: { form: ReportForm; onUninstalled: () => void }) {
  const t = useText()
  // `app` is undefined until its detail has loaded, and `isMissingHere` is false meanwhile, so
  // neither the launch button nor the note about another device shows too early.
  const { appId, app, isMissingHere, picked, maxImages, busy } = form
  const addScreenshotsFromGallery = useAddScreenshots(form)
  return (
    <section className={styles.section}>
      <div className={styles.heading}>
        <h2 className="title-small">{t('Ảnh chụp màn hình tối thiểu 1', 'Screenshots — at least 1')}</h2>
        {app && !isMissingHere && <TestAppButton compact app={app} onUninstalled={onUninstalled} />}
      </div>
      <ScreenshotHint />
      {isMissingHere && (
        <p className={styles.elsewhere}>
          {t(
            'App không có trên máy này. Nếu bạn test ở máy khác, hãy chuyển ảnh sang máy này rồi chọn từ album — chủ app sẽ xem xét chấp nhận.',
            "The app isn't on this device. If you tested on another device, transfer the screenshots here and pick them from your gallery — the app owner will decide whether to accept.",
          )}
        </p>
      )}
      <ScreenshotPager
        picked={picked} most={maxImages} busy={busy}
        addTile={<TimedAddTile appId={appId} isAlwaysReady={isMissingHere} busy={busy} onAdd={() => void addScreenshotsFromGallery()} />}
      >
        <EarlierShot appId={appId} />
      </ScreenshotPager>
    </section>
  )
}

export function ScreenshotHint() {
  const t = useText()
  return (
    <p className="body-small muted">
      {t(
        'Chụp ảnh trong app khác nhau mỗi ngày, test có tâm để Google ghi nhận',
        'Take different in-app screenshots every day — test for real so Google counts it',
      )}
    </p>
  )
}

interface TimedAddTileProps {
  appId: string
  /**
   * Skips the wait and the request to launch, for a tester whose app runs on another phone.
   */
  isAlwaysReady: boolean
  busy: boolean
  onAdd: () => void
}

/** Counts down until the app has been tested long enough. */
function TimedAddTile({ appId, isAlwaysReady, busy, onAdd }: TimedAddTileProps) {
  const t = useText()
  // Without a launch today there is no deadline to count to, and the tile shows at once with a
  // label that asks for one.
  const launchedAt = todaysLaunchOf(useAtomValue(testLaunchTimes), appId)
  return (
    <CountdownBuilder deadline={launchedAt && launchedAt.getTime() + TEST_SECONDS * 1000}>
      {(now) => {
        const { secondsLeft } = testLaunchWindowOf(launchedAt, new Date(now))
        // The wait comes before the add tile, so nothing can be picked through the pager while
        // seconds are left.
        if (secondsLeft > 0 && !isAlwaysReady) return <WaitTile secondsLeft={secondsLeft} />
        // An undefined label makes the tile fall back to its own "Add image". Without a launch the
        // tile can still be tapped: the handler then explains what is missing and opens no
        // gallery.
        const label = isAlwaysReady || launchedAt ? undefined : t('Bấm Test App trước', 'Tap Test App first')
        return <AddScreenshotTile icon={<MdOutlinePhotoCamera />} label={label} busy={busy} onAdd={onAdd} />
      }}
    </CountdownBuilder>
  )
}

/**
 * The ring fills as time passes: 0 when all of `TEST_SECONDS` are left, 0.5 at half of them, 1 at
 * the end.
 */
function WaitTile({ secondsLeft }: { secondsLeft: number }) {
  const t = useText()
  return (
    <div className={styles.wait}>
      <span className={styles.ring}>
        <ProgressRing size={64} value={1 - secondsLeft / TEST_SECONDS} />
        <b>{secondsLeft}</b>
      </span>
      {t(`Đợi ${secondsLeft} giây`, `Wait ${secondsLeft}s`)}
    </div>
  )
}

/** The last screenshot the tester sent, so that today's shows something else; a tap compares them all. */
function EarlierShot({ appId }: { appId: string }) {
  const t = useText()
  const dialogs = useDialogs()
  // Until the reports have loaded they count as none, which leaves the space beside the tile
  // empty.
  const reports = useSource(myEarlierReportsProvider(appId)).data ?? []
  // The first report is taken for the latest, so this depends on the order in which the provider
  // gives them.
  const [latest] = reports
  const photo = latest?.images[0]
  if (!latest || !photo) return null
  const day = formatDayKeyShort(latest.day)
  return (
    <button
      type="button" className={`pressable ${styles.earlier}`}
      onClick={() => openDuplicatePhotoViewer(dialogs, buildPhotoCatalogue(reports), 0)}
    >
      <NetworkPhoto address={photo.url} width={66} height={110} />
      {t(`Ảnh ngày ${day}`, `Shot ${day}`)}
    </button>
  )
}
