/*
 * Lets the user found a self-run group by handing their loaded group status to the creation form.
 * One source feeds both the form and the info button in the header, so both work from the same
 * overview. Until it has data, the button is left out and the async view fills the form's place.
 */
import { MdInfoOutline } from 'react-icons/md'
import { useSource } from '../backend/source.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { Page } from '../ui/controls/Page.tsx'
import { SkeletonDetailPage } from '../ui/controls/Skeleton.tsx'
import { useText } from '../ui/strings.ts'
import { CreateGroupForm } from './CreateGroupForm.tsx'
import { showGroupRulesDialog } from './GroupRulesDialog.tsx'
import { myGroupStatusProvider } from './groupSources.ts'

/** Founds a self-run group, which the user then leads. */
export function CreateCustomGroupScreen() {
  const t = useText()
  const dialogs = useDialogs()
  const status = useSource(myGroupStatusProvider)
  // Read outside the async view as well, because the header action needs the overview before the
  // body is rendered.
  const overview = status.data
  return (
    <Page
      title={t('Tạo nhóm', 'Create group')}
      actions={overview && (
        <IconButton
          icon={<MdInfoOutline />} label={t('Nhóm hoạt động ra sao?', 'How do groups work?')}
          onClick={() => void showGroupRulesDialog(dialogs, overview, 'custom')}
        />
      )}
    >
      <AsyncView value={status} loading={<SkeletonDetailPage />}>{(data) => data && <CreateGroupForm overview={data} />}</AsyncView>
    </Page>
  )
}
