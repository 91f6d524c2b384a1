import { phone } from '#phone'
import type { Phone } from '../platform/phone.ts'
import { useToast } from './controls/toast.ts'
import { errorMessageFor } from './errorMessages.ts'
import { useAppStrings, useText } from './strings.ts'

export type PickOptions = Parameters<Phone['pickPictures']>[0]

export function useShowPickingError(): (error: unknown) => void {
  const t = useText()
  const strings = useAppStrings()
  const { showToast } = useToast()
  return (error) => {
    const reason = errorMessageFor(strings, error)
    showToast(t(`Không chọn được ảnh: ${reason}`, `Could not pick an image: ${reason}`), { error: true })
  }
}

/**
 * Lets the user pick pictures, and gives their files: none when nothing is chosen, or when it fails, which a message says.
 * `tellsReasonOnly`: without the words that no picture could be picked.
 */
export function usePickPictures({ tellsReasonOnly = false } = {}): (options: PickOptions) => Promise<Uint8Array<ArrayBuffer>[]> {
  const { showErrorToast } = useToast()
  const showPickingError = useShowPickingError()
  return async (options) => {
    try {
      return (await phone.pickPictures(options)).map(({ bytes }) => bytes)
    } catch (error) {
      if (tellsReasonOnly) showErrorToast(error)
      else showPickingError(error)
      return []
    }
  }
}
