/*
 * Lays out the screenshots of a judged report so that voters can compare them with earlier ones.
 * The pictures are first swapped for their raw versions if asked for, then split into flagged
 * ones, each shown beside its closest match, and the rest, shown as a gallery. Whether the case is
 * an owner rejection changes the headings, the explanations and what the reference pictures stand
 * for. The raw switch is controlled from outside; this code only reports the change.
 */
import { MdChevronRight, MdCompareArrows, MdContentCopy, MdGavel, MdHistory, MdImageNotSupported } from 'react-icons/md'
import { formatDayKeyShort } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { Card } from '../ui/controls/Card.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { NoteLine } from '../ui/controls/NoteLine.tsx'
import { showImageViewer, type ViewedImage } from '../ui/controls/PhotoGallery.tsx'
import { SwitchTile } from '../ui/controls/Switch.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { type Translate, useText } from '../ui/strings.ts'
import { caseColors } from './caseStatus.tsx'
import { type CouncilCase, type CouncilCaseDetail, type CouncilCaseImage, isOwnerRejection } from './councilCase.ts'
import styles from './Evidence.module.css'
import { CouncilImageTile, ImageStrip, OwnerRejectionReasonCard, WholePicture } from './EvidencePictures.tsx'

interface CouncilEvidenceViewProps {
  detail: CouncilCaseDetail
  /** Administrators may see the pictures as they were uploaded. */
  showsRaw: boolean
  /**
   * The parent must store the new value and pass it back as showsRaw, since no copy is kept here.
   */
  onShowRaw: (showsRaw: boolean) => void
  /**
   * Off by default; turned on, it adds a link to the other case about the same report, provided
   * that the case has a pairCaseId.
   */
  showsPairedCase?: boolean
}

/**
 * Puts the raw addresses where the ordinary ones were, so the drawing code needs no second path. A
 * picture without a raw version keeps its usual address. The raw fields are cleared in the copy,
 * and the original image is left unchanged.
 */
const asUploaded = (image: CouncilCaseImage): CouncilCaseImage =>
  ({ ...image, url: image.rawUrl ?? image.url, refUrl: image.refRawUrl ?? image.refUrl, rawUrl: undefined, refRawUrl: undefined })

/** The screenshots of a report that is suspected or was rejected, beside what they may repeat. */
export function CouncilEvidenceView({ detail, showsRaw, onShowRaw, showsPairedCase = false }: CouncilEvidenceViewProps) {
  const t = useText()
  const { case: each, refAppName, imagesReplaced } = detail
  // Reads the lists of detail and not the converted ones below. asUploaded clears the raw fields,
  // so testing its output would make the switch vanish as soon as it was turned on, with no way
  // back.
  const hasRaw = [...detail.images, ...detail.refImages].some(({ rawUrl, refRawUrl }) => rawUrl !== undefined || refRawUrl !== undefined)
  // Both lists are converted together so that the two sides of a comparison match. The cast
  // restores the pair, because map on an array loses its known length.
  const [images, refImages] = [detail.images, detail.refImages].map((list) => (showsRaw ? list.map(asUploaded) : list)) as
    [CouncilCaseImage[], CouncilCaseImage[]]
  // This filter and the next are exact opposites, so every picture lands in one group and none in
  // both. When nothing is flagged, the gallery gets the larger layout and the comparison heading
  // is left out.
  const flagged = images.filter((image) => image.flagged)
  const others = images.filter((image) => !image.flagged)
  const isRejection = isOwnerRejection(each)
  // A reason of nothing but spaces counts as absent. A rejection still gets its card then, with a
  // placeholder; any other case shows the card only if there is a reason.
  const reason = each.ownerRejectReason?.trim()
  const comment = each.reportComment?.trim()
  return (
    <section className={styles.evidence}>
      {(isRejection || reason) && (
        <OwnerRejectionReasonCard name={each.ownerName ?? '?'} reason={reason || t('(không ghi lý do)', '(no reason given)')} />
      )}
      {showsPairedCase && each.pairCaseId !== undefined && <PairedCaseNote isRejection={isRejection} pairCaseId={each.pairCaseId} />}
      {imagesReplaced && (
        <NoteLine icon={<MdImageNotSupported />} color={caseColors.muted}>
          {t(
            'Tester đã nộp lại ảnh khác nên ảnh bị xét trong vụ này không còn lưu.',
            'The tester resubmitted with new screenshots, so the ones judged in this case are no longer stored.',
          )}
        </NoteLine>
      )}
      {flagged.length > 0 && (
        <>
          <h2 className="title-medium">{t('So ảnh cạnh nhau', 'Side-by-side comparison')}</h2>
          <p className="body-small muted">{comparisonText(t, each, flagged, refAppName)}</p>
        </>
      )}
      {hasRaw && (
        <SwitchTile
          title={t('Admin: xem ảnh gốc (còn status bar)', 'Admin: show original images (with status bar)')} checked={showsRaw} onChange={onShowRaw}
        />
      )}
      {flagged.map((image) => <EvidencePairCard key={image.id} image={image} day={each.day} refDay={image.refDay ?? each.refDay} />)}
      {others.length > 0 && (
        <EvidenceShotGallery images={others} day={each.day} large={flagged.length === 0} title={othersTitle(t, others.length, flagged.length > 0, isRejection)} />
      )}
      {isRejection ? <TesterOtherDaysGallery images={refImages} /> : refImages.length > 1 && (
        <>
          <h2 className="title-medium">{t(`Toàn bộ ảnh tham chiếu (${refImages.length})`, `All reference images (${refImages.length})`)}</h2>
          <ImageStrip height={110} images={refImages.map(({ url }) => ({ address: url }))} sizes={refImages} />
        </>
      )}
      {comment && (
        <>
          <h2 className="title-medium">{t('Góp ý của tester', 'Tester’s feedback')}</h2>
          <p>{comment}</p>
        </>
      )}
    </section>
  )
}

/**
 * Takes the two days out for its own use and puts them back together for isOwnerRejection, which
 * expects a whole case. The default for refAppName keeps the word "undefined" from being joined
 * into the text.
 */
function comparisonText(t: Translate, { day, refDay, ...each }: CouncilCase, flagged: readonly CouncilCaseImage[], refAppName = ''): string {
  const date = formatDayKeyShort(day)
  if (isOwnerRejection({ day, refDay, ...each })) {
    // Collects the days of the matches without gaps or repeats: the empty array makes flatMap drop
    // a picture that has no refDay, and the Set keeps each day once, in order of first appearance.
    // Four pictures with days A, A, none and B list just A and B.
    const days = [...new Set(flagged.flatMap((image) => image.refDay ?? []))].map(formatDayKeyShort).join(', ')
    return t(
      `Trái: ảnh bị từ chối ${date}. Phải: ảnh giống nhất trong các ngày test khác của tester (${days}), máy tự tìm. Bấm để phóng to.`,
      `Left: rejected screenshot from ${date}. Right: the most similar screenshot from this tester’s other test days (${days}), found automatically. Tap to zoom.`,
    )
  }
  // The app's name is added only when there is one; the brackets keep the choice of day apart from
  // that addition.
  const earlier = (refDay === undefined ? t('trước', 'earlier') : formatDayKeyShort(refDay)) + (refAppName && ` · ${refAppName}`)
  return t(
    `Trái: ảnh nộp ${date} (nghi trùng). Phải: ảnh giống nhất trong báo cáo ${earlier}. Bấm để phóng to.`,
    `Left: image submitted ${date} (suspected duplicate). Right: the most similar image from the report of ${earlier}. Tap to zoom.`,
  )
}

/**
 * With nothing flagged there are no pictures to be "other" than, so the plain title is used, for a
 * rejection too. Only the remaining non-rejection case may say "not flagged" as a suspected
 * duplicate.
 */
function othersTitle(t: Translate, count: number, hasFlagged: boolean, isRejection: boolean): string {
  if (!hasFlagged) return t(`Ảnh trong báo cáo (${count})`, `Report screenshots (${count})`)
  return isRejection
    ? t(`Ảnh khác trong báo cáo (${count})`, `Other screenshots in the report (${count})`)
    : t(`Ảnh khác trong báo cáo, không bị nghi trùng (${count})`, `Other screenshots in this report, not flagged (${count})`)
}

interface EvidencePairCardProps {
  image: CouncilCaseImage
  day: string
  /**
   * The caller prefers the picture's own reference day and falls back on that of the case, so this
   * is missing only when neither is known.
   */
  refDay: string | undefined
}

/**
 * The percentage shown is refSimilarity where present, otherwise similarity. Using ?? keeps a
 * genuine 0 as 0%.
 */
function EvidencePairCard({ image: { url, refUrl, refSimilarity, similarity }, day, refDay }: EvidencePairCardProps) {
  const t = useText()
  const dialogs = useDialogs()
  const judged = { address: url, caption: formatDayKeyShort(day) }
  // Becomes false when there is no reference address. That one value then decides both the right
  // half of the card and how many pictures the viewer gets.
  const earlier = refUrl !== undefined && { address: refUrl, caption: refDay === undefined ? t('trước', 'earlier') : formatDayKeyShort(refDay) }
  // The index must match the order of the list: 0 is the judged picture, 1 the earlier one. The
  // tile that asks for 1 is drawn only when earlier exists, so the index stays within the list.
  const view = (index: number) => showImageViewer(dialogs, earlier ? [judged, earlier] : [judged], index)
  return (
    <Card className={styles.pair}>
      <CouncilImageTile {...judged} height={220} framed onClick={() => view(0)} />
      <span className={styles.likeness}><MdCompareArrows />{refSimilarity ?? similarity}%</span>
      {earlier
        ? <CouncilImageTile {...earlier} height={220} onClick={() => view(1)} />
        : <span className={styles.missing}>{t('Không có ảnh tham chiếu', 'No reference image')}</span>}
    </Card>
  )
}

interface EvidenceShotGalleryProps {
  title: string
  images: readonly CouncilCaseImage[]
  day: string
  large: boolean
}

/**
 * A single picture in the large layout is shown whole at height 360. Otherwise a strip is used,
 * 260 high when large and 140 when it merely accompanies flagged pairs. All pictures carry the
 * report's day as caption.
 */
function EvidenceShotGallery({ title, images, day, large }: EvidenceShotGalleryProps) {
  const viewed: ViewedImage[] = images.map(({ url }) => ({ address: url, caption: formatDayKeyShort(day) }))
  // Undefined for an empty list, hence the extra test of it below beside the length.
  const [only] = viewed
  return (
    <>
      <h2 className="title-medium">{title}</h2>
      {large && viewed.length === 1 && only
        ? <WholePicture image={only} height={360} />
        : <ImageStrip height={large ? 260 : 140} images={viewed} sizes={images} plain />}
    </>
  )
}

/**
 * For owner rejections the reference pictures are the tester's other days. An empty list is
 * explained rather than hidden, so that voters know there is nothing to compare with. A picture
 * without a day gets no caption.
 */
function TesterOtherDaysGallery({ images }: { images: readonly CouncilCaseImage[] }) {
  const t = useText()
  if (images.length === 0) {
    return (
      <NoteLine icon={<MdHistory />} color={caseColors.muted}>
        {t(
          'Tester chưa nộp ngày nào khác ở app này nên không có ảnh để đối chiếu.',
          'The tester hasn’t submitted any other day for this app, so there is nothing to compare against.',
        )}
      </NoteLine>
    )
  }
  return (
    <>
      <h2 className="title-medium">
        {t(`Ảnh các ngày test khác của tester (${images.length})`, `Screenshots from the tester’s other test days (${images.length})`)}
      </h2>
      <ImageStrip
        height={200} sizes={images}
        images={images.map(({ url, day }) => ({ address: url, caption: day === undefined ? undefined : formatDayKeyShort(day) }))}
      />
    </>
  )
}

/**
 * isRejection describes the case on screen, so the text tells of the opposite one: a rejection
 * points to the duplicate case, and a duplicate case points to the rejection.
 */
function PairedCaseNote({ isRejection, pairCaseId }: { isRejection: boolean; pairCaseId: string }) {
  const t = useText()
  const { go } = useNavigation()
  return (
    <Card flush>
      <ListTile
        icon={isRejection ? <MdContentCopy /> : <MdGavel />} trailing={<MdChevronRight />}
        onClick={() => go(pathTo('/council/:id', { id: pairCaseId }))}
        title={isRejection
          ? t(
            'Ảnh của báo cáo này cũng bị máy nghi trùng, hội đồng xét ở vụ riêng.',
            'This report’s screenshots were also flagged as possible duplicates; the council judges that in a separate case.',
          )
          : t(
            'Chủ app cũng từ chối báo cáo này, hội đồng xét ở vụ riêng. Vụ này chỉ xét ảnh có trùng không.',
            'The app owner also rejected this report; the council judges that in a separate case. This case is only about duplicate screenshots.',
          )}
      />
    </Card>
  )
}
