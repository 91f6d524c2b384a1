import { clsx } from 'clsx'
import { MdInfoOutline, MdLock, MdOutlineSell } from 'react-icons/md'
import { showGemHelpDialog } from '../catalogue/perkLimits.tsx'
import { availableGems, type GemBalance } from '../core/balances.ts'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { GemGlyphText, gemGlyph } from '../ui/controls/GlyphText.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { useText } from '../ui/strings.ts'
import styles from './points.module.css'

/** On the forms of what costs a gem: whether the member has one. */
export function GemCostNotice({ gems }: { gems: GemBalance }) {
  const t = useText()
  const dialogs = useDialogs()
  const available = availableGems(gems)
  const isMissing = available < 1
  const text = isMissing
    ? t(
      `Hết ${gemGlyph}: cần gởi báo cáo test thêm ${gems.missing} cái nữa để có 1 ${gemGlyph}.`,
      `No ${gemGlyph} left: send ${gems.missing} more test reports to get 1 ${gemGlyph}.`,
    )
    : t(`Tốn 1 ${gemGlyph} · bạn đang có ${available} ${gemGlyph}.`, `Costs 1 ${gemGlyph} · you have ${available} ${gemGlyph}.`)
  return (
    <div className={clsx(styles.cost, isMissing && 'danger')}>
      {isMissing ? <MdLock /> : <MdOutlineSell className="muted" />}
      <GemGlyphText
        text={text}
        trailing={
          <IconButton
            icon={<MdInfoOutline size={18} className={isMissing ? 'danger' : 'accent'} />}
            label={t('Ngọc là gì?', 'What are gems?')} onClick={() => void showGemHelpDialog(dialogs, gems)}
          />
        }
      />
    </div>
  )
}
