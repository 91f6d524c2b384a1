/*
 * Explains what was found out about a report in a column of lines, each shown on its own
 * condition, so several can appear at once. From the top come the similarity warning with its
 * matched photos, the council case, the reason for voiding or rejecting, the automatic acceptance
 * and the owner's bonus. The report supplies nearly all of this; the tester's other reports serve
 * to find the earlier photo that a match points to.
 */
import type { ReactNode } from 'react'
import { MdBlock, MdCancel, MdContentCopy, MdGavel, MdSchedule, MdStars } from 'react-icons/md'
import { formatTimeDayMonth } from '../../core/formats.ts'
import { pathTo } from '../../core/paths.ts'
import { isAwaitingReview, isReportSuspect, isTodaysReport, type TestReport } from '../../records/report.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { NoteLine } from '../../ui/controls/NoteLine.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { type Translate, useText } from '../../ui/strings.ts'
import { openDuplicatePhotoViewer } from './DuplicatePhotoViewer.tsx'
import { buildPhotoCatalogue, indexOfPhoto, photoLabel, withOthers } from './photoCatalogue.ts'
import { reportColors } from './ReportBadges.tsx'
import styles from './TestReportCard.module.css'

interface ReportFindingsProps {
  report: TestReport
  /** The tester's reports on the same app. */
  days: readonly TestReport[]
  /** For the owner, who reviews a report on its own day. */
  reviewBonus: number
}

/** What was found out about a report and decided on it, and what happens next. */
export function ReportFindings({ report, days, reviewBonus }: ReportFindingsProps) {
  const t = useText()
  // One reason field serves both outcomes, and the status picks the line: "invalid" speaks of
  // voiding, "rejected" of who rejected it. Without a reason neither line appears.
  const { isOwner, isMine, status, rejectReason: reason, reviewDeadline, ownerBonus } = report
  const isAwaiting = isAwaitingReview(report)
  // The prospect of a bonus needs all of this at once: an owner looking at someone else's report,
  // still unreviewed, from today, and a bonus above 0. A bonus already earned is a separate line,
  // read from ownerBonus on the report.
  const earnsBonus = isOwner && !isMine && isAwaiting && isTodaysReport(report) && reviewBonus > 0
  return (
    <>
      {isReportSuspect(report) && (
        <>
          <NoteLine icon={<MdContentCopy />} color={reportColors.warning}>{similarityWarning(report, t)}</NoteLine>
          <MatchedPhotos report={report} days={days} />
        </>
      )}
      {report.councilCaseId !== undefined && <CouncilLine report={report} caseId={report.councilCaseId} />}
      {status === 'invalid' && reason !== undefined && (
        <NoteLine icon={<MdBlock />} color={reportColors.warning}>
          {t(
            `Bị hủy: ${reason}. Điểm đã trừ lại, chuỗi app này đứt.`,
            `Voided: ${reason}. Points reverted; your streak for this app is broken.`,
          )}
        </NoteLine>
      )}
      {status === 'rejected' && reason !== undefined && (
        <NoteLine icon={<MdCancel />} color={reportColors.warning}>{t(...rejectedBy(report.rejectedBy))}: {reason}</NoteLine>
      )}
      {isAwaiting && reviewDeadline && (
        <NoteLine icon={<MdSchedule />} color={reportColors.muted}>
          {t(
            `Tự chấp nhận sau ${formatTimeDayMonth(reviewDeadline)} nếu chủ app không duyệt.`,
            `Auto-accepted after ${formatTimeDayMonth(reviewDeadline)} if the owner doesn’t review.`,
          )}
        </NoteLine>
      )}
      {earnsBonus && (
        <BonusLine>
          {t(`Chấp nhận trước 3h sáng mai → bạn +${reviewBonus} điểm.`, `Accept before 3 AM tomorrow → you get +${reviewBonus} points.`)}
        </BonusLine>
      )}
      {isOwner && ownerBonus > 0 && (
        <BonusLine>{t(`Bạn +${ownerBonus} điểm vì duyệt trong ngày.`, `You got +${ownerBonus} points for reviewing the same day.`)}</BonusLine>
      )}
    </>
  )
}

const BonusLine = ({ children }: { children: ReactNode }) => (
  <NoteLine icon={<MdStars />} color="var(--primary)">{children}</NoteLine>
)

/**
 * The percentage is the same in both wordings and isOwner picks the advice: look closely before
 * accepting, or take different screenshots each day.
 */
const similarityWarning = ({ maxSimilarity, isOwner }: TestReport, t: Translate): string => (isOwner
  ? t(
    `Ảnh giống ${maxSimilarity}% ảnh 3 ngày gần đây của tester này. Hãy xem kỹ trước khi chấp nhận.`,
    `Screenshot is ${maxSimilarity}% similar to one from this tester’s last 3 days. Check carefully before accepting.`,
  )
  : t(
    `Ảnh giống ${maxSimilarity}% ảnh 3 ngày gần đây của tester này. Hãy chụp màn hình khác nhau mỗi ngày; hội đồng đang xem xét.`,
    `Screenshot is ${maxSimilarity}% similar to one from your last 3 days. Take different screenshots each day; the council is reviewing.`,
  ))

/** Which photo is like which earlier one; a tap shows them. */
function MatchedPhotos({ report, days }: Omit<ReportFindingsProps, 'reviewBonus'>) {
  const t = useText()
  const dialogs = useDialogs()
  const { images } = report
  // Leaving here avoids building a catalogue and drawing an empty box. The test is also true for a
  // report without images.
  if (images.every(({ similarToImageId }) => similarToImageId === undefined)) return null
  // A match is just an image id; the catalogue over this report and the tester's others turns it
  // into a photo that can be named and opened.
  const catalogue = buildPhotoCatalogue(withOthers(report, days))
  return (
    <div className={styles.matches}>
      {images.map((photo, index) => {
        // Position 0 is a valid hit and survives the ??. No hit becomes -1, which reads undefined
        // from the array, so a photo whose match is not among the given days gets no button.
        const match = catalogue[indexOfPhoto(catalogue, photo.similarToImageId) ?? -1]
        if (!match) return null
        const where = photoLabel(match, t)
        // Opens at the report's own photo, not at the match. The index counts within images yet is
        // used as a catalogue position, so this relies on the catalogue beginning with this
        // report's images in the same order. A photo with an empty id takes its address as the
        // key.
        return (
          <button key={photo.id || photo.url} type="button" className="pressable" onClick={() => openDuplicatePhotoViewer(dialogs, catalogue, index)}>
            {t(
              `Ảnh ${index + 1}/${images.length} giống ${photo.similarity}% ${where}`,
              `Photo ${index + 1}/${images.length} is ${photo.similarity}% similar to ${where}`,
            )}
          </button>
        )
      })}
    </div>
  )
}

/**
 * Appears as long as the report carries a case id, so a closed case can still be opened. A
 * "duplicate" verdict gives it the warning colour; otherwise it keeps the pending one.
 */
function CouncilLine({ report, caseId }: { report: TestReport; caseId: string }) {
  const t = useText()
  const { push } = useNavigation()
  const isDuplicate = report.councilVerdict === 'duplicate'
  return (
    <button type="button" className={`pressable ${styles.link}`} onClick={() => void push(pathTo('/council/:id', { id: caseId }))}>
      <NoteLine icon={<MdGavel />} color={isDuplicate ? reportColors.warning : reportColors.pending}>{councilText(report, t)}</NoteLine>
    </button>
  )
}

function councilText({ councilOpen, councilClosesAt, councilVerdict }: TestReport, t: Translate): string {
  // An open vote is tested first, so the verdict is worded only once voting has ended.
  if (councilOpen) {
    const time = councilClosesAt && formatTimeDayMonth(councilClosesAt)
    // Empty without a closing time, so the sentence closes up to "Council is voting · tap to
    // view". The space that sets it apart belongs to this piece for the same reason.
    const closing = time === undefined ? '' : t(` (đóng ${time})`, ` (closes ${time})`)
    return t(`Hội đồng đang bỏ phiếu${closing} · bấm để xem`, `Council is voting${closing} · tap to view`)
  }
  // Whatever is not "duplicate", a missing verdict included, reads as not duplicate or upheld.
  return councilVerdict === 'duplicate'
    ? t('Hội đồng kết luận ảnh trùng · bấm để xem', 'Council ruled duplicate · tap to view')
    : t('Hội đồng: không trùng / giữ nguyên · bấm để xem', 'Council: not duplicate / upheld · tap to view')
}

/**
 * The caller spreads the pair into t and puts the reason after it. A missing or unknown value gets
 * the neutral label, so the line still makes sense without saying who decided.
 */
function rejectedBy(who: string | undefined): readonly [vi: string, en: string] {
  switch (who) {
    case 'owner': return ['Chủ app từ chối', 'Rejected by the app owner']
    case 'council': return ['Hội đồng từ chối', 'Rejected by the council']
    case 'admin': return ['Quản trị viên từ chối', 'Rejected by an admin']
    default: return ['Lý do từ chối', 'Rejection reason']
  }
}
