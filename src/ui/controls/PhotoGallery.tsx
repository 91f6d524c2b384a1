/*
 * Lets the user leaf through a list of photos that fill the screen, and opens that view as a
 * full-screen dialog. One index says which photo is current: the buttons and arrow keys change it
 * through step, a caption through jumpTo, and the pager gets that same jumpTo along with the
 * index. Only the current photo and its direct neighbours are mounted, at most three, while the
 * other places stay as empty pages that keep the scroll width. Both openers end in openGallery,
 * which checks the list and the starting place first.
 */
import { useState, type KeyboardEvent, type ReactNode } from 'react'
import { MdChevronLeft, MdChevronRight } from 'react-icons/md'
import { OrientationUnlock } from '../effects/OrientationUnlock.tsx'
import { useText } from '../strings.ts'
import type { Dialogs } from './dialogs.tsx'
import { IconButton } from './IconButton.tsx'
import { NetworkPhoto } from './NetworkPhoto.tsx'
import styles from './PhotoGallery.module.css'
import { PhotoViewerControls } from './PhotoViewerControls.tsx'
import { usePager } from './usePager.ts'
import { ZoomablePhoto } from './ZoomablePhoto.tsx'

interface PhotoGalleryProps {
  addresses: readonly string[]
  startIndex: number
  onClose: () => void
  /** What stands below the photo at this place. */
  children?: (index: number, jumpTo: (index: number) => void) => ReactNode
}

/** Photos that fill the screen, side by side: to swipe through, enlarge and turn. */
export function PhotoGallery({ addresses, startIndex, onClose, children }: PhotoGalleryProps) {
  const t = useText()
  // Quarter turns from 0 to 3: after 3 the next press gives (3 + 1) % 4 = 0. The value is handed
  // to each mounted photo, so a turn stays in force when the index changes.
  const [turns, setTurns] = useState(0)
  // While this is true the pager is marked as locked.
  const [isZoomed, setIsZoomed] = useState(false)
  const [index, setIndex] = useState(startIndex)
  // Zoom is cleared together with the move, or the pager would stay locked on the photo that comes
  // next.
  const jumpTo = (place: number) => {
    setIndex(place)
    setIsZoomed(false)
  }
  const { pager, followScroll } = usePager(index, jumpTo)
  const last = addresses.length - 1
  // Steps past either end are ignored: with 3 photos last is 2, so step(1) at index 2 asks for 3
  // and does nothing. The arrow keys need this check, as they have no disabled state like the
  // buttons.
  const step = (by: number) => { if (index + by >= 0 && index + by <= last) jumpTo(index + by) }
  const stepByKey = ({ key }: KeyboardEvent) => {
    if (key === 'ArrowLeft') step(-1)
    if (key === 'ArrowRight') step(1)
  }
  const caption = children?.(index, jumpTo) ?? null
  return (
    <OrientationUnlock>
      <div className={styles.gallery} onKeyDown={stepByKey}>
        <PhotoViewerControls onRotate={() => setTurns((turns + 1) % 4)} onClose={onClose} />
        <div ref={pager} className={styles.pager} data-locked={isZoomed || undefined} onScroll={followScroll}>
          {addresses.map((address, place) => (
            // The same photo may stand in several places.
            // oxlint-disable-next-line react/no-array-index-key
            <div key={place} className={styles.page} aria-hidden={place !== index}>
              {Math.abs(place - index) <= 1 && (
                <ZoomablePhoto turns={turns} photoKey={String(place === index)} onZoomChange={setIsZoomed}>
                  <NetworkPhoto
                    address={address} width={Infinity} height={Infinity} fit="contain"
                    errorView={<span className={styles.failure}>{t('Không tải được ảnh', 'Could not load image')}</span>}
                  />
                </ZoomablePhoto>
              )}
            </div>
          ))}
        </div>
        {last > 0 && (
          <div className={styles.steps}>
            <IconButton kind="tonal" icon={<MdChevronLeft />} label={t('Ảnh trước', 'Previous photo')} disabled={index === 0} onClick={() => step(-1)} />
            <IconButton kind="tonal" icon={<MdChevronRight />} label={t('Ảnh sau', 'Next photo')} disabled={index === last} onClick={() => step(1)} />
          </div>
        )}
        {(caption !== null || last > 0) && (
          <div className={styles.panel}>
            {caption}
            {last > 0 && <p className={styles.hint}>{t('Quẹt ngang để xem ảnh ngày khác', 'Swipe sideways for other days')}</p>}
          </div>
        )}
      </div>
    </OrientationUnlock>
  )
}

export interface ViewedImage {
  address: string
  caption?: string
}

/** Shows the images in full screen, beginning with the one at the index; nothing for an empty list. */
export function showImageViewer(dialogs: Dialogs, images: readonly ViewedImage[], initialIndex = 0): void {
  // The addresses and the captions keep the same order, so the gallery's index finds its caption
  // in images.
  openGallery(dialogs, images.map(({ address }) => address), initialIndex, (index) => {
    const caption = images[index]?.caption ?? ''
    return caption === '' ? null : <p className={styles.title}>{caption}</p>
  })
}

export function openGallery(
  dialogs: Dialogs, addresses: readonly string[], startIndex: number, children: PhotoGalleryProps['children'],
): void {
  // Must come before the clamp, which would turn an empty list into index -1.
  if (addresses.length === 0) return
  // With 5 photos, a start of 9 becomes 4 and a start of -2 becomes 0.
  const start = Math.min(addresses.length - 1, Math.max(0, startIndex))
  void dialogs.open((close) => (
    <PhotoGallery addresses={addresses} startIndex={start} onClose={close}>{children}</PhotoGallery>
  ), { fullScreen: true })
}
