/*
 * Joins the form state, the install checks and the sending into the screen for today's report. The
 * form object holds the input and the busy flags; the screen adds only the status text, which
 * progress reports update and the send button shows. There are three ways to send, 'next' in the
 * title bar and 'wait' or 'home' at the bottom, and all go through the same sendReport. Wherever
 * the app turns out to be uninstalled, one shared handler removes the mark and leaves.
 */
import { useAtomValue } from 'jotai'
import { useState } from 'react'
import { MdHistory } from 'react-icons/md'
import { DeviceStatusCard } from '../../accounts/StatusCards.tsx'
import { isGuestProvider } from '../../backend/session.ts'
import { useSource } from '../../backend/source.ts'
import { userProfileProvider } from '../../backend/userProfile.ts'
import { useDeviceIconSync } from '../../catalogue/deviceIconSync.ts'
import { appReportsPath } from '../../records/appRules.ts'
import { AsyncView } from '../../ui/controls/AsyncView.tsx'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { Content, Page } from '../../ui/controls/Page.tsx'
import { SendIconButton } from '../../ui/controls/SendIconButton.tsx'
import { SkeletonCard } from '../../ui/controls/Skeleton.tsx'
import { useBackHandler, useNavigation } from '../../ui/navigation.ts'
import { useAppStrings, useText } from '../../ui/strings.ts'
import { useTestLaunchCheck } from '../install/installChecks.ts'
import { useMarkUninstalledAndLeave } from '../install/installedMark.ts'
import { MissingInstallNotice } from '../install/InstallNotices.tsx'
import { useReportForm } from './reportForm.ts'
import { FeedbackField, ReportHeader, SendButtons, UpdateProofOption } from './ReportFormParts.tsx'
import styles from './ReportFormScreen.module.css'
import { ReportScreenshots } from './ReportScreenshots.tsx'
import { submitProgressText } from './reportTexts.ts'
import { useSendReport } from './useSendReport.ts'

/** Today's report on one app: screenshots of the test, and feedback for the app's owner. */
export function ReportFormScreen({ appId }: { appId: string }) {
  const t = useText()
  const strings = useAppStrings()
  const { push } = useNavigation()
  const form = useReportForm(appId)
  // The app is undefined until the detail is loaded. The title, history button and release option
  // allow for that, and the screenshots and feedback stand outside the AsyncView, so they are on
  // screen before the answer arrives.
  const { app, busy, isSubmitting, runWithBusyFlag } = form
  const profile = useSource(userProfileProvider).data
  const isGuest = useAtomValue(isGuestProvider)
  // Compared with true, so a profile that is missing or still loading doesn't count as blocked.
  const isDeviceBlocked = profile?.deviceBlocked === true
  const [statusText, setStatusText] = useState<string>()
  const leave = useMarkUninstalledAndLeave(appId)
  // Shared by sending, the launch check, the missing install notice and the screenshots. It runs
  // under the form's busy flag, which disables the controls that follow busy.
  const markUninstalledAndLeave = () => void runWithBusyFlag(() => {
    // Removes the progress text of a send that ended with the finding that the app is gone.
    setStatusText(undefined)
    // Returned, not just called, so that runWithBusyFlag receives the promise and can tell when
    // leaving is done.
    return leave()
  })
  const sendReport = useSendReport(form, {
    // Each report of progress replaces the previous text, so only the latest step is shown.
    onProgress: (progress) => setStatusText(submitProgressText(strings, progress)),
    onUninstalled: markUninstalledAndLeave,
  })
  useTestLaunchCheck(appId, markUninstalledAndLeave)
  useDeviceIconSync(app)
  // Follows isSubmitting and not busy, so going back is held up only by a send the tester waits
  // for, not by other work that sets the busy flag.
  useBackHandler(isSubmitting, () => undefined)

  return (
    <Page
      title={app ? t(`Báo cáo: ${app.name}`, `Report: ${app.name}`) : t('Nộp báo cáo', 'Submit report')}
      actions={(
        <>
          {app && !app.isOwner && !isGuest && (
            <IconButton
              icon={<MdHistory />} label={t('Xem báo cáo của tôi với app này', 'View my reports for this app')}
              disabled={isSubmitting} onClick={() => void push(appReportsPath(appId))}
            />
          )}
          <SendIconButton
            label={t('Gửi & test app kế tiếp', 'Send & test next app')} busy={busy}
            onSend={isDeviceBlocked ? undefined : () => void sendReport('next')}
          />
        </>
      )}
    >
      <Content gap={12}>
        {profile && isDeviceBlocked && <DeviceStatusCard profile={profile} />}
        <AsyncView value={form.detail} inline loading={<SkeletonCard height={74} />}>
          {(loaded) => (
            <div className={styles.cards}>
              <MissingInstallNotice app={loaded} busy={busy} onUninstalled={markUninstalledAndLeave} />
              <ReportHeader app={loaded} isGuest={isGuest} />
            </div>
          )}
        </AsyncView>
        <ReportScreenshots form={form} onUninstalled={markUninstalledAndLeave} />
        {app?.releaseCanConfirm === true && <UpdateProofOption app={app} form={form} />}
        <FeedbackField form={form} isPaid={!isGuest && app?.isOwner !== true} />
        <SendButtons
          form={form} isDeviceBlocked={isDeviceBlocked} statusText={statusText}
          onSend={(mode) => {
            // Set before the send starts, so the button has a text until the first progress
            // arrives and doesn't repeat the last step of an earlier try.
            setStatusText(t('Đang chuẩn bị…', 'Preparing…'))
            void sendReport(mode)
          }}
        />
        <p className={styles.footnote}>
          {app?.isOwner === true
            ? t(
              'Báo cáo tự test được ghi nhận ngay, không cần duyệt và không qua hội đồng ảnh trùng.',
              'Self-test reports are recorded immediately, with no review and no duplicate council.',
            )
            : t(
              'Chủ app có 24h để chấp nhận/từ chối; không duyệt = tự chấp nhận. Bị từ chối → trừ lại điểm, bạn được nộp lại trong ngày.',
              'The owner has 24h to accept/reject; no review = auto-accepted. If rejected → points reverted and you can resubmit today.',
            )}
        </p>
      </Content>
    </Page>
  )
}
