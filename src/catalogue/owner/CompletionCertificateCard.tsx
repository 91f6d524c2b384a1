/*
 * Shows where an owner stands with the proof that the app's closed test is complete, and takes the
 * screenshot for it. The completion status drives the card: it picks the text, the icon, the
 * button's label and whether an upload is offered at all. The photo and the link to the council's
 * case depend on their own fields of the app instead. Uploading goes through the hook from
 * useProofs, while the busy state comes from the surrounding page.
 */
import { MdGavel, MdHourglassTop, MdOutlineEmojiEvents, MdUpload, MdWorkspacePremium } from 'react-icons/md'
import { pathTo } from '../../core/paths.ts'
import type { AppListing } from '../../records/appListing.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { InfoChip } from '../../ui/controls/Chip.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { type Translate, useText } from '../../ui/strings.ts'
import { useAppPage } from '../appPage.ts'
import styles from './owner.module.css'
import { ProofHeading, ProofPhoto } from './ProofParts.tsx'
import { useCompletionProof } from './useProofs.tsx'

/**
 * The points appear in two branches with different meanings: as received once approved, and as a
 * promise before any proof has been sent.
 */
function certificateText(t: Translate, { completionStatus, completionPoints: points, completionNote }: AppListing): string {
  switch (completionStatus) {
    case 'approved':
      return t(
        `Đã xác nhận: app đủ điều kiện closed test. Bạn đã nhận +${points} điểm.`,
        `Confirmed: your app met the closed-test requirement. You received +${points} points.`,
      )
    case 'pending':
      return t(
        'Ảnh đang được Hội đồng Người Phán Xử xét duyệt (tối đa 7 ngày): đủ 7/7 người đồng ý → được duyệt ngay; có người không đồng ý → admin xem lại.',
        'The Judgement Council is reviewing the screenshot (up to 7 days): 7/7 agree → approved right away; any disagree vote → the admin reviews it.',
      )
    case 'rejected': {
      // A missing note and an empty one both leave the sentence as "was rejected."; a note such as
      // "blurry" makes it "was rejected: blurry."
      const reason = completionNote === undefined || completionNote === '' ? '' : `: ${completionNote}`
      return t(
        `Ảnh trước bị từ chối${reason}. Hãy chụp lại đúng màn Play Console báo đủ điều kiện.`,
        `The previous screenshot was rejected${reason}. Retake the Play Console screen that shows the requirement is met.`,
      )
    }
    // Also takes an app without any status, so this is the text an owner sees before the first
    // upload.
    default:
      return t(
        `Khi Google báo app đủ điều kiện (Play Console → Closed testing → "Đủ điều kiện nộp đơn / Apply for production"), chụp màn hình đó tải lên → admin duyệt → +${points} điểm.`,
        `When Google says your app is eligible (Play Console → Closed testing → "Apply for production"), screenshot that screen and upload it → admin approves → +${points} points.`,
      )
  }
}

/** The end of an app's closed test: Google's message earns its owner points. */
export function CompletionCertificateCard({ app }: { app: AppListing }) {
  const t = useText()
  const { push } = useNavigation()
  const { busy } = useAppPage()
  const pickCompletionProof = useCompletionProof(app.id)
  // The council button depends on the case id alone, so it can stay after the verdict, whatever
  // the status is.
  const { completionStatus: status, completionCaseId: caseId } = app
  // Approval is final for this card: the points chip and the upload button go away. While a proof
  // is pending or rejected, another image can still be sent.
  const isApproved = status === 'approved'
  return (
    <Card>
      <ProofHeading
        status={status} title={t('Chứng nhận hoàn thành 14 ngày', '14-day completion certificate')}
        icons={{ approved: <MdWorkspacePremium />, pending: <MdHourglassTop />, other: <MdOutlineEmojiEvents /> }}
        chip={!isApproved && <InfoChip label={`+${app.completionPoints}`} />}
      />
      <p className={styles.text}>{certificateText(t, app)}</p>
      <ProofPhoto address={app.completionImageUrl} height={140} />
      {caseId !== undefined && (
        <Button kind="text" icon={<MdGavel />} onClick={() => void push(pathTo('/council/:id', { id: caseId }))}>
          {t('Xem phán xử của Hội đồng', 'View the council verdict')}
        </Button>
      )}
      {!isApproved && (
        <Button
          kind="tonal" wide icon={<MdUpload />} busy={busy} className={styles.action}
          onClick={() => void pickCompletionProof()}
        >
          {status === 'pending' || status === 'rejected'
            ? t('Tải ảnh khác', 'Upload another image')
            : t('Tải ảnh Google xác nhận', 'Upload Google’s confirmation')}
        </Button>
      )}
    </Card>
  )
}
