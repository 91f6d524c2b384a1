import { pathTo } from '../core/paths.ts'
import { BugGlyph } from '../ui/controls/BugGlyph.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'

/** `from` names the screen that the report is about. */
export function BugReportButton({ from }: { from: string }) {
  const t = useText()
  const { push } = useNavigation()
  return (
    <IconButton
      icon={<BugGlyph />} label={t('Báo lỗi / ý tưởng cho admin', 'Report a bug / idea to admin')}
      onClick={() => void push(pathTo('/bug-report', {}, { from }))}
    />
  )
}
