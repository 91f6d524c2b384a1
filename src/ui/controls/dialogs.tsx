import { createContext, useContext, useEffect, useState, useSyncExternalStore, type ReactNode } from 'react'
import { logFailure } from '../../core/backendErrors.ts'
import { observable } from '../../core/observable.ts'
import { useIsVisible } from '../activity.ts'
import { useBackHandler } from '../navigation.ts'
import { ConfirmDialog, type ConfirmOptions } from './ConfirmDialog.tsx'

export interface DialogOptions {
  /** False: only the dialog's own buttons close it, neither "back" nor a tap beside it. */
  dismissible?: boolean
  palette?: 'vouching' | 'escrow' | 'donation'
  /** Takes the whole screen, in black: for photos. */
  fullScreen?: boolean
  /** The content brings its own surface, and all else is darker. */
  bare?: boolean
}

export type DialogContent<Result> = (close: (result?: Result) => void) => ReactNode

export interface Dialogs {
  confirm: (options: ConfirmOptions & DialogOptions) => Promise<boolean>
  alert: (options: Omit<ConfirmOptions, 'cancelLabel'> & DialogOptions) => Promise<void>
  /** Settles with what `close` was called with; `undefined` when it was dismissed or its page closed. */
  open: <Result = never>(content: DialogContent<Result>, options?: DialogOptions) => Promise<Result | undefined>
  /** The same from the bottom edge, growing with its content up to the full height. */
  openSheet: <Result = never>(content: DialogContent<Result>, options?: DialogOptions) => Promise<Result | undefined>
}

export interface DialogEntry extends DialogOptions {
  readonly key: number
  readonly kind: 'dialog' | 'sheet'
  readonly isOpen: boolean
  readonly content: ReactNode
  readonly openedAt: number
  /** Had the focus before, and gets it back. */
  readonly opener: Element | null
  readonly close: (result?: unknown) => void
}

type Frames = typeof import('./DialogFrames.tsx')
let frames: Frames | undefined
/** Not needed for the first view. */
const loadFrames = async (): Promise<Frames> => (frames ??= await import('./DialogFrames.tsx'))

function createDialogList() {
  const entries = observable<readonly DialogEntry[]>([])
  let nextKey = 0
  let isGone = false

  async function open<Result>(
    kind: DialogEntry['kind'], content: DialogContent<Result>, options: DialogOptions = {},
  ): Promise<Result | undefined> {
    const opener = document.activeElement
    try {
      await loadFrames()
    } catch (error) {
      logFailure('Dialog', error)
      return undefined
    }
    if (isGone) return undefined
    return new Promise((resolve) => {
      const key = nextKey++
      const close = (result?: unknown) => {
        entries.set(entries.get().map((entry) => (entry.key === key ? { ...entry, isOpen: false } : entry)))
        resolve(result as Result | undefined)
      }
      entries.set([...entries.get(), { key, kind, isOpen: true, content: content(close), openedAt: performance.now(), opener, close, ...options }])
    })
  }

  const dialogs: Dialogs = {
    open: (content, options) => open('dialog', content, options),
    openSheet: (content, options) => open('sheet', content, options),
    confirm: async (options) =>
      (await open<boolean>('dialog', (close) => <ConfirmDialog {...options} onClose={close} />, options)) ?? false,
    alert: async (options) => {
      await open('dialog', (close) => <ConfirmDialog {...options} cancelLabel={null} onClose={() => close()} />, options)
    },
  }
  return {
    entries,
    dialogs,
    start: () => { isGone = false },
    remove: (key: number) => entries.set(entries.get().filter((entry) => entry.key !== key)),
    closeAll: () => {
      isGone = true
      for (const entry of entries.get()) entry.close()
    },
  }
}

const DialogsContext = createContext<Dialogs | undefined>(undefined)

export function useDialogs(): Dialogs {
  const dialogs = useContext(DialogsContext)
  if (!dialogs) throw new Error('useDialogs needs a DialogHost above it')
  return dialogs
}

/** The dialogs of everything below it: they go away with it, and hide while its page lies beneath another. */
export function DialogHost({ children }: { children: ReactNode }) {
  const [list] = useState(createDialogList)
  const entries = useSyncExternalStore(list.entries.subscribe, list.entries.get)
  useEffect(() => {
    list.start()
    return list.closeAll
  }, [list])
  return (
    <DialogsContext value={list.dialogs}>
      {children}
      {entries.map((entry) => <DialogView key={entry.key} entry={entry} onGone={() => list.remove(entry.key)} />)}
    </DialogsContext>
  )
}

function DialogView({ entry, onGone }: { entry: DialogEntry; onGone: () => void }) {
  const visible = useIsVisible()
  const shown = entry.isOpen && visible
  useBackHandler(shown, () => { if (entry.dismissible !== false) entry.close() })
  const Frame = entry.kind === 'sheet' ? frames?.SheetFrame : frames?.DialogFrame
  return Frame ? <Frame entry={entry} shown={shown} onGone={onGone} /> : null
}
