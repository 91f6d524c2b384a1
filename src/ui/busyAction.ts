import { useCallback, useRef, useState } from 'react'
import { useToast } from './controls/toast.ts'

/** One action of a view at a time: a second one does nothing while it runs, and a failure becomes an error toast. */
export function useBusyAction() {
  const { showErrorToast } = useToast()
  const [busy, setBusy] = useState(false)
  // A second tap can come before the view is drawn again.
  const isRunning = useRef(false)
  const runWithBusyFlag = useCallback(async (action: () => Promise<unknown>) => {
    if (isRunning.current) return
    isRunning.current = true
    setBusy(true)
    try {
      await action()
    } catch (error) {
      showErrorToast(error)
    } finally {
      isRunning.current = false
      setBusy(false)
    }
  }, [showErrorToast])
  return { busy, runWithBusyFlag }
}
