/*
 * Lays out one proof as a card: the app and its owner, the screenshot as a button that opens it in
 * the viewer, and below it the buttons to reject or approve. The caller supplies the extra lines,
 * the chips and the wording of the buttons. The card sends nothing itself; the choice goes back
 * through onDecide, and the caller reports progress through isBusy.
 */
import type { ReactNode } from 'react'
import { MdCheck, MdClose } from 'react-icons/md'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { NetworkPhoto } from '../ui/controls/NetworkPhoto.tsx'
import { showImageViewer } from '../ui/controls/PhotoGallery.tsx'
import type { Proof } from './proofs.ts'
import styles from './ProofCard.module.css'
import reviews from './reviews.module.css'

interface ProofCardProps {
  proof: Proof
  /** Lines below the owner's name. */
  children: ReactNode
  chips: ReactNode
  /** Nothing is left to decide without them. */
  decisions?: { reject: string; approve: string }
  /**
   * Disables the reject button and shows progress on the approve button, whichever of the two was
   * pressed.
   */
  isBusy: boolean
  /**
   * true approves and false rejects.
   */
  onDecide: (approve: boolean) => void
}

/** A screenshot with what it proves, and the two ways to decide on it. */
export function ProofCard({ proof, children, chips, decisions, isBusy, onDecide }: ProofCardProps) {
  // The viewer opens through these dialogs. It takes a list of pictures, so the single screenshot
  // is passed as a list of one.
  const dialogs = useDialogs()
  const { appName, packageName, ownerName, imageUrl } = proof
  return (
    <Card>
      <div className={reviews.heading}>
        <div>
          <h2 className="title-medium">{appName}</h2>
          <p className="body-small muted">{packageName}</p>
          <p className="body-small">Chủ app: {ownerName}</p>
          {children}
        </div>
        <div className={reviews.chips}>{chips}</div>
      </div>
      <button type="button" aria-label={`Xem ảnh của ${appName}`} className={styles.photo} onClick={() => showImageViewer(dialogs, [{ address: imageUrl }])}>
        <NetworkPhoto
          address={imageUrl} width={Number.POSITIVE_INFINITY} height={180}
          errorView={<span className={styles.failure}>Không tải được ảnh</span>}
        />
      </button>
      {decisions && (
        <div className={`button-row ${styles.decisions}`}>
          <Button kind="outlined" icon={<MdClose />} disabled={isBusy} onClick={() => onDecide(false)}>{decisions.reject}</Button>
          <Button icon={<MdCheck />} busy={isBusy} onClick={() => onDecide(true)}>{decisions.approve}</Button>
        </div>
      )}
    </Card>
  )
}
