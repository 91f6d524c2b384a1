/*
 * Lets a tester claim the points for updating to an announced release. The phone is asked first;
 * if it shows an older version or no app, a dialog offers the store or, for an older version,
 * confirming all the same. Only then does the server hear of it, with the release and today's
 * report as proof of who tested what. A visit to the store ends the run, so the tester taps again
 * afterwards and the phone is checked anew.
 */
import { useAppPage } from '../../catalogue/appPage.ts'
import styles from '../../catalogue/member/dialogs.module.css'
import type { InstalledAppVersion } from '../../platform/device.ts'
import type { AppListing } from '../../records/appListing.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { DialogBody } from '../../ui/controls/DialogBody.tsx'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { type Translate, useText } from '../../ui/strings.ts'
import { useIsMounted } from '../../ui/useIsMounted.ts'
import { confirmRelease } from '../send/reportUpload.ts'
import { useStoreVisit } from './installedMark.ts'
import { checkReleaseUpdate, type ReleaseUpdateCheck } from './releaseUpdate.ts'

/** Tells the server that the tester has the announced release, once this phone agrees or the tester insists. */
export function useConfirmReleaseUpdate(app: AppListing): () => Promise<void> {
  const t = useText()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { runWithBusyFlag, runAppPageAction } = useAppPage()
  const visitStore = useStoreVisit()
  const isMounted = useIsMounted()
  return async function confirmReleaseUpdate() {
    // Taken out as constants so that both stay known to be present inside the later callback. The
    // server call needs the two ids, so without a release or a report nothing happens.
    const { releaseId, myReport } = app
    if (releaseId === undefined || !myReport) return
    // Filled in by the callback, and still undefined if the check didn't run to its end.
    let check: ReleaseUpdateCheck | undefined
    await runWithBusyFlag(async () => {
      check = await checkReleaseUpdate(app.releaseVersion, app.packageName, app.releasedAt)
    })
    // The phone's answer may come after the user has left; a dialog would then open over some
    // other page.
    if (!check || !isMounted()) return
    const { state, installed } = check
    // `unknown` passes like `updated`: a phone that can't tell doesn't hold the tester up.
    if (state === 'outdated' || state === 'notInstalled') {
      const answer = await dialogs.open<MismatchAnswer>((close) => (
        <ReleaseMismatchDialog app={app} isOutdated={state === 'outdated'} installed={installed} onClose={close} />
      ))
      if (answer === 'store') await visitStore(app.packageName)
      // Cancelling gives undefined and stops here, as does the store. `confirm` is the one answer
      // that goes on to the server.
      if (answer !== 'confirm') return
    }
    await runAppPageAction(async () => {
      // For a release that was already confirmed the server says so, and the toast then names no
      // points, since none were added by this tap.
      const { points, already } = await confirmRelease(releaseId, myReport.id)
      showToast(already
        ? t('Bạn đã nhận điểm cho bản này rồi', 'You already received points for this version')
        : t(`Đã xác nhận cập nhật · +${points} điểm`, `Update confirmed · +${points} points`))
    })
  }
}

/**
 * Cancelling has no value of its own: the dialog then closes without an answer.
 */
type MismatchAnswer = 'store' | 'confirm'

interface ReleaseMismatchDialogProps {
  app: AppListing
  /** An older version is there; otherwise none. */
  isOutdated: boolean
  /**
   * Present whenever `isOutdated` is true, because a version can only be judged old after it was
   * read.
   */
  installed: InstalledAppVersion | undefined
  onClose: (answer?: MismatchAnswer) => void
}

/**
 * "Confirm anyway" is offered only for an older version, where the owner may have mistyped the
 * name. With no app on the phone there is nothing to insist on, which leaves the store or
 * cancelling.
 */
function ReleaseMismatchDialog({ app, isOutdated, installed, onClose }: ReleaseMismatchDialogProps) {
  const t = useText()
  return (
    <DialogBody
      title={t('App trên máy chưa phải bản mới', 'This device isn’t on the new version')}
      actions={(
        <>
          <Button kind="text" onClick={() => onClose()}>{t('Hủy', 'Cancel')}</Button>
          {isOutdated && (
            <Button kind="text" onClick={() => onClose('confirm')}>{t('Vẫn xác nhận', 'Confirm anyway')}</Button>
          )}
          <Button onClick={() => onClose('store')}>{t('Mở Google Play', 'Open Google Play')}</Button>
        </>
      )}
    >
      <p className={styles.text}>{isOutdated ? outdatedText(app, installed, t) : notInstalledText(app, t)}</p>
    </DialogBody>
  )
}

const notInstalledText = ({ name }: AppListing, t: Translate): string => t(
  `Không thấy ${name} trên máy này. Cài (hoặc cài lại) từ Google Play rồi quay lại xác nhận.`,
  `${name} isn’t on this device. Install (or reinstall) it from Google Play, then come back and confirm.`,
)

function outdatedText({ releaseVersion = '' }: AppListing, installed: InstalledAppVersion | undefined, t: Translate): string {
  const name = installed?.versionName ?? ''
  const code = installed?.versionCode
  // Name 1.9 with code 42 gives "1.9 (42)", and without a code just "1.9". Without a name it reads
  // "unknown", even if the code is known.
  const version = name === '' ? t('không rõ', 'unknown') : code === undefined ? name : `${name} (${code})`
  return t(
    `Máy này đang có bản ${version}, còn bản chủ app vừa phát hành là ${releaseVersion}. Mở Google Play bấm "Cập nhật", chờ cài xong rồi quay lại bấm xác nhận.\n\n` +
      'Nếu chủ app khai nhầm tên phiên bản mà máy bạn đã là bản mới nhất, bấm "Vẫn xác nhận".',
    `This device has ${version}, while the owner just released ${releaseVersion}. Open Google Play, tap "Update", wait for it to install, then come back and confirm.\n\n` +
      'If the owner mistyped the version name and your device is already on the latest build, tap "Confirm anyway".',
  )
}
