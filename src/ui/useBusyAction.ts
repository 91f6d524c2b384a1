import { useCallback, useRef, useState } from 'react'
import { useToast } from './controls/toast.ts'

type Action = () => Promise<unknown>

/**
 * The actions of a view. Each key runs one at a time, and without a key there is one action for the whole view: a second
 * start does nothing. A failure becomes an error toast, or goes to `onError`.
 */
export function useBusyAction(onError?: (error: unknown) => void) {
  const { showErrorToast } = useToast()
  const showError = onError ?? showErrorToast
  // A second tap can come before the view is drawn again.
  const running = useRef(new Set<string>())
  const [busyKeys, setBusyKeys] = useState<ReadonlySet<string>>(() => new Set())

  /** True once the action has succeeded; false when it failed, or was running already. */
  const run = useCallback(async (...args: [action: Action] | [key: string, action: Action]): Promise<boolean> => {
    const [key, action] = args.length === 1 ? ['', args[0]] : args
    if (running.current.has(key)) return false
    running.current.add(key)
    setBusyKeys(new Set(running.current))
    try {
      await action()
      return true
    } catch (error) {
      showError(error)
      return false
    } finally {
      running.current.delete(key)
      setBusyKeys(new Set(running.current))
    }
  }, [showError])

  /** Whether this key is running; without one, whether anything is. */
  const isBusy = (key?: string): boolean => (key === undefined ? busyKeys.size > 0 : busyKeys.has(key))
  return { run, isBusy }
}
