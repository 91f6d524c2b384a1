/*
 * Keeps the pictures attached to a form in memory, up to a shared limit. Picking works out the
 * free places first, then appends what the picker hands over; the form reads the list and removes
 * or clears from it.
 */
import { useState } from 'react'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'
import { usePickForForm } from '../../ui/usePickForForm.ts'

export const mostPictures = 5

/** The pictures of a report or a reply. */
export function useAttachedPictures() {
  const t = useText()
  const { showToast, showErrorToast } = useToast()
  const { isPreparing, pickForForm } = usePickForForm(showErrorToast)
  const [images, setImages] = useState<readonly Uint8Array<ArrayBuffer>[]>([])
  const tellLimit = () => showToast(t('Tối đa 5 ảnh.', 'Up to 5 images.'))
  return {
    images,
    isPreparing,
    async pick(source: 'gallery' | 'camera') {
      // With 3 attached, 2 places are left; at 5 the picker doesn't open and only the limit is
      // told.
      const free = mostPictures - images.length
      if (free <= 0) return tellLimit()
      await pickForForm({ source, multiple: source === 'gallery', most: free, onSurplus: tellLimit },
        (added) => setImages((attached) => [...attached, ...added]))
    },
    // Compares the arrays themselves, not their bytes: of two equal pictures picked separately,
    // only the given one goes.
    remove: (image: Uint8Array) => setImages((attached) => attached.filter((other) => other !== image)),
    clear: () => setImages([]),
  }
}
export type AttachedPictures = ReturnType<typeof useAttachedPictures>
