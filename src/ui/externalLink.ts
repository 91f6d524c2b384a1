import { isOpenableLink, openExternalLink } from '../platform/device.ts'
import { useToast } from './controls/toast.ts'
import { useText } from './strings.ts'

/** Opens a link, also one that a member wrote, outside the application, and says why when that doesn't work. */
export function useOpenExternalLink(): (link: string) => Promise<void> {
  const t = useText()
  const { showToast } = useToast()
  return async (link) => {
    if (!isOpenableLink(link)) showToast(t('Link không hợp lệ', 'Invalid link'), { error: true })
    else if (!(await openExternalLink(link))) showToast(t('Không mở được link', 'Could not open the link'), { error: true })
  }
}
