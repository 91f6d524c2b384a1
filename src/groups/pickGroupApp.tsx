import { MdAndroid, MdPause } from 'react-icons/md'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import type { Dialogs } from '../ui/controls/dialogs.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { TitleWithSubtitle } from '../ui/controls/TitleWithSubtitle.tsx'
import { type Translate, useText } from '../ui/strings.ts'
import type { GroupEligibleApp } from './group.ts'
import { GroupChip } from './GroupParts.tsx'

interface PickOptions {
  /** An app that isn't offered: the one that the user has in the group already. */
  without?: string
  /** Also for a single app, which is taken at once otherwise. */
  alwaysAsk?: boolean
}

/** The app that the user brings into a group; none when there is none or the choice was left open. */
export async function pickGroupApp(
  dialogs: Dialogs, apps: readonly GroupEligibleApp[], { without, alwaysAsk = false }: PickOptions = {},
): Promise<GroupEligibleApp | undefined> {
  const offered = apps.filter(({ id }) => id !== without)
  if (offered.length === 0) return undefined
  if (offered.length === 1 && !alwaysAsk) return offered[0]
  return dialogs.openSheet<GroupEligibleApp>((close) => <GroupAppPickerSheet apps={offered} onPick={close} />)
}

export const chooseAppText = (t: Translate): string => t('Chọn app đem vào nhóm', 'Choose the app to bring into the group')
export const pausedAppsToo = (t: Translate): string =>
  t('App "Đang dừng" do bạn tự dừng cũng đem vào được.', 'Apps you paused yourself can join too.')

function GroupAppPickerSheet({ apps, onPick }: { apps: readonly GroupEligibleApp[]; onPick: (app: GroupEligibleApp) => void }) {
  const t = useText()
  return (
    <DialogBody flush title={<TitleWithSubtitle title={chooseAppText(t)} subtitle={pausedAppsToo(t)} />}>
      {apps.map((app) => (
        <ListTile
          key={app.id} icon={<MdAndroid />} title={app.name} subtitle={app.packageName} trailing={<PausedChip app={app} />}
          onClick={() => onPick(app)}
        />
      ))}
    </DialogBody>
  )
}

/** For an app that takes no testers now. */
export function PausedChip({ app }: { app: { status: string } }) {
  const t = useText()
  return app.status === 'draft' && <GroupChip icon={<MdPause />} label={t('Đang dừng', 'Paused')} />
}
