import { Fragment, type ReactNode } from 'react'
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

/** A long word may only break after its stroke. */
const label = (text: string): ReactNode => text.split('/').map((part, index) => <Fragment key={part}>{index > 0 && <>/<wbr /></>}{part}</Fragment>)

/** The two sides of a case. */
export const SideButtons = ({ ownerLabel, ownerIcon, testerLabel, chosen, busy, onChoose }: SideButtonsProps) => (
  <div className={styles.sides}>
    <Button danger icon={ownerIcon} disabled={busy || chosen === true} onClick={() => onChoose(true)}>{label(ownerLabel)}</Button>
    <Button icon={<MdCheck />} disabled={busy || chosen === false} onClick={() => onChoose(false)}>{testerLabel}</Button>
  </div>
)
