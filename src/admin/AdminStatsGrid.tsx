/*
 * Draws one tile for each entry of dashboardFigures, all reading from the same stats object.
 */
import { clsx } from 'clsx'
import type { JsonObject } from '../core/json.ts'
import styles from './AdminStatsGrid.module.css'
import { orUnreadable } from './adminTexts.ts'
import { dashboardFigures, type Figure } from './dashboardFigures.ts'

export const AdminStatsGrid = ({ stats }: { stats: JsonObject }) => (
  <dl className={styles.grid}>
    {dashboardFigures.map((figure) => <AdminStatTile key={figure.label} figure={figure} stats={stats} />)}
  </dl>
)

function AdminStatTile({ figure: { label, icon: Icon, read, highlight }, stats }: { figure: Figure; stats: JsonObject }) {
  // The tone doubles as a class name in the style sheet. A figure without highlight, or whose
  // highlight gives undefined, gets accent; the value below is read separately, with its own
  // fallback.
  const tone = orUnreadable(() => highlight?.(stats), undefined) ?? 'accent'
  return (
    <div className={clsx(styles.tile, styles[tone])}>
      <dt className="body-small"><Icon /><span className="ellipsis">{label}</span></dt>
      <dd>{orUnreadable(() => read(stats), '?')}</dd>
    </div>
  )
}
