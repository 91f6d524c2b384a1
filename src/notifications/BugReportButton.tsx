import { useAtomValue } from 'jotai'
import { pathTo } from '../core/paths.ts'
import { BugGlyph } from '../ui/controls/BugGlyph.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { unreadBugReplyCountProvider } from './inbox/unreadCounts.ts'

/** To the form, with the name of the screen that it is about; to the answers, while there are some to read. */
export function BugReportButton({ from }: { from: string }) {
  const t = useText()
  const { push } = useNavigation()
  const replies = useAtomValue(unreadBugReplyCountProvider)
  return (
    <IconButton
      icon={<BugGlyph />} badge={replies}
      label={replies === 0 ? t('Báo lỗi / ý tưởng cho admin', 'Report a bug / idea to admin') : t('Báo lỗi đã gửi', 'My reports')}
      onClick={() => void push(replies === 0 ? pathTo('/bug-report', {}, { from }) : '/bug-reports')}
    />
  )
}
