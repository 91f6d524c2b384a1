import { useBusyAction } from '../ui/busyAction.ts'
import { useAuthErrorToast } from './useAuthErrorToast.ts'

/** Sends a checked form, one at a time; a failure tells why and leaves the form as it was. */
export function useAuthForm(form: { check(): boolean }, send: () => Promise<void>) {
  const showAuthError = useAuthErrorToast()
  const { busy, runWithBusyFlag } = useBusyAction()
  const submit = () => {
    if (form.check()) void runWithBusyFlag(() => send().catch(showAuthError))
  }
  return { busy, submit }
}
