/*
 * Shows the photos of reports so that they can be compared: as a strip of thumbnails, as two tiles
 * side by side, or as one card for each day down a list. In the strip and the tiles a tap opens
 * the same full-screen viewer, which gets a catalogue of photos and a position to start at. Most
 * of the care here goes into finding that position, since a place in a report's images and a place
 * in the catalogue are different things. Loading and failure concern only the second of the two
 * tiles, as the report itself is already at hand.
 */
import type { ReactNode } from 'react'
import { MdBrokenImage, MdImageNotSupported, MdPhotoLibrary } from 'react-icons/md'
import type { AsyncValue } from '../../backend/source.ts'
import { formatDayKeyLong, formatDayMonthYear } from '../../core/formats.ts'
import { isTodaysReport, type ReportPhoto, type TestReport } from '../../records/report.ts'
import { Card } from '../../ui/controls/Card.tsx'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { NetworkPhoto } from '../../ui/controls/NetworkPhoto.tsx'
import { devicePixels } from '../../ui/controls/pictureSizes.ts'
import { ProgressRing } from '../../ui/controls/Progress.tsx'
import { useAppStrings, useText } from '../../ui/strings.ts'
import { openDuplicatePhotoViewer } from './DuplicatePhotoViewer.tsx'
import {
  buildPhotoCatalogue, indexOfDayPhoto, indexOfPhoto, isMatched, photosToCompare, withOthers,
} from './photoCatalogue.ts'
import { ReportStatusBadge } from './ReportBadges.tsx'
import styles from './ReportPhotos.module.css'

/** A photo's border and, for one that is like another, how much. */
const PhotoMark = ({ isMarked, label }: { isMarked: boolean; label: string }) => (
  <>
    {isMarked && <span className={styles.similarity}>{label}</span>}
    <span className={styles.frame} data-matched={isMarked || undefined} />
  </>
)

interface ReportImageStripProps {
  report: TestReport
  /** The tester's reports of other days, to compare with in full screen. */
  others: readonly TestReport[]
  /**
   * The width follows from it by the factor 0.56, so a height of 160 gives thumbnails 89.6 wide.
   */
  height: number
}

export function ReportImageStrip({ report, others, height }: ReportImageStripProps) {
  const t = useText()
  const dialogs = useDialogs()
  // The catalogue is built on the tap and not while rendering, so a long list of strips does not
  // build one for each.
  const open = (index: number) => {
    const catalogue = buildPhotoCatalogue(withOthers(report, others))
    // The photo is looked up by id. If that finds nothing, its place in the strip is used, which
    // fits as long as the catalogue begins with this report's images. A found position 0 is kept,
    // because ?? replaces only a missing value.
    openDuplicatePhotoViewer(dialogs, catalogue, indexOfPhoto(catalogue, report.images[index]?.id) ?? index)
  }
  return (
    <div className={styles.strip}>
      {report.images.map((photo, index) => (
        <button
          key={photo.id || photo.url} type="button" className={`pressable ${styles.thumbnail}`} onClick={() => open(index)}
        >
          <span className="visually-hidden">{t(`Ảnh ${index + 1}/${report.images.length}`, `Photo ${index + 1}/${report.images.length}`)}</span>
          <NetworkPhoto address={photo.url} width={0.56 * height} height={height} errorView={<MdBrokenImage />} />
          <PhotoMark isMarked={isMatched(photo)} label={`${photo.similarity}%`} />
        </button>
      ))}
    </div>
  )
}

interface PhotoTimelineByDayProps {
  report: TestReport
  /** The tester's reports on the same app, the newest first. */
  days: AsyncValue<readonly TestReport[]>
}

/** The report's photo beside the one it is like, or that of the day before. */
export function PhotoTimelineByDay({ report, days }: PhotoTimelineByDayProps) {
  const t = useText()
  const dialogs = useDialogs()
  // Without data an empty list stands in, so the report's own photo need not wait for the other
  // days. The second tile then takes the match if there is one, else the first photo of the
  // earlier report, else a placeholder.
  const { catalogue, current, match, earlier } = photosToCompare(report, days.data ?? [])
  // Positions are valid for this catalogue only. The match is located with indexOf, which compares
  // by identity, so photosToCompare has to give out the very object that is in the catalogue; a
  // copy would give -1. The other two photos are located by day and address.
  const openAt = (index: number) => openDuplicatePhotoViewer(dialogs, catalogue, index)
  // An earlier report without images gives undefined here, and the placeholder is shown instead.
  const earlierPhoto = earlier?.images[0]
  // Only a failure with nothing to show counts. If an error comes while data is there, the tiles
  // go on using that data and the placeholder offers no retry.
  const couldNotLoad = days.error !== undefined && days.data === undefined
  return (
    <div className={styles.days}>
      {current
        ? (
          <DayPhotoTile
            day={report.day} photo={current} count={report.images.length}
            onTap={() => openAt(indexOfDayPhoto(catalogue, report.day, current.url))}
          />
        )
        : <PhotoPlaceholderTile>{t('Ngày này không có ảnh', 'No photos this day')}</PhotoPlaceholderTile>}
      {match
        ? (
          <DayPhotoTile
            day={match.day} photo={match.photo} count={match.place?.count ?? 1} isMatch appName={match.appName}
            onTap={() => openAt(catalogue.indexOf(match))}
          />
        )
        : earlier && earlierPhoto
          ? (
            <DayPhotoTile
              day={earlier.day} photo={earlierPhoto} count={earlier.images.length}
              onTap={() => openAt(indexOfDayPhoto(catalogue, earlier.day, earlierPhoto.url))}
            />
          )
          : (
            <PhotoPlaceholderTile isLoading={days.isLoading} onRetry={couldNotLoad ? days.retry : undefined}>
              {couldNotLoad
                ? t('Không tải được ảnh. Bấm để thử lại.', 'Could not load images. Tap to retry.')
                : t('Chưa có ảnh ngày trước', 'No photo from an earlier day')}
            </PhotoPlaceholderTile>
          )}
    </div>
  )
}

interface DayPhotoTileProps {
  day: string
  photo: ReportPhoto
  /** Photos of its report. */
  count: number
  /** The photo that the other one is like. */
  isMatch?: boolean
  /**
   * Passed for a match alone, and the line below the date is left out when it is undefined.
   */
  appName?: string
  onTap: () => void
}

/** About as wide as half a card on a phone. */
const tileWidth = 170

/**
 * Width and height of Infinity say nothing about the size to decode, so that is given separately,
 * from tileWidth in device pixels. A tile shown as the match carries words instead of a
 * percentage, because the percentage on its photo would describe that photo's own comparison. The
 * number of photos appears from 2 on.
 */
function DayPhotoTile({ day, photo, count, isMatch = false, appName, onTap }: DayPhotoTileProps) {
  const t = useText()
  const date = formatDayMonthYear(day)
  return (
    <div className={styles.day}>
      <button type="button" className={`pressable ${styles.tile}`} onClick={onTap}>
        <span className="visually-hidden">{t(`Ảnh ngày ${date}`, `Photo from ${date}`)}</span>
        <NetworkPhoto
          address={photo.url} width={Infinity} height={Infinity} alignment="top" exactDecodeWidth={devicePixels(tileWidth)}
        />
        {count > 1 && <span className={styles.count}><MdPhotoLibrary />{count}</span>}
        <PhotoMark isMarked={isMatch || isMatched(photo)} label={isMatch ? t('Ảnh bị trùng', 'Matched photo') : `${photo.similarity}%`} />
      </button>
      <p className={isTodaysReport({ day }) ? styles.today : undefined}>{date}</p>
      {appName !== undefined && <p className="danger two-lines">{appName}</p>}
    </div>
  )
}

interface PhotoPlaceholderTileProps {
  isLoading?: boolean
  onRetry?: () => void
  children: ReactNode
}

/**
 * Fills the place of a photo tile. While loading, the ring replaces the text. With onRetry the
 * whole tile becomes a button; without it, it is a plain box that offers nothing to press.
 */
function PhotoPlaceholderTile({ isLoading = false, onRetry, children }: PhotoPlaceholderTileProps) {
  const content = isLoading ? <ProgressRing size={22} stroke={2} /> : <><MdImageNotSupported /><span>{children}</span></>
  const look = `${styles.tile} ${styles.placeholder}`
  return (
    <div className={styles.day}>
      {onRetry ? <button type="button" className={`pressable ${look}`} onClick={onRetry}>{content}</button> : <div className={look}>{content}</div>}
    </div>
  )
}

interface ReportCompareRowProps {
  report: TestReport
  /** All that the list shows. */
  reports: readonly TestReport[]
}

/** One day of a tester, for comparing the photos down the list. */
export function ReportCompareRow({ report, reports }: ReportCompareRowProps) {
  const t = useText()
  // The long date depends on the name of the locale, which t does not give, so the strings are
  // fetched as well.
  const strings = useAppStrings()
  const { day, streakDay, status, images } = report
  // A missing comment and one made only of spaces both become an empty string, so neither leaves
  // an empty paragraph on the card.
  const comment = report.comment?.trim() ?? ''
  return (
    <Card className={styles.compared}>
      <div className={styles.heading}>
        <h2 className="title-small">
          {isTodaysReport(report) && t('Hôm nay · ', 'Today · ')}
          {formatDayKeyLong(day, strings.localeName)}{t(` · ngày thứ ${streakDay}`, ` · day ${streakDay}`)}
        </h2>
        <ReportStatusBadge status={status} />
      </div>
      {images.length > 0
        ? <ReportImageStrip report={report} others={reports} height={160} />
        : <p className="muted">{t('Ngày này không có ảnh', 'No photos this day')}</p>}
      {comment !== '' && <p className={styles.comment}>{comment}</p>}
    </Card>
  )
}
