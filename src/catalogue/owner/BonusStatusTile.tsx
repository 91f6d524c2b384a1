/*
 * Shows one app's bonus status in a list tile and opens the bonus sheet on a tap. The app is
 * looked up in the owner's own list, so the tile follows that list when a change in the sheet
 * refreshes it.
 */
import { clsx } from 'clsx'
import { MdCardGiftcard, MdChevronRight } from 'react-icons/md'
import { useSource } from '../../backend/source.ts'
import { paysBonus } from '../../records/appRules.ts'
import { myAppsProvider } from '../../records/appSources.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { ListTile } from '../../ui/controls/ListTile.tsx'
import { useText } from '../../ui/strings.ts'
import { bonusRunningText, showAppBonusSheet } from './AppBonusSheet.tsx'
import styles from './bonus.module.css'

/** Whether the owner pays testers something extra; leads to where that is switched. */
export function BonusStatusTile({ appId }: { appId: string }) {
  const t = useText()
  const dialogs = useDialogs()
  const app = useSource(myAppsProvider).data?.find(({ id }) => id === appId)
  // Covers both a list that hasn't loaded and an app that isn't in it.
  if (!app) return null
  const isOn = paysBonus(app)
  // A running bonus wins over an older stop reason. This flag picks both the text and its danger
  // colour.
  const isBroke = !isOn && app.bonusStoppedReason === 'insufficient'

  function status() {
    // The check above doesn't narrow the type inside a hoisted function, so it is repeated for the
    // compiler.
    if (!app) return undefined
    if (isOn) return bonusRunningText(t, app)
    if (isBroke) return t('Đã tự dừng vì không đủ điểm', 'Stopped automatically: not enough points')
    return app.bonusStoppedReason === 'app_paused'
      ? t('Đã tắt vì app tạm dừng nhận tester', 'Turned off because the app stopped accepting testers')
      : t('Đang tắt — bật để app hiện ở mục ○● của "Hôm nay"', 'Off — turn on to list the app under ○● in "Today"')
  }

  return (
    <ListTile
      icon={<MdCardGiftcard className={clsx(isOn && styles.gold)} />} title={t('Boa cho người test', 'Bonus reward for testers')}
      subtitle={isBroke ? <span className="danger">{status()}</span> : status()}
      trailing={<MdChevronRight />} onClick={() => void showAppBonusSheet(dialogs, app)}
    />
  )
}
