import type { ReactNode } from 'react'
import { MdCheck } from 'react-icons/md'
import { Button } from '../ui/controls/Button.tsx'
import styles from './SideButtons.module.css'

interface SideButtonsProps {
  ownerLabel: string
  ownerIcon: ReactNode
  testerLabel: string
  /** The side that the user has taken: true is the owner's. */
  chosen: boolean | undefined
  busy: boolean
  onChoose: (duplicate: boolean) => void
}

/** The two sides of a case. */
export const SideButtons = ({ ownerLabel, ownerIcon, testerLabel, chosen, busy, onChoose }: SideButtonsProps) => (
  <div className={styles.sides}>
    <Button danger icon={ownerIcon} disabled={busy || chosen === true} onClick={() => onChoose(true)}>{ownerLabel}</Button>
    <Button icon={<MdCheck />} disabled={busy || chosen === false} onClick={() => onChoose(false)}>{testerLabel}</Button>
  </div>
)
