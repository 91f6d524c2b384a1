/*
 * Offers the buttons that fit a report's state and the person looking at it. The rights to review
 * and reject come ready-made on the report; the tester's two options are worked out here from the
 * day and the status. Reviewing and gifts go to the given actions, while adding images and
 * resubmitting lead to other screens. The busy state is handed to each control.
 */
import { MdAddPhotoAlternate, MdRefresh } from 'react-icons/md'
import { pathTo } from '../../core/paths.ts'
import { FeedbackControls, GiftButton, ReviewButtons } from '../../feedback/FeedbackControls.tsx'
import { appReportRoute } from '../../records/appRules.ts'
import { isAwaitingReview, isTodaysReport, type TestReport } from '../../records/report.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import type { ReviewActions } from './reviewActions.ts'

interface ReportControlsProps {
  report: TestReport
  isBusy: boolean
  actions: ReviewActions
}

/** What the user can do with a report: the owner reviews it, its tester adds to it or sends it again. */
export function ReportControls({ report, isBusy, actions }: ReportControlsProps) {
  const t = useText()
  const { push } = useNavigation()
  // With canReview but not canReject the review buttons stay, without a reject handler and with
  // the label "Past 24h". The gift button goes by isOwner and not by canReview, and disappears
  // once the report is rejected or invalid.
  const { id, appId, appName, isMine, isOwner, canReview, canReject, status, images } = report
  // Both tester options end with the report's day: a report rejected yesterday offers no
  // resubmitting.
  const isOpenToTester = isMine && isTodaysReport(report)
  const canAddImages = isOpenToTester && isAwaitingReview(report)
  const canResubmit = isOpenToTester && status === 'rejected'
  // The next screen is told how many images were already sent, as text: 2 images give have the
  // value "2".
  const addImages = () => {
    void push(pathTo('/reports/:id/add-images', { id }, { app: appId, have: String(images.length), name: appName }))
  }
  return (
    <FeedbackControls>
      {canAddImages && (
        <Button kind="tonal" wide icon={<MdAddPhotoAlternate />} disabled={isBusy} onClick={addImages}>
          {t('Nộp thêm ảnh', 'Add images')}
        </Button>
      )}
      {canReview && (
        <ReviewButtons
          isBusy={isBusy} rejectLabel={canReject ? undefined : t('Quá 24h', 'Past 24h')}
          onReject={canReject ? () => void actions.rejectReport(report) : undefined}
          onAccept={() => void actions.acceptReport(report)} onReply={() => void actions.replyToReport(report)}
        />
      )}
      {isOwner && status !== 'rejected' && status !== 'invalid' && (
        <GiftButton of={report} isBusy={isBusy} onClick={() => void actions.giftForReport(report)} />
      )}
      {canResubmit && (
        <Button wide icon={<MdRefresh />} disabled={isBusy} onClick={() => void push(appReportRoute(appId))}>
          {t('Nộp lại hôm nay', 'Resubmit today')}
        </Button>
      )}
    </FeedbackControls>
  )
}
