import { useAtomValue } from 'jotai'
import { type ReactNode, useEffect, useEffectEvent } from 'react'
import { phone } from '#phone'
import { followInsertedRows } from '../../backend/insertedRows.ts'
import { useScope } from '../../backend/scope.ts'
import { isGuestProvider } from '../../backend/session.ts'
import { type JsonObject, readJsonNumAsInt } from '../../core/json.ts'
import { useIsVisible } from '../../ui/activity.ts'
import { postPointsDrop } from './pointsDrop.ts'

/** The form that sent the report and the opened chest show these themselves. */
const isShownElsewhere = ({ reason, note }: JsonObject): boolean =>
  reason === 'gift_chest' || (reason === 'test_report' && note === 'Góp ý chi tiết')

/** Lets points fall as they arrive, while its content is in sight. What arrives at other times isn't made up for. */
export function PointLedgerListener({ children }: { children: ReactNode }) {
  const scope = useScope()
  const isGuest = useAtomValue(isGuestProvider)
  const isVisible = useIsVisible()
  const drop = useEffectEvent((row: JsonObject) => {
    const points = readJsonNumAsInt(row.delta)
    if (!isVisible || !phone.isForeground() || points <= 0 || isShownElsewhere(row)) return
    postPointsDrop(points, row.reason === 'test_report')
  })
  useEffect(() => (isGuest ? undefined : followInsertedRows(scope, 'point_ledger', { onRow: (row) => drop(row) })), [scope, isGuest])
  return children
}
