import { useEffect, useMemo, useRef } from 'react'
import { observable } from '../../core/observable.ts'
import { errorMessageFor } from '../errorMessages.ts'
import { useAppStrings } from '../strings.ts'

export interface ToastOptions {
  /** Label of a button; the toast then stays longer. */
  action?: string
  onAction?: () => void
  error?: boolean
}

export interface Toast extends ToastOptions {
  readonly key: number
  readonly text: string
}

let toastCount = 0

/** The one toast on the screen. A new one takes its place at once. */
export const shownToast = observable<Toast | undefined>(undefined)

export interface Toasts {
  showToast: (text: string, options?: ToastOptions) => void
  showErrorToast: (error: unknown) => void
}

/** Once the calling view is gone its toasts are no longer wanted; one that is already up stays. */
export function useToast(): Toasts {
  const strings = useAppStrings()
  const mounted = useRef(true)
  useEffect(() => {
    mounted.current = true
    return () => { mounted.current = false }
  }, [])
  return useMemo(() => {
    const showToast = (text: string, options?: ToastOptions) => {
      if (mounted.current) shownToast.set({ key: toastCount++, text, ...options })
    }
    return { showToast, showErrorToast: (error) => showToast(errorMessageFor(strings, error), { error: true }) }
  }, [strings])
}
