/*
 * Holds the two pieces from which a proof card is built: a heading whose icon follows the proof's
 * status, and the submitted screenshot.
 */
import type { ReactNode } from 'react'
import { NetworkPhoto } from '../../ui/controls/NetworkPhoto.tsx'
import { useText } from '../../ui/strings.ts'
import styles from './owner.module.css'

interface ProofHeadingProps {
  status: string | undefined
  icons: { approved: ReactNode; pending: ReactNode; other: ReactNode }
  title: string
  /** The points that the proof will bring. */
  chip: ReactNode
}

export function ProofHeading({ status, icons, title, chip }: ProofHeadingProps) {
  // Narrows a free string to the three keys of icons. A rejected, missing or unfamiliar status
  // becomes 'other', so the lookup always finds an entry and data-proof only takes these three
  // values.
  const state = status === 'approved' || status === 'pending' ? status : 'other'
  return (
    <div className={styles.heading}>
      <span data-proof={state} className={styles.headingIcon}>{icons[state]}</span>
      <h2 className="title-medium">{title}</h2>
      {chip}
    </div>
  )
}

/** The screenshot that the owner sent, if there is one. */
export function ProofPhoto({ address, height }: { address: string | undefined; height: number }) {
  const t = useText()
  // Without an address there is nothing to load, so no frame or failure text appears either.
  if (address === undefined) return null
  return (
    <NetworkPhoto
      address={address} width={Number.POSITIVE_INFINITY} height={height} className={styles.photo}
      alt={t('Ảnh đã gửi', 'The screenshot that was sent')}
      errorView={<span className={styles.photoFailure}>{t('Không tải được ảnh', 'Could not load image')}</span>}
    />
  )
}
