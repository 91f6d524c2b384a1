import { useState } from 'react'
import { phone } from '#phone'
import { compressImageForUpload } from '../backend/compression.ts'
import { useBusyAction } from './useBusyAction.ts'
import { type PickOptions, useShowPickingError } from './usePickPictures.ts'

interface FormPickOptions extends PickOptions {
  /** Those beyond are left out. */
  most: number
  onSurplus?: () => void
}

/**
 * For pictures that a form keeps until it is sent. They are made smaller at once: a camera's own are too large to keep
 * several, and what is no picture is found while another one can be chosen.
 */
export function usePickForForm(onError?: (error: unknown) => void) {
  const showPickingError = useShowPickingError()
  const { run } = useBusyAction(onError ?? showPickingError)
  const [isPreparing, setPreparing] = useState(false)
  return {
    /** Some are chosen and not in the form yet: whoever sends now would leave them behind. */
    isPreparing,
    pickForForm: ({ most, onSurplus, ...options }: FormPickOptions, add: (pictures: Uint8Array<ArrayBuffer>[]) => void) =>
      run(async () => {
        try {
          const picked = await phone.pickPictures({ ...options, onChosen: () => setPreparing(true) })
          if (picked.length > most) onSurplus?.()
          if (picked.length === 0) return
          add(await Promise.all(picked.slice(0, most).map(({ bytes }) => compressImageForUpload(bytes, 2000, 92))))
        } finally {
          setPreparing(false)
        }
      }),
  }
}
