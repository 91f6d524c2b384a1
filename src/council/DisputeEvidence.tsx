/*
 * Renders the evidence that voters look at: for a disputed mission submission, the penalty, the
 * owner's requirements, the tester's pictures and comments by day, and the reason for the
 * rejection; for a production case, one screenshot with what to check. Mission data is first
 * brought into a list of entries, whichever form the case has. From that list come both the day
 * sections and one flat list of pictures for the full-screen viewer. The two must keep the same
 * order, since a tap is turned into a position in the flat list.
 */
import { MdBalance, MdImageNotSupported } from 'react-icons/md'
import { formatDayKeyShort } from '../core/formats.ts'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { NoteLine } from '../ui/controls/NoteLine.tsx'
import { showImageViewer } from '../ui/controls/PhotoGallery.tsx'
import { type Translate, useText } from '../ui/strings.ts'
import { caseColors } from './caseStatus.tsx'
import type { CouncilCaseDetail } from './councilCase.ts'
import styles from './Evidence.module.css'
import { CouncilImageTile, OwnerRejectionReasonCard, WholePicture } from './EvidencePictures.tsx'

/** What was sent on one day. */
interface Entry {
  /**
   * A day key, which `formatDayKeyShort` turns into the text for headings and captions.
   */
  day: string
  images: readonly string[]
  comment: string | undefined
}

/** Without entries of their own, older disputes have one in the case. */
function entriesOf({ case: each, images, missionEntries }: CouncilCaseDetail): readonly Entry[] {
  if (missionEntries.length > 0) return missionEntries
  // The pictures of the detail win; the single proof address of the case is used only when there
  // are none. With neither, the entry has an empty list.
  const sent = images.length > 0 ? images.map(({ url }) => url) : each.missionProofUrl ? [each.missionProofUrl] : []
  // There is one entry even when nothing was sent, so the caller can count on at least one. The
  // note about a missing picture then depends on its empty list and blank comment.
  return [{ day: each.day, images: sent, comment: each.missionComment }]
}

/** A submission to a mission that its owner rejected and its tester defends. */
export function MissionDisputeEvidence({ detail }: { detail: CouncilCaseDetail }) {
  const t = useText()
  const dialogs = useDialogs()
  // `words` falls back to 0 so that the requirement can still be written out, as "0 words".
  // `screens` has no default, because its absence hides that line.
  const { case: { missionKind, ownerName, missionRejectReason }, disputePenalty: penalty, missionMinScreens: screens, missionMinWords: words = 0 } = detail
  const entries = entriesOf(detail)
  // One list across all days, so the viewer can page from one day into the next. Captions count
  // within the day: days with 2 and 3 pictures give 1/2, 2/2, 1/3, 2/3, 3/3.
  const viewed = entries.flatMap(({ day, images }) => images.map((address, index) => ({
    address, caption: `${formatDayKeyShort(day)} · ${index + 1}/${images.length}`,
  })))
  // A description of nothing but spaces becomes empty and counts as none.
  const description = detail.missionDescription?.trim()
  return (
    <section className={styles.evidence}>
      <NoteLine icon={<MdBalance />} color={caseColors.accent}>
        {t(
          `Bên thua kiện bị trừ ${penalty} điểm: hội đồng xử chủ app đúng → tester −${penalty}; xử tester đúng → chủ app −${penalty}. Hòa / không đủ phiếu → không bên nào bị trừ.`,
          `The losing party loses ${penalty} points: if the council sides with the owner → tester −${penalty}; with the tester → owner −${penalty}. Tie / not enough votes → nobody loses points.`,
        )}
      </NoteLine>
      {(description || screens !== undefined) && (
        <>
          <h2 className="title-medium">{t('Ghi chú / yêu cầu của chủ app', 'Owner notes / requirements')}</h2>
          {description && <p className={styles.comment}>{description}</p>}
          {screens !== undefined && missionKind !== 'rating' && missionKind !== 'ab' && (
            <p className="muted">
              {t(`Mỗi lần nộp: ít nhất ${screens} ảnh · ${words} từ`, `Each submission: at least ${screens} images · ${words} words`)}
            </p>
          )}
        </>
      )}
      <h2 className="title-medium">{t('Bằng chứng của tester', 'Tester evidence')}</h2>
      <p className="muted">{explanation(t, detail)}</p>
      {viewed.length === 0 && entries.every(({ comment }) => !comment?.trim()) && <NoImage />}
      {entries.map((entry, index) => {
        // How many pictures the earlier entries hold, which is where this entry starts in
        // `viewed`. After a day with 2 pictures `first` is 2, so a tap on place 1 opens index 3,
        // captioned 2/3.
        const first = entries.slice(0, index).reduce((sum, { images }) => sum + images.length, 0)
        return (
          // Several may be of one day.
          // oxlint-disable-next-line react/no-array-index-key
          <DayEntry key={index} entry={entry} isOnly={entries.length === 1} onView={(place) => showImageViewer(dialogs, viewed, first + place)} />
        )
      })}
      <OwnerRejectionReasonCard name={ownerName ?? '?'} reason={missionRejectReason ?? t('(không ghi lý do)', '(no reason given)')} />
    </section>
  )
}

/**
 * Tells voters what to measure the submission by. Ratings and A/B votes return early with their
 * own text, so the length of a streak matters only for the other kinds.
 */
function explanation(t: Translate, { case: { missionKind }, missionStreakDays: days }: CouncilCaseDetail): string {
  if (missionKind === 'rating') {
    return t(
      'Nhận xét phải là góp ý thật về app. Số sao thấp không phải lý do để từ chối.',
      'The review must be genuine feedback about the app. A low star score is not a reason to reject it.',
    )
  }
  if (missionKind === 'ab') {
    return t(
      'Phiếu bình chọn Test A/B (ghi chú / ảnh tester gửi kèm). Chủ app chỉ nên từ chối phiếu gian lận / spam, không phải vì không thích lựa chọn.',
      'An A/B test vote (with the tester’s note / images). The owner should only reject cheating / spam votes, not a choice they dislike.',
    )
  }
  // Compared with undefined, so that any number given, even 0, selects the text about daily
  // submissions.
  return days === undefined
    ? t('Ảnh + ghi chú tester nộp cho nhiệm vụ.', 'Images + notes the tester submitted for the mission.')
    : t(
      `Tester phải nộp ảnh + ghi chú mỗi ngày, liên tục ${days} ngày, làm theo ghi chú của chủ app.`,
      `The tester had to submit images + notes every day for ${days} days in a row, following the owner’s notes.`,
    )
}

interface DayEntryProps {
  entry: Entry
  isOnly: boolean
  /**
   * `place` counts within this entry only; the parent adds the offset of the earlier days.
   */
  onView: (place: number) => void
}

/**
 * A single picture is shown whole, several become a strip of cut tiles, and none leaves just the
 * comment. With several entries each gets its date as heading; a lone entry has no date, and its
 * comment is headed "The tester says" instead.
 */
function DayEntry({ entry: { day, images, comment }, isOnly, onView }: DayEntryProps) {
  const t = useText()
  // Undefined for an empty list, hence the second check beside the length below.
  const [only] = images
  const date = formatDayKeyShort(day)
  return (
    <>
      {!isOnly && <h3 className="title-small">{t(`Ngày ${date}`, `Day ${date}`)}</h3>}
      {images.length === 1 && only !== undefined && <WholePicture image={{ address: only }} height={320} onClick={() => onView(0)} />}
      {images.length > 1 && (
        <div className={styles.strip}>
          {images.map((address, place) => (
            // The same picture may stand there twice.
            // oxlint-disable-next-line react/no-array-index-key
            <CouncilImageTile key={place} address={address} height={160} width={90} onClick={() => onView(place)} />
          ))}
        </div>
      )}
      {comment?.trim() && (
        <>
          {isOnly && <h3 className="title-small">{t('Tester nói', 'The tester says')}</h3>}
          <p className={styles.comment}>{comment.trim()}</p>
        </>
      )}
    </>
  )
}

function NoImage() {
  const t = useText()
  return (
    <NoteLine icon={<MdImageNotSupported />} color={caseColors.muted}>{t('Bài nộp không có ảnh.', 'The submission has no image.')}</NoteLine>
  )
}

/** The owner's picture that the app may go to production, and what it has to show. */
export function ProductionProofEvidence({ detail: { case: { proofImageUrl, appName }, images } }: { detail: CouncilCaseDetail }) {
  const t = useText()
  // The first picture of the detail comes before the address in the case. If neither exists, the
  // note about a missing image takes the picture's place.
  const address = images[0]?.url ?? proofImageUrl
  return (
    <section className={styles.evidence}>
      <h2 className="title-medium">{t('Ảnh chủ app nộp', 'Screenshot from the owner')}</h2>
      <p className="muted">
        {t(
          'Kiểm tra: đúng Google Play Console của app này (tên / package trùng), mục "Phát hành công khai" (Production) có đủ dấu tích: đã xuất bản closed test, ≥ 12 người tham gia, chạy ≥ 14 ngày — hoặc thông báo Google đủ điều kiện. Bấm ảnh để xem to.',
          'Check: it is the Google Play Console of this app (same name / package), and the "Production" section shows all ticks: closed test published, ≥ 12 testers opted in, ran ≥ 14 days — or Google’s eligibility notice. Tap the image to zoom.',
        )}
      </p>
      {address ? <WholePicture image={{ address, caption: appName }} height={420} /> : <NoImage />}
    </section>
  )
}
