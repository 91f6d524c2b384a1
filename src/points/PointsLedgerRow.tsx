import { memo } from 'react'
import { MdAddCircleOutline, MdRemoveCircleOutline } from 'react-icons/md'
import { formatDayMonthTime } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useAppStrings } from '../ui/strings.ts'
import { ledgerNoteText, ledgerReasonLabel } from './ledgerReason.ts'
import type { PointLedgerEntry } from './pointLedger.ts'
import { SignedPoints } from './SignedPoints.tsx'

export const PointsLedgerRow = memo(function PointsLedgerRow({ entry }: { entry: PointLedgerEntry }) {
  const strings = useAppStrings()
  const { push } = useNavigation()
  const { delta, note, refTable, refId, createdAt } = entry
  const bugReport = refTable === 'bug_reports' ? refId : undefined
  return (
    <ListTile
      icon={delta < 0 ? <MdRemoveCircleOutline className="danger" /> : <MdAddCircleOutline className="accent" />}
      title={ledgerReasonLabel(entry, strings)}
      subtitle={formatDayMonthTime(createdAt) + (note ? ` · ${ledgerNoteText(note, strings)}` : '')}
      trailing={<span className="title-medium"><SignedPoints points={delta} /></span>}
      onClick={bugReport === undefined ? undefined : () => void push(pathTo('/bug-reports/:id', { id: bugReport }))}
    />
  )
})
