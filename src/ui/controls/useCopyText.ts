import { phone } from '#phone'
import { useToast } from './toast.ts'

/** Puts a text on the clipboard and says so. */
export function useCopyText(): (text: string, copiedMessage: string) => void {
  const { showToast, showErrorToast } = useToast()
  return (text, copiedMessage) => void phone.copyText(text).then(() => showToast(copiedMessage), showErrorToast)
}
