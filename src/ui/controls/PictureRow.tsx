import type { ReactNode } from 'react'
import styles from './PictureRow.module.css'

interface PictureRowProps {
  /** An avatar or an app's icon. */
  picture: ReactNode
  name: string
  /** What there is to say below the name. */
  children?: ReactNode
  trailing?: ReactNode
}

/** A person or an app in a list: a long name takes two lines. */
export const PictureRow = ({ picture, name, children, trailing }: PictureRowProps) => (
  <div className={styles.row}>
    {picture}
    <div className={styles.texts}>
      <p className="body-large two-lines">{name}</p>
      {children}
    </div>
    {trailing}
  </div>
)
