/*
 * Shows an owner how far the proof stands that the community's Google Group is among the app's
 * testers, and offers the next step. Two inputs drive it: proofStatus on the listing, and the
 * separately loaded check, whose manualPending and recheck flags refine what the status alone
 * would say. groupProofText turns them into one sentence, emphasiseGroupEmail then makes the
 * address in it bold, and the notices below appear by their own conditions. Taps go to the hooks
 * for opening Play Console and picking an image, while busy from the app page keeps the upload
 * button from starting a second time.
 */
import type { ReactNode } from 'react'
import {
  MdHourglassTop, MdOpenInNew, MdOutlineFlag, MdPauseCircleOutline, MdSchedule, MdUpload, MdVerified, MdWifiOff,
} from 'react-icons/md'
import { communityGroupEmail } from '../../backend/config.ts'
import { useSource } from '../../backend/source.ts'
import { isOnboardingStepDone, onboardingStepPoints, userProfileProvider } from '../../backend/userProfile.ts'
import type { AppListing } from '../../records/appListing.ts'
import type { GroupProofCheck } from '../../records/appRecords.ts'
import { isGroupProofApproved } from '../../records/appRules.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { InfoChip } from '../../ui/controls/Chip.tsx'
import { type Translate, useText } from '../../ui/strings.ts'
import { useAppPage } from '../appPage.ts'
import { CopyGroupEmailButton } from '../CopyGroupEmailButton.tsx'
import styles from './owner.module.css'
import { ProofHeading, ProofPhoto } from './ProofParts.tsx'
import { StatusNoticeBox } from './StatusNoticeBox.tsx'
import { useGroupProof, useOpenPlayConsole } from './useProofs.tsx'

/** The group's address stands out, where a text names it. */
function emphasiseGroupEmail(text: string): ReactNode {
  // Only the first occurrence becomes bold, so a text should name the address once. A text without
  // it, such as the approved one, comes back unchanged; without that early return, the -1 from
  // indexOf would cut the string in the wrong places.
  const at = text.indexOf(communityGroupEmail)
  if (at < 0) return text
  return <>{text.slice(0, at)}<b>{communityGroupEmail}</b>{text.slice(at + communityGroupEmail.length)}</>
}

/**
 * The order of the checks matters, because manualPending comes from the check and can be true
 * along with a proofStatus. With status 'pending' and manualPending true, the owner reads that
 * testers can already be accepted; only with manualPending false does the plain 'pending' text
 * appear. An approved proof wins over both.
 */
function groupProofText(t: Translate, { proofStatus }: AppListing, isManualPending: boolean): string {
  if (proofStatus === 'approved') {
    return t(
      'Đã xác nhận app này có Google Group trong Closed testing.',
      'Confirmed: this app has the Google Group in Closed testing.',
    )
  }
  if (isManualPending) {
    return t(
      'Ảnh đang chờ admin duyệt tay. Bạn đã mở nhận tester được, admin sẽ duyệt sau.',
      'Your screenshot is waiting for manual admin review. You can already accept testers — an admin will review it later.',
    )
  }
  if (proofStatus === 'pending') {
    return t(
      'Ảnh đang chờ admin duyệt. Hoặc tự xác nhận khi tester đầu tiên (khác thiết bị) bấm "Đã cài".',
      'Screenshot awaiting admin review. Or it auto-confirms when the first tester (on another device) taps "Installed".',
    )
  }
  if (proofStatus === 'rejected') {
    return t(
      `Ảnh trước bị từ chối. Hãy chụp lại đúng màn Play Console → Testers có ${communityGroupEmail}.`,
      `The previous screenshot was rejected. Retake the Play Console → Testers screen showing ${communityGroupEmail}.`,
    )
  }
  // Reached with no proofStatus and also with a value not handled above, so an unfamiliar status
  // falls back to the full instructions. The two steps are split by a line break inside the
  // string.
  return t(
    `Google Play Console → Closed testing → Testers → chọn Google Groups, thêm ${communityGroupEmail} rồi Lưu.\n` +
      'Chụp màn hình thấy email Google Group trong danh sách rồi tải ảnh lên (ở dưới đây).',
    `Google Play Console → Closed testing → Testers → select Google Groups, add ${communityGroupEmail} and Save.\n` +
      'Take a screenshot showing the Google Group email in the list, then upload it (below).',
  )
}

/** Without the community's group among its testers, nobody can download the app: the owner shows that it is there. */
export function GroupProofCard({ app, check }: { app: AppListing; check: GroupProofCheck | undefined }) {
  const t = useText()
  const { busy } = useAppPage()
  // Undefined until the profile is there. The points chip is hidden only for a loaded profile with
  // the 'app' step done, so it also shows while the profile is missing.
  const profile = useSource(userProfileProvider).data
  const openPlayConsole = useOpenPlayConsole()
  const pickGroupProof = useGroupProof(app.id)
  // The check may be undefined, and comparing with true turns that into a plain false. Until it
  // arrives, the text follows proofStatus alone, and a draft app shows the paused notice.
  const isManualPending = check?.manualPending === true
  // Decides only whether the upload button is there. While a proof is pending or rejected the
  // button stays, so a screenshot can be replaced; a pending one gets the quieter outlined style.
  const isApproved = isGroupProofApproved(app)
  return (
    <Card className={styles.groupProof}>
      <ProofHeading
        status={app.proofStatus}
        icons={{ approved: <MdVerified />, pending: <MdHourglassTop />, other: <MdOutlineFlag /> }}
        title={t('Nhân viên kiểm thử', 'Testers')}
        chip={!(profile && isOnboardingStepDone(profile, 'app')) && <InfoChip label={`+${onboardingStepPoints.app}`} />}
      />
      <p className={styles.text}>{emphasiseGroupEmail(groupProofText(t, app, isManualPending))}</p>
      {check?.recheck === true && (
        <StatusNoticeBox alarm icon={<MdWifiOff />}>
          {t(
            `Có người báo không tải được app sau lần tải thành công gần nhất. Kiểm tra lại Play Console → Closed testing → Testers còn ${communityGroupEmail} (Google Groups) và đã gửi thay đổi để xem xét. Khối này tự ẩn khi có tester khác tải được app.`,
            `Someone reported they can't download your app after the last successful install. Check Play Console → Closed testing → Testers still has ${communityGroupEmail} (Google Groups) and that your changes were sent for review. This section hides once another tester installs the app.`,
          )}
        </StatusNoticeBox>
      )}
      <StatusNoticeBox icon={<MdSchedule />}>
        {t(
          'Sau khi Lưu, nhớ bấm "Gửi thay đổi để xem xét" (Send changes for review). Google thường xét khoảng 1 tiếng — trong lúc đó tester chưa tải được app.',
          'After saving, remember to tap "Send changes for review". Google usually takes about 1 hour to review — testers can\'t download your app until then.',
        )}
      </StatusNoticeBox>
      {app.status === 'draft' && !isManualPending && (
        <StatusNoticeBox alarm icon={<MdPauseCircleOutline />}>
          {t('App đang dừng, hãy nhấn "Mở lại nhận tester" ở dưới', 'Your app is paused — tap "Resume accepting testers" below.')}
        </StatusNoticeBox>
      )}
      <div className={styles.buttons}>
        <Button kind="text" icon={<MdOpenInNew />} onClick={() => void openPlayConsole()}>
          {t('Mở Google Play Console', 'Open Google Play Console')}
        </Button>
        <CopyGroupEmailButton />
      </div>
      <ProofPhoto address={app.proofImageUrl} height={160} />
      {!isApproved && (
        <Button kind={app.proofStatus === 'pending' ? 'outlined' : 'filled'} icon={<MdUpload />} busy={busy} onClick={() => void pickGroupProof()}>
          {app.proofStatus === 'pending' || app.proofStatus === 'rejected'
            ? t('Tải ảnh khác', 'Upload another image')
            : t('Tải ảnh Play Console', 'Upload Play Console screenshot')}
        </Button>
      )}
    </Card>
  )
}
