/*
 * Shows picked screenshots as a strip of pages that can be swiped, turned with arrows or removed
 * one by one, with a tile for adding more. The list and the page number belong to the
 * `PickedScreenshots` object passed in; only the offset of a running drag lives here, written
 * straight to the track element. A drag ends in `release`, which clears that offset and reports
 * how many pages to turn, and `turnTo` keeps the result within the list before it is stored.
 */
import { type ReactNode, useRef } from 'react'
import { MdChevronLeft, MdChevronRight, MdClose, MdOutlinePhotoLibrary } from 'react-icons/md'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { PickedPicture } from '../../ui/controls/PickedPicture.tsx'
import { useText } from '../../ui/strings.ts'
import { useDrag } from '../../ui/useDrag.ts'
import type { PickedScreenshots } from './pickedScreenshots.ts'
import type { ScreenshotFile } from './reportUpload.ts'
import styles from './ScreenshotPager.module.css'

interface ScreenshotPagerProps {
  picked: PickedScreenshots
  /** How many there may be. */
  most: number
  /**
   * Blocks removal only; the pages can still be turned. The add tile gets its own flag from
   * whoever builds it.
   */
  busy: boolean
  /** Stands alone while there is no screenshot, and beside them while there is room for more. */
  addTile: ReactNode
  /** In the free space before the screenshots. */
  children?: ReactNode
}

/** The screenshots picked so far, one at a time, with the way to pick more. */
export function ScreenshotPager({ picked, most, busy, addTile, children }: ScreenshotPagerProps) {
  const count = picked.screenshots.length
  return (
    <div className={styles.row}>
      <div className={styles.side}>{children}</div>
      <div className={styles.tile} data-empty={count === 0 || undefined}>
        {count === 0 ? addTile : <Pages picked={picked} busy={busy} />}
      </div>
      <div className={styles.side}>{count > 0 && count < most && addTile}</div>
    </div>
  )
}

function Pages({ picked: { screenshots, page, setPage, remove }, busy }: { picked: PickedScreenshots; busy: boolean }) {
  const t = useText()
  const last = screenshots.length - 1
  // The stored page may lie past the end once the list has become shorter: page 3 of three
  // screenshots shows index 2.
  const shown = Math.min(page, last)
  // A swipe beyond either end comes back to the same page, as -1 becomes 0 and `last + 1` becomes
  // `last`.
  const turnTo = (index: number) => setPage(Math.min(last, Math.max(0, index)))
  const { track, swipe } = usePageDrag((pages) => turnTo(shown + pages))
  return (
    <>
      <div ref={track} className={styles.track} style={{ translate: `${-100 * shown}%` }} {...swipe}>
        {screenshots.map(({ key, file }) => <Screenshot key={key} file={file} />)}
      </div>
      <IconButton
        kind="tonal" icon={<MdClose />} label={t('Bỏ ảnh này', 'Remove this screenshot')} className={styles.remove}
        disabled={busy} onClick={() => remove(shown)}
      />
      {shown > 0 && (
        <IconButton
          icon={<MdChevronLeft />} label={t('Ảnh trước', 'Previous screenshot')} className={styles.previous}
          onClick={() => turnTo(shown - 1)}
        />
      )}
      {shown < last && (
        <IconButton
          icon={<MdChevronRight />} label={t('Ảnh sau', 'Next screenshot')} className={styles.next}
          onClick={() => turnTo(shown + 1)}
        />
      )}
      {last > 0 && <span className={styles.counter}>{shown + 1}/{screenshots.length}</span>}
    </>
  )
}

/** The pages follow the finger and settle on the one it leads to. */
function usePageDrag(onTurn: (pages: number) => void) {
  const track = useRef<HTMLDivElement>(null)
  const show = (distance: number) => {
    // The drag moves the track with `transform`, the settled page with the separate `translate`
    // property. The two add up, and neither overwrites the other when React renders in the middle
    // of a drag.
    if (track.current) track.current.style.transform = distance === 0 ? '' : `translateX(${distance}px)`
  }
  // Set on the element itself, so that a drag needs no render.
  const hold = (isHeld: boolean) => track.current?.toggleAttribute('data-held', isHeld)
  // The offset goes before the page turns, so the track is left with the `translate` of its page
  // alone. Zero pages means that it returns to where it was.
  const release = (pages: number) => {
    hold(false)
    show(0)
    if (pages !== 0) onTurn(pages)
  }
  const swipe = useDrag({
    axis: 'x',
    onStart: () => hold(true),
    onMove: ({ x }) => show(x),
    onEnd: ({ x, speedX }) => {
      const width = track.current?.clientWidth ?? 1
      // Either more than half a page of distance or a fast enough flick turns the page.
      const isFar = Math.abs(x) > width / 2 || Math.abs(speedX) > width
      // Moving left leads forward, hence the minus sign. With a width of 300, a slow drag to x =
      // -180 gives 1, the next page, and one to x = -100 gives 0. In a fast flick the speed
      // decides, not the distance: x = -40 with speedX = 500 gives -1, the previous page.
      release(isFar ? -Math.sign(Math.abs(speedX) > width ? speedX : x) : 0)
    },
    // An interrupted drag never turns a page, however far it went.
    onCancel: () => release(0),
  })
  return { track, swipe }
}

function Screenshot({ file }: { file: ScreenshotFile }) {
  const t = useText()
  // The drag turns the page; the browser's own would carry the picture away.
  return <PickedPicture file={file} alt={t('Ảnh đã chọn', 'Picked screenshot')} draggable={false} className={styles.page} />
}

interface AddScreenshotTileProps {
  busy: boolean
  onAdd: () => void
  icon?: ReactNode
  /**
   * The visible text below the button; "Add image" when left out. The label of the button itself
   * stays the same.
   */
  label?: string
}

export function AddScreenshotTile({ busy, onAdd, icon = <MdOutlinePhotoLibrary />, label }: AddScreenshotTileProps) {
  const t = useText()
  return (
    <div className={styles.add} data-busy={busy || undefined}>
      <IconButton
        icon={icon} label={t('Chọn ảnh chụp màn hình', 'Choose a screenshot')} className={styles.addButton}
        disabled={busy} onClick={onAdd}
      />
      <span>{label ?? t('Thêm ảnh', 'Add image')}</span>
    </div>
  )
}
