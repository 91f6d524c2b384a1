import { useBusyAction } from '../ui/useBusyAction.ts'
import { useAuthErrorToast } from './useAuthErrorToast.ts'

/** Sends a checked form, one at a time; a failure tells why and leaves the form as it was. */
export function useAuthForm(form: { check(): boolean }, send: () => Promise<void>) {
  const { run, isBusy } = useBusyAction(useAuthErrorToast())
  const submit = () => {
    if (form.check()) void run(send)
  }
  return { busy: isBusy(), submit }
}
