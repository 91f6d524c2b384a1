import type { ReactNode } from 'react'
import type { ConfirmOptions } from '../ui/controls/ConfirmDialog.tsx'
import { type DialogOptions, useDialogs } from '../ui/controls/dialogs.tsx'
import { PickedPicture } from '../ui/controls/PickedPicture.tsx'
import { useText } from '../ui/strings.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import { usePickPictures } from '../ui/usePickPictures.ts'
import styles from './payments.module.css'

type Question = ConfirmOptions & DialogOptions & { body?: ReactNode }

/** Lets the member choose the screenshot of a transfer and look at it once more; none when it isn't to be sent. */
export function usePickTransferProof(): (question?: Question) => Promise<Uint8Array<ArrayBuffer> | undefined> {
  const t = useText()
  const dialogs = useDialogs()
  const isMounted = useIsMounted()
  const pickPictures = usePickPictures({ tellsReasonOnly: true })
  return async ({ body, ...question } = {}) => {
    const [picture] = await pickPictures({ source: 'gallery' })
    if (!picture || !isMounted()) return undefined
    const isSure = await dialogs.confirm({
      title: t('Gửi ảnh này cho admin?', 'Send this image to the admin?'), confirmLabel: t('Gửi ảnh', 'Send image'), ...question,
      body: <>{body}<PickedPicture file={picture} className={styles.proof} style={{ maxHeight: body ? 240 : 280 }} /></>,
    })
    // Also when the view has gone meanwhile: the member has said yes.
    return isSure ? picture : undefined
  }
}
