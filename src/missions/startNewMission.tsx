/*
 * Leads from "new mission" to the form for one particular app. The hook returns a function that
 * fetches the user's apps, keeps those that can host, and then either offers to post an app, takes
 * the single host or asks which one. Both dialogs just report a result through their callback; the
 * returned function does the navigating. Since it waits several times, it checks that its
 * component is still mounted before going on to the form.
 */
import { MdAndroid } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { pathTo } from '../core/paths.ts'
import type { AppListing } from '../records/appListing.ts'
import { myAppsProvider } from '../records/appSources.ts'
import { Button } from '../ui/controls/Button.tsx'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import { RoundAppIcon } from './MissionIcon.tsx'

const hostingStatuses = ['active', 'draft', 'completed']

/**
 * A fitting status is not enough: an app that is "active" but paused as "inactive" is refused,
 * while other pause reasons do not matter here.
 */
export const canHostMission = ({ status, pausedReason }: AppListing): boolean =>
  hostingStatuses.includes(status) && pausedReason !== 'inactive'

/** Finds the app that a new mission is for, and opens the form. */
export function useStartNewMission(): () => Promise<void> {
  const scope = useScope()
  const dialogs = useDialogs()
  const { push } = useNavigation()
  const isMounted = useIsMounted()
  return async function startNewMissionFlow() {
    // A failed fetch becomes undefined and ends the flow below without a message of its own; an
    // empty list is different and leads to the dialog.
    const apps = await scope.fetch(myAppsProvider).catch(() => undefined)
    if (!apps || !isMounted()) return
    const hosts = apps.filter(canHostMission)
    if (hosts.length === 0) {
      const wantsToPost = await dialogs.open<boolean>((close) => <NoHostAppDialog onClose={close} />)
      if (wantsToPost) void push('/apps/new')
      return
    }
    // A single host is taken without asking. With two or more, the sheet resolves to the chosen
    // id, and undefined opens nothing.
    const id = hosts.length === 1 ? hosts[0]?.id : await dialogs.openSheet<string>((close) => <HostAppSheet apps={hosts} onChoose={close} />)
    // Checked again because the sheet can stay open for any length of time.
    if (id !== undefined && isMounted()) void push(pathTo('/apps/:id/missions/new', { id }))
  }
}

function NoHostAppDialog({ onClose }: { onClose: (wantsToPost: boolean) => void }) {
  const t = useText()
  return (
    <DialogBody
      title={t('Chưa có app nào tạo được nhiệm vụ', 'No app can host a mission yet')}
      actions={(
        <>
          <Button kind="text" onClick={() => onClose(false)}>{t('Đóng', 'Close')}</Button>
          <Button onClick={() => onClose(true)}>{t('Đăng app', 'Post an app')}</Button>
        </>
      )}
    >
      {t(
        'Nhiệm vụ đặc biệt là việc chủ app thuê tester làm cho app của mình, nên bạn cần đăng app trước.',
        'A special mission is work you pay testers to do on your own app, so post an app first.',
      )}
    </DialogBody>
  )
}

/**
 * The callback is the sheet's own close function, so tapping a row both closes it and hands over
 * that app's id.
 */
function HostAppSheet({ apps, onChoose }: { apps: readonly AppListing[]; onChoose: (id: string) => void }) {
  return (
    <DialogBody flush title={useText()('Chọn app để tạo nhiệm vụ', 'Pick an app for the mission')}>
      {apps.map((app) => (
        <ListTile
          key={app.id} title={app.name} subtitle={app.packageName} onClick={() => onChoose(app.id)}
          icon={<RoundAppIcon address={app.iconUrl} live={app.productionAt !== undefined} size={40} fallback={<MdAndroid />} />}
        />
      ))}
    </DialogBody>
  )
}
