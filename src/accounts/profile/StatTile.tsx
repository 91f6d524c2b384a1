import type { ReactNode } from 'react'
import { Card } from '../../ui/controls/Card.tsx'
import styles from './tiles.module.css'

interface StatTileProps {
  icon: ReactNode
  value: ReactNode
  label: string
  onClick?: () => void
  /** What more there is to say, below the label. */
  children?: ReactNode
}

/** One headline number of a member; three stand side by side. */
export const StatTile = ({ icon, value, label, onClick, children }: StatTileProps) => (
  <Card flush className={styles.tile} onClick={onClick}>
    <span className={styles.icon}>{icon}</span>
    <span className={styles.value}>{value}</span>
    <span className={styles.label}>{label}</span>
    {children}
  </Card>
)

export const StatTiles = ({ children }: { children: ReactNode }) => <div className={styles.tiles}>{children}</div>
