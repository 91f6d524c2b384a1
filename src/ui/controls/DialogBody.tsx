import { clsx } from 'clsx'
import { createContext, useContext, type ReactNode } from 'react'
import styles from './DialogBody.module.css'

/** The id by which a dialog is named after its title, or else its content. */
export const DialogTitleContext = createContext<string | undefined>(undefined)

interface DialogBodyProps {
  title?: ReactNode
  icon?: ReactNode
  /** Stands above the title, which then scrolls with the text. */
  picture?: ReactNode
  children?: ReactNode
  /** The buttons, the most likely one last. */
  actions?: ReactNode
  /** For rows that reach the edges, as choices do. */
  flush?: boolean
  /** For a long text: it takes the focus itself, so that keys scroll it. */
  isText?: boolean
}

/** What stands in a dialog or a sheet: a title, content that scrolls, buttons that stay. */
export function DialogBody({ title, icon, picture, children, actions, flush = false, isText = false }: DialogBodyProps) {
  const titleId = useContext(DialogTitleContext)
  const heading = title !== undefined && <h2 id={titleId} className={styles.title}>{title}</h2>
  return (
    <div className={styles.body}>
      {icon !== undefined && <div className={styles.icon}>{icon}</div>}
      {picture === undefined && heading}
      {children !== undefined && (
        <div
          id={title === undefined ? titleId : undefined} className={clsx(styles.content, flush && styles.flush)}
          {...(isText && { role: 'region', tabIndex: 0, 'aria-labelledby': titleId })}
        >
          {picture !== undefined && <>{picture}{heading}</>}
          {children}
        </div>
      )}
      {actions !== undefined && <div className={styles.actions}>{actions}</div>}
    </div>
  )
}
