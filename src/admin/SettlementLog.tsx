/*
 * Lists up to ten daily runs, each with its day, its figures and the time it finished. Every run
 * is put into words by itself: dayTitle and resultOf build the texts inside orUnreadable, so a run
 * of the wrong shape becomes an unreadable row while its neighbours still show.
 */
import { MdNightlight } from 'react-icons/md'
import { useSource } from '../backend/source.ts'
import { formatTimeAndDate } from '../core/formats.ts'
import { intOf, type JsonObject, optionalTime, textOf } from '../core/json.ts'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { LinearProgress } from '../ui/controls/Progress.tsx'
import { AdminErrorText, RowsCard, UnreadableRow } from './adminParts.tsx'
import { adminDailyRunsProvider } from './adminSources.ts'
import { jsonAsText, looseObject, orUnreadable } from './adminTexts.ts'

/** How the latest days were closed. */
export function SettlementLog() {
  const { data: runs, error } = useSource(adminDailyRunsProvider)
  if (!runs) return error === undefined ? <LinearProgress label="Nhật ký chốt ngày" /> : <AdminErrorText error={error} />
  if (runs.length === 0) return <p className="muted">Chưa chạy lần nào.</p>
  // Takes the first ten in the order of the source, which therefore has to put the latest first.
  return <RowsCard rows={runs.slice(0, 10)}>{(run) => <AdminDailyRunTile run={run} />}</RowsCard>
}

function AdminDailyRunTile({ run }: { run: JsonObject }) {
  const texts = orUnreadable(() => ({ title: dayTitle(run), result: resultOf(looseObject(run.stats)) }), undefined)
  if (!texts) return <UnreadableRow />
  return (
    <ListTile
      icon={<MdNightlight />} title={texts.title} subtitle={texts.result}
      trailing={<span className="body-small">{formatTimeAndDate(optionalTime(run, 'finished_at'))}</span>}
    />
  )
}

function dayTitle(run: JsonObject): string {
  // One run is the normal case and goes unmentioned; from 2 on the title adds how often the day
  // was run.
  const times = intOf(run, 'runs')
  return `Ngày ${textOf(run, 'day')}${times >= 2 ? ` (chạy ${times} lần)` : ''}`
}

/**
 * The order here is the order on the tile. A points_cut of 9 reads "−9 điểm".
 */
const statTexts: readonly (readonly [key: string, before: string, after: string])[] = [
  ['users', '', ' user'], ['penalized', '', ' phạt'], ['points_cut', '−', ' điểm'], ['qualified', '', ' đủ đợt'],
  ['groups_completed', '', ' nhóm xong'], ['council_closed', '', ' case đóng'],
]

function resultOf(stats: JsonObject): string {
  // Figures that are missing or null are left out, whereas a 0 is still shown.
  const parts = statTexts.flatMap(([key, before, after]) =>
    ((stats[key] ?? null) === null ? [] : [before + jsonAsText(stats[key]) + after]))
  // Without a single known figure the joined text is '', and the raw JSON is shown instead: {}
  // reads "{}".
  return parts.join(' · ') || jsonAsText(stats)
}
