/*
 * Shows the administrators' audit log as a page of rows. The screen reads adminAuditLogProvider,
 * and its refresh button refreshes that same provider, so the list follows. AsyncView picks
 * between skeleton, empty text and rows, and each raw JSON entry is turned into text only inside
 * its own tile.
 */
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { formatTimeAndDate } from '../core/formats.ts'
import type { JsonObject } from '../core/json.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { useNavigation } from '../ui/navigation.ts'
import styles from './admin.module.css'
import { AdminEmptyText, AdminRefreshButton, RowsCard, UnreadableRow } from './adminParts.tsx'
import { adminAuditLogProvider } from './adminSources.ts'
import { orUnreadable } from './adminTexts.ts'
import { readAuditEntry } from './auditDetail.ts'

/** What administrators did, the newest first. */
export function AdminAuditLogScreen() {
  const scope = useScope()
  const log = useSource(adminAuditLogProvider)
  return (
    <Page title="Admin: nhật ký" actions={<AdminRefreshButton onRefresh={() => scope.refresh(adminAuditLogProvider)} />}>
      <AsyncView
        noRetry value={log} loading={<SkeletonList count={8} leadingSize={32} />}
        empty={<AdminEmptyText>Chưa có thao tác nào.</AdminEmptyText>}
      >
        {(entries) => <Content label="Nhật ký"><RowsCard rows={entries}>{(entry) => <AdminAuditTile entry={entry} />}</RowsCard></Content>}
      </AsyncView>
    </Page>
  )
}

function AdminAuditTile({ entry }: { entry: JsonObject }) {
  const { push } = useNavigation()
  // Reading happens per row, with undefined as the fallback, so an entry that yields nothing
  // becomes an UnreadableRow while its neighbours still show.
  const line = orUnreadable(() => readAuditEntry(entry), undefined)
  if (!line) return <UnreadableRow />
  const { icon: Icon, title, detail, adminName, createdAt, path } = line
  // An entry without a path gets no click handler. The subtitle puts the detail on one line and
  // the administrator's name with the time on the next.
  return (
    <ListTile
      icon={<Icon />} title={title} onClick={path && (() => void push(path))}
      subtitle={<span className={styles.small}>{`${detail}\n${adminName} · ${formatTimeAndDate(createdAt)}`}</span>}
    />
  )
}
