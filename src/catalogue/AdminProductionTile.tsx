/*
 * Shows an administrator a switch for whether an app is in production, with the known facts about
 * its pauses and production source as subtitle. The tile keeps no state: the switch follows
 * app.productionAt, and a flip goes to onChanged.
 */
import type { AppListing } from '../records/appListing.ts'
import { Card } from '../ui/controls/Card.tsx'
import { SwitchTile } from '../ui/controls/Switch.tsx'

interface AdminProductionTileProps {
  app: AppListing
  busy: boolean
  onChanged: (isInProduction: boolean) => void
}

/** For administrators, who all read Vietnamese. */
export function AdminProductionTile({ app, busy, onChanged }: AdminProductionTileProps) {
  // A fact that doesn't apply becomes false and is filtered out; comparing with false itself keeps
  // a pause count of 0 visible.
  const facts = [
    app.pausedReason === 'inactive' && 'Đang dừng vì chủ app không hoạt động',
    app.productionSource !== undefined && `Nguồn: ${app.productionSource}`,
    app.pauseCount !== undefined && `Bị dừng ${app.pauseCount} lần`,
  ].filter((fact) => fact !== false)
  return (
    <Card flush>
      <SwitchTile
        title="Admin: đã lên production" subtitle={facts.length > 0 ? facts.join(' · ') : undefined}
        checked={app.productionAt !== undefined} disabled={busy} onChange={onChanged}
      />
    </Card>
  )
}
