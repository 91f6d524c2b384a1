import { Collapsible } from '@base-ui/react/collapsible'
import { clsx } from 'clsx'
import { useState, type ReactNode } from 'react'
import { MdExpandMore } from 'react-icons/md'
import { Card } from './Card.tsx'
import { CollapsiblePanel } from './CollapsiblePanel.tsx'
import styles from './ExpandableCard.module.css'

interface ExpandableCardProps {
  icon?: ReactNode
  title: string
  subtitle?: string
  defaultOpen: boolean
  highlighted?: boolean
  children: ReactNode
}

export function ExpandableCard({ icon, title, subtitle, defaultOpen, highlighted = false, children }: ExpandableCardProps) {
  const [open, setOpen] = useState(defaultOpen)
  return (
    <Card flush className={clsx(highlighted && styles.highlighted)}>
      <Collapsible.Root open={open} onOpenChange={setOpen}>
        <h2>
          <Collapsible.Trigger className={clsx('pressable', styles.head)}>
            {icon !== undefined && <span className={styles.icon}>{icon}</span>}
            <span className={styles.texts}>
              <span className="title-medium">{title}</span>
              {subtitle !== undefined && <span className="muted">{subtitle}</span>}
            </span>
            <MdExpandMore className={styles.arrow} />
          </Collapsible.Trigger>
        </h2>
        <CollapsiblePanel className={styles.content}>{children}</CollapsiblePanel>
      </Collapsible.Root>
    </Card>
  )
}
