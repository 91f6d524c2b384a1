import { useSource } from '../backend/source.ts'
import { formatDayMonthTime } from '../core/formats.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { Button } from '../ui/controls/Button.tsx'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import { GoldGlyphText, goldGlyph } from '../ui/controls/GlyphText.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { useAppStrings, useText } from '../ui/strings.ts'
import { type GoldLedger, goldLedgerProvider, goldReasonLabel } from './goldLedger.ts'
import { SignedPoints } from './SignedPoints.tsx'

/** Where the member's gold bars came from, and where they went. */
export function GoldLedgerDialog({ onClose }: { onClose: () => void }) {
  const t = useText()
  const ledger = useSource(goldLedgerProvider)
  return (
    <DialogBody flush title={t('Sổ thỏi vàng', 'Gold-bar ledger')} actions={<Button onClick={onClose}>OK</Button>}>
      <AsyncView value={ledger}>{(loaded) => <GoldLedgerRows ledger={loaded} />}</AsyncView>
    </DialogBody>
  )
}

function GoldLedgerRows({ ledger: { goldBars, goldHeld, entries } }: { ledger: GoldLedger }) {
  const t = useText()
  const strings = useAppStrings()
  const held = goldHeld > 0 ? t(` · đang cọc ${goldHeld} ${goldGlyph}`, ` · ${goldHeld} ${goldGlyph} in deposit`) : ''
  return (
    <>
      <ListTile title={<GoldGlyphText text={t(`Bạn có ${goldBars} ${goldGlyph}`, `You have ${goldBars} ${goldGlyph}`) + held} />} />
      {entries.map((entry) => (
        <ListTile
          key={entry.id} title={goldReasonLabel(entry, strings)}
          subtitle={formatDayMonthTime(entry.createdAt) + (entry.note ? ` · ${entry.note}` : '')}
          trailing={<SignedPoints points={entry.delta} />}
        />
      ))}
    </>
  )
}
