/*
 * Opens an app to testers or pauses it. Resuming passes several gates: ownerView says whether the
 * app can be opened at all, then the owner may have to confirm that Google has approved the tester
 * list, then the daily production fee, and only then does the status change run. A gate that isn't
 * passed ends the attempt with the status unchanged. Pausing has no such gates and goes straight
 * to the backend.
 */
import { MdPayments, MdSchedule } from 'react-icons/md'
import { useScope } from '../../backend/scope.ts'
import { appSettingsRowProvider } from '../../backend/serverSettings.ts'
import type { AppListing } from '../../records/appListing.ts'
import type { GroupProofCheck } from '../../records/appRecords.ts'
import { isInTestingGroup } from '../../records/appRules.ts'
import { firstOpenPendingProvider, parseAppFeeSettings } from '../../records/appSources.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'
import { useIsMounted } from '../../ui/useIsMounted.ts'
import { useOpenHomeTab } from '../../ui/useOpenHomeTab.ts'
import { useAppPage } from '../appPage.ts'
import { setAppStatus } from './appStatus.ts'
import { useReopenAppWithFeeConfirm } from './MultiAppFeeDialog.tsx'
import { ownerView } from './ownerView.ts'
import { useGroupProof } from './useProofs.tsx'

/**
 * An app that is live in the store costs points for every day that it stays open to testers. True: there is no such
 * fee for this app, or the owner agrees. A fee that can't be read is nothing to agree to.
 */
export function useConfirmProductionResumeFee(): (app: AppListing) => Promise<boolean> {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const { showErrorToast } = useToast()
  return async function confirmProductionResumeFee(app) {
    // Without a production date, or while isInTestingGroup holds, the answer is yes at once and
    // the settings aren't fetched.
    if (app.productionAt === undefined || isInTestingGroup(app)) return true
    let fee: number
    try {
      fee = parseAppFeeSettings(await scope.fetch(appSettingsRowProvider)).productionDayFee
    } catch (error) {
      // The toast is the owner's only explanation, since resumeAcceptingTesters stops silently on
      // false.
      showErrorToast(error)
      return false
    }
    // A fee below 1 point has nothing to confirm: 0 passes without a dialog, while 5 makes the
    // result depend on the owner's answer.
    return fee < 1 || dialogs.confirm({
      icon: <MdPayments />,
      title: t('Mở lại nhận test app production?', 'Resume testing a production app?'),
      body: t(
        `App đã lên production nên mặc định tạm dừng. Test tiếp tốn ${fee} điểm/ngày: trừ ngay hôm nay (nếu hôm nay chưa trả) và đầu mỗi ngày sau đó. Hết điểm → app tự tạm dừng.`,
        `Production apps are paused by default. Keeping it open costs ${fee} pts/day: charged now (if not already paid today) and at the start of every following day. Out of points → the app pauses automatically.`,
      ),
      confirmLabel: t('Mở lại nhận tester', 'Resume accepting testers'),
    })
  }
}

/** On an app's page: opens the app to testers, or pauses it. */
export function useChangeAppStatus(appId: string): (status: 'active' | 'draft') => Promise<unknown> {
  const t = useText()
  const scope = useScope()
  const { showToast } = useToast()
  const { runAppPageAction } = useAppPage()
  const reopenAppWithFeeConfirm = useReopenAppWithFeeConfirm()
  // Reopening runs inside the page action together with its fee confirmation, so the action lasts
  // until that is answered.
  return (status) => runAppPageAction(async function changeAppStatus() {
    if (status === 'draft') {
      await setAppStatus(appId, status)
      showToast(t('Đã tạm dừng app', 'App paused'))
    } else if (await reopenAppWithFeeConfirm(appId)) {
      // Not awaited, so the toast doesn't wait for the refreshed value. When reopening answers
      // false, neither of the two happens.
      void scope.refresh(firstOpenPendingProvider)
      showToast(t('Đã mở lại app', 'App reopened'))
    }
  })
}

/** On an app's page: opens the app again, or tells the owner what is missing for it. */
export function useResumeAcceptingTesters(app: AppListing, check: GroupProofCheck | undefined): () => Promise<void> {
  const t = useText()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const isMounted = useIsMounted()
  const openHomeTab = useOpenHomeTab()
  const changeAppStatus = useChangeAppStatus(app.id)
  const confirmProductionResumeFee = useConfirmProductionResumeFee()
  const chooseGroupProof = useGroupProof(app.id)

  const askForReport = () => showToast(
    t('Nộp ít nhất 1 báo cáo cho app khác rồi mới mở lại được.', 'Submit at least 1 report for another app before reopening.'),
    { error: true, action: t('Đi test app khác', 'Test other apps'), onAction: () => openHomeTab('today') },
  )
  // The picker opens right after the toast. Its promise is returned, so that awaiting this
  // function covers the choosing and the sending too.
  const askForGroupProof = () => {
    showToast(t('Cần tải ảnh xác nhận Google Group trước.', 'Upload the Google Group screenshot first.'), { error: true })
    return chooseGroupProof()
  }
  // Putting it off stops resumeAcceptingTesters before any question about the fee.
  const askWhetherApproved = () => dialogs.confirm({
    icon: <MdSchedule />,
    title: t('Google đã duyệt thay đổi chưa?', 'Has Google approved your changes?'),
    body: t(
      'Thay đổi danh sách tester phải được Google xét duyệt (thường khoảng 1 tiếng). Mở nhận tester khi chưa duyệt xong, tester sẽ không tải được và bấm "Không tải được" — app có thể bị ẩn.',
      'Tester list changes must be reviewed by Google (usually about 1 hour). If you open to testers before that, they can\'t download and will tap "Can\'t download" — your app may get hidden.',
    ),
    cancelLabel: t('Để sau', 'Later'),
    confirmLabel: t('Mở lại nhận tester', 'Resume accepting testers'),
  })

  return async function resumeAcceptingTesters() {
    const { isInactivePause, canResume, isManualPending } = ownerView(app, check)
    // Each blocked app gets one response, and the order decides which: a pause for inactivity asks
    // for a report even if the group proof is unsettled too, a screenshot that waits for an admin
    // asks for patience, and the remaining cases open the picker.
    if (!canResume) {
      if (isInactivePause) askForReport()
      else if (isManualPending) showToast(t('Đang chờ admin duyệt ảnh.', 'Waiting for admin to review the screenshot.'))
      else await askForGroupProof()
      return
    }
    // Only an explicit false in check.needed skips the question, so a check that is still
    // undefined leads to it. After a pause for inactivity it is skipped as well.
    if (!isInactivePause && check?.needed !== false && !(await askWhetherApproved())) return
    // The dialogs can outlast the page, so the mounted check comes after them and keeps a page
    // that was left from changing the status.
    if ((await confirmProductionResumeFee(app)) && isMounted()) await changeAppStatus('active')
  }
}
