/*
 * Leads a tester through an announced release. The phone is asked whether the new version is
 * there, which picks the button: to the store, or to the page that shows the version. The button
 * to confirm depends on something else, namely today's report and its status. Since the phone is
 * asked again on each return to the foreground, the first button and the text change by themselves
 * after an update.
 */
import { useEffect, useState } from 'react'
import { MdCheckCircle, MdInfoOutline, MdOutlineShop, MdSystemUpdate } from 'react-icons/md'
import { phone } from '#phone'
import { formatDayMonthTime } from '../../core/formats.ts'
import { openAppDetailsPage } from '../../platform/device.ts'
import type { AppListing } from '../../records/appListing.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { InfoChip } from '../../ui/controls/Chip.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { type Translate, useText } from '../../ui/strings.ts'
import { useStoreVisit } from './installedMark.ts'
import { checkReleaseUpdate, type ReleaseUpdateCheck } from './releaseUpdate.ts'
import styles from './ReleaseUpdatePanel.module.css'

interface ReleaseUpdatePanelProps {
  app: AppListing
  busy: boolean
  /**
   * Called from a button that shows only with a report that is neither rejected nor invalid.
   */
  onConfirm: () => void
}

/** Asks a tester to take the release that the owner announced, and to prove it in today's report. */
export function ReleaseUpdatePanel({ app, busy, onConfirm }: ReleaseUpdatePanelProps) {
  const t = useText()
  // Stands above the early return, as a hook must; it asks nothing by itself when there is no
  // release or the release is confirmed.
  const check = useReleaseUpdateCheck(app)
  // A confirmed release passes even when releaseCanConfirm is false, so that its card below still
  // shows.
  if (app.releaseId === undefined || !(app.releaseCanConfirm || app.releaseConfirmedByMe)) return null
  const points = `+${app.releasePoints}`
  if (app.releaseConfirmedByMe) {
    return (
      <Card className={styles.confirmed}>
        <MdCheckCircle />
        <p className="title-small">
          {t(
            `Đã xác nhận cập nhật bản ${app.releaseVersion ?? ''} (${points})`,
            `Confirmed update to version ${app.releaseVersion ?? ''} (${points})`,
          )}
        </p>
      </Card>
    )
  }
  const status = app.myReport?.status
  // Without a report there is nothing that could carry the screenshot. A 'suspect' report is
  // enough: only 'rejected' and 'invalid' hold the confirmation back.
  const canConfirmNow = status !== undefined && status !== 'rejected' && status !== 'invalid'
  // Also false until the first answer is in, so the store button shows in the meantime.
  const isUpdated = check?.state === 'updated'
  const version = `${app.releaseVersion ?? ''} (${formatDayMonthTime(app.releasedAt)})`
  return (
    <Card>
      <div className={styles.header}>
        <MdSystemUpdate />
        <p className="title-small">{t(`Bản mới ${version}`, `New version ${version}`)}</p>
        <InfoChip success label={points} />
      </div>
      <p className={styles.text}>{explanation(app, canConfirmNow, isUpdated ? check : undefined, t)}</p>
      <div className={styles.actions}>
        {isUpdated ? <ShowVersionButton app={app} busy={busy} /> : <UpdateButton app={app} busy={busy} />}
        {canConfirmNow && (
          <Button disabled={busy} onClick={onConfirm}>
            {t(`Xác nhận đã cập nhật (${points})`, `Confirm updated (${points})`)}
          </Button>
        )}
      </div>
    </Card>
  )
}

/** Asked again whenever the user returns, who may have updated the app in the meantime. */
function useReleaseUpdateCheck({ packageName, releaseId, releaseVersion, releasedAt, releaseConfirmedByMe }: AppListing) {
  // Undefined before the first answer. A later check leaves the last answer in place while it
  // runs, so the buttons don't jump on each return.
  const [check, setCheck] = useState<ReleaseUpdateCheck>()
  const isAsked = releaseId !== undefined && !releaseConfirmedByMe
  // Dependencies are compared by identity: a new Date with the same time would restart the effect,
  // a number doesn't. The check gets a Date made from it again.
  const releasedTime = releasedAt?.getTime()
  useEffect(() => {
    if (!isAsked) return
    // Turned off by the cleanup, so an answer that arrives after unmounting, or for a release that
    // has been replaced, is dropped.
    let isShown = true
    const refresh = async () => {
      const next = await checkReleaseUpdate(
        releaseVersion, packageName, releasedTime === undefined ? undefined : new Date(releasedTime))
      if (isShown) setCheck(next)
    }
    void refresh()
    // A visit to the store puts this application in the background, so coming back from there
    // leads to a new check.
    const stop = phone.onForegroundChange((isForeground) => { if (isForeground) void refresh() })
    return () => {
      isShown = false
      stop()
    }
  }, [isAsked, packageName, releaseId, releaseVersion, releasedTime])
  return check
}

/**
 * The first case that fits gives the text: a report is there to confirm with, the new version is
 * already installed, or the update is still to be made. The argument updated is set only for a
 * check whose state is 'updated'.
 */
function explanation(app: AppListing, canConfirmNow: boolean, updated: ReleaseUpdateCheck | undefined, t: Translate): string {
  const points = `+${app.releasePoints}`
  const deadline = formatDayMonthTime(app.releaseExpiresAt)
  if (canConfirmNow) {
    return t(
      `Nếu báo cáo hôm nay của bạn có ảnh màn hình cập nhật/phiên bản mới, bấm xác nhận để nhận ${points}.`,
      `If today’s report includes a screenshot of the update / new version, tap confirm to get ${points}.`,
    )
  }
  if (updated) {
    const installed = updated.installed?.versionName
    // The version that the phone reports goes first, as its info page will show the same. With 2.1
    // installed the text says 2.1; with no name or an empty one it falls back on the announced
    // version.
    const version = installed === undefined || installed === '' ? app.releaseVersion ?? '' : installed
    return t(
      `Máy bạn đã có bản ${version} nên Google Play chỉ còn nút "Mở". Bấm "Xem phiên bản", chụp màn Thông tin ứng dụng (có dòng Phiên bản), kèm ảnh đó khi nộp báo cáo hôm nay và tick "Đã cập nhật bản mới" → ${points}. Hạn: ${deadline}.`,
      `This device already has ${version}, so Google Play only shows "Open". Tap "Show version", screenshot the App info screen (with the Version line), attach it to today’s report and tick "Updated to the new version" → ${points}. Deadline: ${deadline}.`,
    )
  }
  return t(
    `Cập nhật app trên Play Store, rồi khi nộp báo cáo hôm nay hãy kèm ảnh màn "Cập nhật" hoặc màn hiện phiên bản mới và tick "Đã cập nhật bản mới" → ${points}. Hạn: ${deadline}.`,
    `Update the app on the Play Store, then when submitting today’s report include an "Update" screenshot or one showing the new version and tick "Updated to the new version" → ${points}. Deadline: ${deadline}.`,
  )
}

interface StepButtonProps {
  app: AppListing
  busy: boolean
}

/**
 * Only leads to the store. Whether the update was made is found out by useReleaseUpdateCheck on
 * the return.
 */
function UpdateButton({ app, busy }: StepButtonProps) {
  const t = useText()
  const visitStore = useStoreVisit()
  return (
    <Button kind="outlined" icon={<MdOutlineShop />} disabled={busy} onClick={() => void visitStore(app.packageName)}>
      {t('Cập nhật', 'Update')}
    </Button>
  )
}

function ShowVersionButton({ app, busy }: StepButtonProps) {
  const t = useText()
  const { showToast } = useToast()
  const showVersion = async () => {
    // Once the page is open there is nothing left to say; only a failure needs the way there in
    // words.
    if (await openAppDetailsPage(app.packageName)) return
    showToast(t(
      'Không mở được Thông tin ứng dụng. Vào Cài đặt → Ứng dụng → chọn app này để xem phiên bản.',
      'Could not open App info. Go to Settings → Apps → this app to see its version.',
    ), { error: true })
  }
  return (
    <Button kind="outlined" icon={<MdInfoOutline />} disabled={busy} onClick={() => void showVersion()}>
      {t('Xem phiên bản', 'Show version')}
    </Button>
  )
}
