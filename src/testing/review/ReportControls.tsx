import {
  MdAddPhotoAlternate, MdCardGiftcard, MdCheck, MdClose, MdRefresh, MdReply,
} from 'react-icons/md'
import { formatTimeDayMonth } from '../../core/formats.ts'
import { pathTo } from '../../core/paths.ts'
import { giftedAgainText } from '../../feedback/feedbackTexts.ts'
import { appReportRoute } from '../../records/appRules.ts'
import { isAwaitingReview, isTodaysReport, type TestReport } from '../../records/report.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { FoldingRows } from '../../ui/controls/FoldingRows.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import type { ReviewActions } from './reviewActions.ts'
import styles from './TestReportCard.module.css'

interface ReportControlsProps {
  report: TestReport
  isBusy: boolean
  actions: ReviewActions
}

/** What the user can do with a report: the owner reviews it, its tester adds to it or sends it again. */
export function ReportControls({ report, isBusy, actions }: ReportControlsProps) {
  const t = useText()
  const { push } = useNavigation()
  const { id, appId, appName, isMine, isOwner, canReview, canReject, status, images } = report
  const isOpenToTester = isMine && isTodaysReport(report)
  const canAddImages = isOpenToTester && isAwaitingReview(report)
  const canResubmit = isOpenToTester && status === 'rejected'
  const addImages = () => {
    void push(pathTo('/reports/:id/add-images', { id }, { app: appId, have: String(images.length), name: appName }))
  }
  return (
    <div className={styles.controls}>
      <FoldingRows>
        {canAddImages && (
          <Button kind="tonal" wide icon={<MdAddPhotoAlternate />} disabled={isBusy} onClick={addImages}>
            {t('Nộp thêm ảnh', 'Add images')}
          </Button>
        )}
        {canReview && (
          <div className={styles.review}>
            <Button kind="outlined" danger icon={<MdClose />} disabled={!canReject || isBusy} onClick={() => void actions.rejectReport(report)}>
              {canReject ? t('Từ chối', 'Reject') : t('Quá 24h', 'Past 24h')}
            </Button>
            <Button icon={<MdCheck />} disabled={isBusy} onClick={() => void actions.acceptReport(report)}>
              {t('Chấp nhận', 'Accept')}
            </Button>
            <Button kind="outlined" icon={<MdReply />} disabled={isBusy} onClick={() => void actions.replyToReport(report)}>
              {t('Phản hồi', 'Reply')}
            </Button>
          </div>
        )}
        {isOwner && status !== 'rejected' && status !== 'invalid' && <GiftButton report={report} isBusy={isBusy} actions={actions} />}
        {canResubmit && (
          <Button wide icon={<MdRefresh />} disabled={isBusy} onClick={() => void push(appReportRoute(appId))}>
            {t('Nộp lại hôm nay', 'Resubmit today')}
          </Button>
        )}
      </FoldingRows>
    </div>
  )
}

function GiftButton({ report, isBusy, actions }: ReportControlsProps) {
  const t = useText()
  const { canGift, giftAvailableAt, lastGiftAmount } = report
  const label = canGift
    ? t('Tặng điểm góp ý', 'Gift points for feedback')
    : giftAvailableAt
      ? giftedAgainText(t, lastGiftAmount, formatTimeDayMonth(giftAvailableAt))
      : t('Tặng điểm', 'Gift points')
  return (
    <Button
      kind="text" wide icon={<MdCardGiftcard />} className={styles.gift} disabled={!canGift || isBusy}
      onClick={() => void actions.giftForReport(report)}
    >
      {label}
    </Button>
  )
}
