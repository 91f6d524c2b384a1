import { createContext, useContext, type ReactNode } from 'react'
import styles from './DialogBody.module.css'

/** The id by which a dialog is named after its title. */
export const DialogTitleContext = createContext<string | undefined>(undefined)

interface DialogBodyProps {
  title?: ReactNode
  icon?: ReactNode
  children?: ReactNode
  /** The buttons, the most likely one last. */
  actions?: ReactNode
}

/** What stands in a dialog or a sheet: a title, content that scrolls, buttons that stay. */
export function DialogBody({ title, icon, children, actions }: DialogBodyProps) {
  const titleId = useContext(DialogTitleContext)
  return (
    <div className={styles.body}>
      {icon !== undefined && <div className={styles.icon}>{icon}</div>}
      {title !== undefined && <h2 id={titleId} className={styles.title}>{title}</h2>}
      {children !== undefined && <div className={styles.content}>{children}</div>}
      {actions !== undefined && <div className={styles.actions}>{actions}</div>}
    </div>
  )
}
