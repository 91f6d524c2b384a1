import { useState } from 'react'
import { phone } from '#phone'
import { compressImageForUpload } from '../../backend/compression.ts'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'

export const mostPictures = 5

/** The pictures of a report or a reply. They are made smaller at once: a camera's own are too large to keep several. */
export function useAttachedPictures() {
  const t = useText()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()
  const [images, setImages] = useState<readonly Uint8Array<ArrayBuffer>[]>([])
  const tellLimit = () => showToast(t('Tối đa 5 ảnh.', 'Up to 5 images.'))
  return {
    images,
    /** Some are chosen and not among the images yet: whoever sends now would leave them behind. */
    isPreparing: isBusy('prepare'),
    pick: (source: 'gallery' | 'camera') => run('pick', async () => {
      const free = mostPictures - images.length
      if (free <= 0) return tellLimit()
      const picked = await phone.pickPictures({ source, multiple: source === 'gallery' })
      if (picked.length > free) tellLimit()
      await run('prepare', async () => {
        const added = await Promise.all(picked.slice(0, free).map(({ bytes }) => compressImageForUpload(bytes, 2000, 90)))
        setImages((attached) => [...attached, ...added])
      })
    }),
    remove: (image: Uint8Array) => setImages((attached) => attached.filter((other) => other !== image)),
    clear: () => setImages([]),
  }
}
export type AttachedPictures = ReturnType<typeof useAttachedPictures>
