import { useState } from 'react'
import { phone } from '#phone'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'

export const mostPictures = 5

/** The pictures of a report or a reply, as they were picked. */
export function useAttachedPictures() {
  const t = useText()
  const { showToast } = useToast()
  const { run } = useBusyAction()
  const [images, setImages] = useState<readonly Uint8Array<ArrayBuffer>[]>([])
  const tellLimit = () => showToast(t('Tối đa 5 ảnh.', 'Up to 5 images.'))
  return {
    images,
    pick: (source: 'gallery' | 'camera') => run(async () => {
      if (images.length >= mostPictures) return tellLimit()
      const picked = await phone.pickPictures({ source, multiple: source === 'gallery' })
      if (images.length + picked.length > mostPictures) tellLimit()
      setImages((attached) => [...attached, ...picked.map(({ bytes }) => bytes)].slice(0, mostPictures))
    }),
    remove: (image: Uint8Array) => setImages((attached) => attached.filter((other) => other !== image)),
    clear: () => setImages([]),
  }
}
export type AttachedPictures = ReturnType<typeof useAttachedPictures>
