/*
 * Shows a tester's photos in a full-screen gallery, with a panel under each that tells which other
 * photos it resembles. Gallery and panel share one numbering: the addresses are taken from the
 * catalogue in its order, so an index from the gallery finds the entry, and an index from
 * `relationsOf` can be handed back to jump to that photo. Filtering or sorting just one of the two
 * lists would put findings under the wrong photo.
 */
import { MdCompare } from 'react-icons/md'
import { formatDayKeyLong } from '../../core/formats.ts'
import { Button } from '../../ui/controls/Button.tsx'
import type { Dialogs } from '../../ui/controls/dialogs.tsx'
import { openGallery } from '../../ui/controls/PhotoGallery.tsx'
import { useAppStrings, useText } from '../../ui/strings.ts'
import styles from './DuplicatePhotoViewer.module.css'
import { isMatched, type PhotoCatalogueEntry, photoLabel, relationsOf } from './photoCatalogue.ts'

/** All photos of a tester in full screen, each with the ones it is like. */
export const openDuplicatePhotoViewer = (
  dialogs: Dialogs, catalogue: readonly PhotoCatalogueEntry[], startIndex: number,
): void => openGallery(dialogs, catalogue.map(({ photo }) => photo.url), startIndex, (index, jumpTo) => (
  <PhotoFindings catalogue={catalogue} index={index} onJump={jumpTo} />
))

interface PhotoFindingsProps {
  catalogue: readonly PhotoCatalogueEntry[]
  index: number
  onJump: (index: number) => void
}

function PhotoFindings({ catalogue, index, onJump }: PhotoFindingsProps) {
  const t = useText()
  const strings = useAppStrings()
  const entry = catalogue[index]
  // An index outside the catalogue shows no panel instead of failing.
  if (!entry) return null
  const { day, photo, place, appName } = entry
  // The two directions of likeness: `match` is the photo that this one was found to be like,
  // `matchedBy` holds those found to be like this one. All of them are positions in the catalogue.
  const { match, matchedBy } = relationsOf(catalogue, index)
  // There is one button, so the photo's own match comes first, then the first of those that match
  // it. Index 0 is a valid target, hence the comparison with undefined further down.
  const target = match ?? matchedBy[0]
  const labelAt = (at: number) => { const other = catalogue[at]; return other ? photoLabel(other, t) : '' }
  // Parts that are missing are left out before joining, so no stray separator remains. A day with
  // app Memo and place 2 of 3 reads as the long date, then "Memo · photo 2/3".
  const title = [
    formatDayKeyLong(day, strings.localeName),
    ...(appName === undefined ? [] : [appName]),
    ...(place ? [t(`ảnh ${place.number}/${place.count}`, `photo ${place.number}/${place.count}`)] : []),
  ].join(' · ')
  return (
    <>
      <p className={styles.title}>{title}</p>
      {isMatched(photo) && (
        <p className={styles.finding}>
          {match === undefined
            ? t(`Giống ${photo.similarity}% ảnh 3 ngày gần đây`, `${photo.similarity}% similar to an image from the last 3 days`)
            : t(`Giống ${photo.similarity}% ${labelAt(match)}`, `${photo.similarity}% similar to ${labelAt(match)}`)}
        </p>
      )}
      {matchedBy.map((at) => (
        <p key={at} className={styles.finding}>
          {t(
            `Bị trùng bởi ${labelAt(at)} (${catalogue[at]?.photo.similarity}%)`,
            `Matched by ${labelAt(at)} (${catalogue[at]?.photo.similarity}%)`,
          )}
        </p>
      ))}
      {target !== undefined && (
        <Button kind="tonal" icon={<MdCompare />} onClick={() => onJump(target)}>{t('Xem ảnh giống', 'Show matching photo')}</Button>
      )}
    </>
  )
}
