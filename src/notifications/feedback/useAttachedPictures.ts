import { useState } from 'react'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'
import { usePickPictures } from '../../ui/usePickPictures.ts'

export const mostPictures = 5

/** The pictures of a report or a reply, as they were picked. */
export function useAttachedPictures() {
  const t = useText()
  const { showToast } = useToast()
  const pickPictures = usePickPictures()
  const [images, setImages] = useState<readonly Uint8Array<ArrayBuffer>[]>([])
  const tellLimit = () => showToast(t('Tối đa 5 ảnh.', 'Up to 5 images.'))
  return {
    images,
    async pick(source: 'gallery' | 'camera'): Promise<void> {
      if (images.length >= mostPictures) return tellLimit()
      const picked = await pickPictures({ source, multiple: source === 'gallery' })
      if (images.length + picked.length > mostPictures) tellLimit()
      setImages((attached) => [...attached, ...picked].slice(0, mostPictures))
    },
    remove: (image: Uint8Array) => setImages((attached) => attached.filter((other) => other !== image)),
    clear: () => setImages([]),
  }
}
export type AttachedPictures = ReturnType<typeof useAttachedPictures>
