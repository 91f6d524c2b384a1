import type { ReactNode } from 'react'
import { MdErrorOutline } from 'react-icons/md'
import { Card } from '../ui/controls/Card.tsx'
import type { Dialogs } from '../ui/controls/dialogs.tsx'
import { Divider } from '../ui/controls/Divider.tsx'
import { FoldingRows } from '../ui/controls/FoldingRows.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { RefreshButton } from '../ui/controls/RefreshButton.tsx'
import { errorMessageFor } from '../ui/errorMessages.ts'
import { useAppStrings } from '../ui/strings.ts'
import styles from './admin.module.css'

/*
 * What the console's screens share. The console speaks Vietnamese, whatever language an administrator has chosen; only
 * errors follow the language.
 */

export const AdminSectionTitle = ({ children }: { children: ReactNode }) => <h2 className={styles.sectionTitle}>{children}</h2>

export const AdminEmptyText = ({ children }: { children: ReactNode }) => <p className={styles.empty}>{children}</p>

/** For a part of a page that failed while the rest goes on. */
export const AdminErrorText = ({ error }: { error: unknown }) => (
  <p role="alert" className="danger">{errorMessageFor(useAppStrings(), error)}</p>
)

/** In the place of a row with a value that nobody can read. */
export const UnreadableRow = () => <ListTile icon={<MdErrorOutline />} title={<span className="muted">Không đọc được dòng này</span>} />

export const AdminRefreshButton = ({ onRefresh }: { onRefresh: () => Promise<unknown> | void }) => (
  <RefreshButton label="Tải lại" onRefresh={onRefresh} />
)

export const AdminInfo = ({ children }: { children: ReactNode }) => <dl className={styles.info}>{children}</dl>

interface AdminInfoRowProps {
  label: string
  value: ReactNode
  danger?: boolean
}

export const AdminInfoRow = ({ label, value, danger = false }: AdminInfoRowProps) => (
  <div className={styles.infoRow}>
    <dt className="body-small muted">{label}</dt>
    <dd className={danger ? 'danger' : undefined}>{value}</dd>
  </div>
)

interface RowsCardProps<Row> {
  rows: readonly Row[]
  /** By default the place: these lists are only read. */
  keyOf?: (row: Row) => string
  /** For rows with decisions, which move others up when they leave. */
  folds?: boolean
  children: (row: Row) => ReactNode
}

/** Rows in one card, with a thin line between them. */
export function RowsCard<Row>({ rows, keyOf, folds = false, children }: RowsCardProps<Row>) {
  const lines = rows.map((row, index) => (
    // One element: what folds is as high as its only child.
    <div key={keyOf?.(row) ?? index}>
      {index > 0 && <Divider />}
      {children(row)}
    </div>
  ))
  return <Card flush className={styles.rows}>{folds ? <FoldingRows>{lines}</FoldingRows> : lines}</Card>
}

interface AdminConfirmOptions {
  message?: string
  destructive?: boolean
}

export const showAdminConfirmDialog = (
  dialogs: Dialogs, confirmLabel: string, title: string, { message, destructive }: AdminConfirmOptions = {},
): Promise<boolean> => dialogs.confirm({
  title, confirmLabel, cancelLabel: 'Hủy', danger: destructive,
  body: message === undefined ? undefined : <p className={styles.message}>{message}</p>,
})
