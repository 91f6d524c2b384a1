/*
 * Puts a dialog entry on the screen, in the library's dialog or in its drawer. `shown` drives the
 * opening; a wish to close goes through `closeFrom`, which either cancels it or calls
 * `entry.close()`. Once the closing movement has ended, `onGone` tells the owner. Both frames
 * share these rules, the naming through `DialogTitleContext` and the return of focus.
 */
import { Dialog } from '@base-ui/react/dialog'
import { Drawer } from '@base-ui/react/drawer'
import { clsx } from 'clsx'
import { useId } from 'react'
import { DialogTitleContext } from './DialogBody.tsx'
import type { DialogEntry } from './dialogs.tsx'
import styles from './DialogFrames.module.css'

interface FrameProps {
  entry: DialogEntry
  shown: boolean
  /** After the closing movement. */
  onGone: () => void
}

interface ChangeDetails {
  reason: string
  event: Event
  cancel: () => void
}

/** Toasts lie above the dialogs: touching one is no tap beside the dialog, and neither is the second tap on what opened it. */
function closeFrom(entry: DialogEntry, open: boolean, details: ChangeDetails): void {
  // An event's target need not be an element, and `closest` exists only on elements, hence the
  // test before it.
  const onToast = details.event.target instanceof Element && details.event.target.closest('[data-toasts]')
  // For an entry opened at 1000 ms, a press outside at 1250 is ignored and one at 1300 counts.
  // Other reasons, such as a key, aren't held back by this.
  const isSecondTap = details.reason === 'outside-press' && performance.now() - entry.openedAt < 300
  // A change to open is refused too, as only `shown` may open the frame. An undefined
  // `dismissible` counts as dismissible.
  if (open || entry.dismissible === false || onToast || isSecondTap) details.cancel()
  else entry.close()
}

/** A field that takes the focus as it appears would otherwise pass for the opener. */
const focusAfter = ({ opener }: DialogEntry) => (opener instanceof HTMLElement && opener.isConnected ? opener : true)

/**
 * `onOpenChangeComplete` also fires after opening, hence `!open` there. `entry.isOpen` is asked as
 * well: a frame whose `shown` is false while its entry is still open must not be reported as gone.
 */
export function DialogFrame({ entry, shown, onGone }: FrameProps) {
  const titleId = useId()
  return (
    <Dialog.Root
      open={shown}
      onOpenChange={(open, details) => closeFrom(entry, open, details)}
      onOpenChangeComplete={(open) => { if (!open && !entry.isOpen) onGone() }}
    >
      <Dialog.Portal keepMounted>
        <Dialog.Backdrop className={clsx(styles.backdrop, entry.bare === true && styles.dark)} />
        <Dialog.Viewport
          className={clsx(styles.viewport, entry.fullScreen === true && styles.fullScreen, entry.bare === true && styles.bare)}
        >
          <Dialog.Popup
            aria-labelledby={titleId} className={clsx('late-taps', styles.dialog)} data-palette={entry.palette}
            finalFocus={() => focusAfter(entry)}
          >
            <DialogTitleContext value={titleId}>{entry.content}</DialogTitleContext>
          </Dialog.Popup>
        </Dialog.Viewport>
      </Dialog.Portal>
    </Dialog.Root>
  )
}

/**
 * Follows the same closing and focus rules as `DialogFrame`, but doesn't read the entry's
 * `fullScreen` and `bare`.
 */
export function SheetFrame({ entry, shown, onGone }: FrameProps) {
  const titleId = useId()
  return (
    <Drawer.Root
      open={shown}
      onOpenChange={(open, details) => closeFrom(entry, open, details)}
      onOpenChangeComplete={(open) => { if (!open && !entry.isOpen) onGone() }}
    >
      <Drawer.Portal keepMounted>
        <Drawer.Backdrop className={styles.backdrop} />
        <Drawer.Viewport className={styles.sheetViewport}>
          <Drawer.Popup
            aria-labelledby={titleId} className={clsx('late-taps', styles.sheet)} data-palette={entry.palette}
            finalFocus={() => focusAfter(entry)}
          >
            <div className={styles.handle} />
            <DialogTitleContext value={titleId}>{entry.content}</DialogTitleContext>
          </Drawer.Popup>
        </Drawer.Viewport>
      </Drawer.Portal>
    </Drawer.Root>
  )
}
