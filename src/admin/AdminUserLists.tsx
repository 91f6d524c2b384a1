/*
 * Renders the lists below an admin's view of a user: apps, quota penalties, point ledger and admin
 * actions. Each list pairs a section title with a RowsCard. The ledger comes as typed entries, the
 * other three as raw JSON whose fields are read by name while drawing.
 */
import { MdChevronRight, MdHistory, MdWarning } from 'react-icons/md'
import { formatTimeAndDate } from '../core/formats.ts'
import { type JsonObject, parseDateTimeOrNull, readJsonNumAsInt } from '../core/json.ts'
import { ledgerReasonLabel } from '../points/ledgerReason.ts'
import type { PointLedgerEntry } from '../points/pointLedger.ts'
import { SignedPoints } from '../points/SignedPoints.tsx'
import { appPagePath } from '../records/appRules.ts'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useAppStrings } from '../ui/strings.ts'
import { AdminSectionTitle, RowsCard } from './adminParts.tsx'
import { adminActionLabel, jsonAsText, wordOf } from './adminTexts.ts'
import styles from './AdminUserScreen.module.css'

/**
 * An empty list gives false, which React renders as nothing, so the heading disappears together
 * with the rows.
 */
export const AppsOfUser = ({ apps }: { apps: readonly JsonObject[] }) => apps.length > 0 && (
  <>
    <AdminSectionTitle>App đã đăng</AdminSectionTitle>
    <RowsCard rows={apps}>{(app) => <AppOfUser app={app} />}</RowsCard>
  </>
)

function AppOfUser({ app }: { app: JsonObject }) {
  const { push } = useNavigation()
  const blocks = readJsonNumAsInt(app.block_count)
  // The package name and status are fixed parts; the spreads add a part only when it applies. A
  // group app with 2 blocks ends in "nhóm · 2 báo không tải", and 0 blocks adds nothing.
  const facts = [
    wordOf(app, 'package_name'), wordOf(app, 'status'), ...(app.mode === 'group' ? ['nhóm'] : []),
    ...(blocks > 0 ? [`${blocks} báo không tải`] : []),
  ]
  return (
    <ListTile
      title={wordOf(app, 'name')} subtitle={facts.join(' · ')} trailing={<MdChevronRight />}
      onClick={() => void push(appPagePath(wordOf(app, 'id')))}
    />
  )
}

export const PenaltiesOfUser = ({ penalties }: { penalties: readonly JsonObject[] }) => penalties.length > 0 && (
  <>
    <AdminSectionTitle>Phạt quota</AdminSectionTitle>
    <RowsCard rows={penalties}>
      {(penalty) => (
        <ListTile
          icon={<MdWarning className="danger" />} title={penaltyText(penalty)}
          trailing={<b className="danger">−{wordOf(penalty, 'points_cut')}</b>}
        />
      )}
    </RowsCard>
  </>
)

function penaltyText(penalty: JsonObject): string {
  // Anything but a number counts as one app, and the multiplier shows only above 1: an app_mult of
  // 3 adds " × 3 app".
  const apps = typeof penalty.app_mult === 'number' ? penalty.app_mult : 1
  return `Ngày ${wordOf(penalty, 'day')}: thiếu ${wordOf(penalty, 'missing')} → −${wordOf(penalty, 'percent')}%${apps > 1 ? ` × ${apps} app` : ''}`
}

/**
 * Unlike the other lists, this one keeps its heading when empty and says that there are no
 * transactions.
 */
export const LedgerOfUser = ({ entries }: { entries: readonly PointLedgerEntry[] }) => (
  <>
    <AdminSectionTitle>Sổ điểm (40 gần nhất)</AdminSectionTitle>
    {entries.length === 0
      ? <p className="muted">Chưa có giao dịch.</p>
      : <RowsCard rows={entries}>{(entry) => <AdminLedgerLine entry={entry} />}</RowsCard>}
  </>
)

function AdminLedgerLine({ entry }: { entry: PointLedgerEntry }) {
  const strings = useAppStrings()
  // The note follows the time only when it has text, so an entry without one leaves no dangling
  // dot.
  return (
    <ListTile
      title={ledgerReasonLabel(entry, strings)} subtitle={formatTimeAndDate(entry.createdAt) + (entry.note ? ` · ${entry.note}` : '')}
      trailing={<b><SignedPoints points={entry.delta} /></b>}
    />
  )
}

/**
 * The title joins the action's label with the administrator's name, and || rather than ?? lets an
 * empty name fall back to "?" as well. The action's data is shown as plain text, whatever its
 * shape.
 */
export const ActionsOnUser = ({ actions }: { actions: readonly JsonObject[] }) => actions.length > 0 && (
  <>
    <AdminSectionTitle>Thao tác admin với người này</AdminSectionTitle>
    <RowsCard rows={actions}>
      {(action) => (
        <ListTile
          icon={<MdHistory />} title={`${adminActionLabel(wordOf(action, 'action'))} — ${wordOf(action, 'admin_name') || '?'}`}
          subtitle={jsonAsText(action.data)}
          trailing={<span className={styles.time}>{formatTimeAndDate(parseDateTimeOrNull(wordOf(action, 'created_at')))}</span>}
        />
      )}
    </RowsCard>
  </>
)
