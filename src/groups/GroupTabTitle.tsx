/*
 * Shows the page's heading beside an info button that fetches the code of the rules and then opens
 * them. A failure in either step ends in one catch and becomes a toast, which is why the tap can
 * drop the promise.
 */
import { MdInfoOutline } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { NetworkError } from '../core/backendErrors.ts'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useText } from '../ui/strings.ts'
import styles from './GroupTabTitle.module.css'

/** In the app bar above the groups. It comes with the first view, so the rules that it shows wait for a tap. */
export function GroupTabTitle() {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const { showErrorToast } = useToast()
  async function showRules() {
    try {
      // The inner catch covers the import alone: what showRulesFromTab throws later keeps its own
      // type.
      const { showRulesFromTab } = await import('./showRulesFromTab.ts')
        .catch((cause: unknown) => { throw new NetworkError('The code of the rules did not arrive', { cause }) })
      // The await keeps a rejection inside this try; without it the toast would be skipped.
      await showRulesFromTab(scope, dialogs)
    } catch (error) {
      showErrorToast(error)
    }
  }
  return (
    <span className={styles.title}>
      <h1 className="title-large ellipsis">{t('Test nhóm', 'Group test')}</h1>
      <IconButton icon={<MdInfoOutline />} label={t('Nhóm hoạt động ra sao?', 'How do groups work?')} onClick={() => void showRules()} />
    </span>
  )
}
