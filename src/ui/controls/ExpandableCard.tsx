/*
 * A card whose heading is a button that folds its content. It holds the open state itself and
 * passes it to `CollapsiblePanel`, which makes the content at the first opening and keeps it
 * afterwards.
 */
import { clsx } from 'clsx'
import { useId, useState, type ReactNode } from 'react'
import { MdExpandMore } from 'react-icons/md'
import { Card } from './Card.tsx'
import { CollapsiblePanel } from './CollapsiblePanel.tsx'
import styles from './ExpandableCard.module.css'

interface ExpandableCardProps {
  icon?: ReactNode
  title: string
  subtitle?: string
  /** When this changes, the card follows; in between it is the user's. */
  defaultOpen: boolean
  highlighted?: boolean
  children: ReactNode
}

export function ExpandableCard({ icon, title, subtitle, defaultOpen, highlighted = false, children }: ExpandableCardProps) {
  const [open, setOpen] = useState(defaultOpen)
  // The `defaultOpen` last acted upon, kept so that a change can be told from an ordinary render.
  const [followed, setFollowed] = useState(defaultOpen)
  // Setting state during the render makes React start over before it renders the children.
  // `setFollowed` ends the repetition. If the user opens a card whose default is false, it stays
  // open until the default turns true and then false again.
  if (followed !== defaultOpen) {
    setFollowed(defaultOpen)
    setOpen(defaultOpen)
  }
  const panel = useId()
  return (
    <Card flush className={clsx(highlighted && styles.highlighted)}>
      <h2>
        <button
          type="button" aria-expanded={open} aria-controls={panel} className={clsx('pressable', styles.head)}
          onClick={() => setOpen(!open)}
        >
          {icon !== undefined && <span className={styles.icon}>{icon}</span>}
          <span className={styles.texts}>
            <span className="title-medium">{title}</span>
            {subtitle !== undefined && <span className="muted">{subtitle}</span>}
          </span>
          <MdExpandMore className={styles.arrow} />
        </button>
      </h2>
      <CollapsiblePanel id={panel} open={open} className={styles.content}>{children}</CollapsiblePanel>
    </Card>
  )
}
