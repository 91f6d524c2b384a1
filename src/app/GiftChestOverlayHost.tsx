import { useAtomValue } from 'jotai'
import { useScope } from '../backend/scope.ts'
import { pendingGiftChestProvider } from '../points/pendingGiftChest.ts'
import { useIsVisible } from '../ui/activity.ts'
import { useBackHandler } from '../ui/navigation.ts'
import { ComingView } from './ComingView.tsx'
import styles from './HomeShell.module.css'

/** Lays a tapped gift chest over the home page, once that page is the one on top. "Back" closes the chest. */
export function GiftChestOverlayHost() {
  const scope = useScope()
  const chest = useAtomValue(pendingGiftChestProvider)
  const isShown = useIsVisible() && chest !== undefined
  useBackHandler(isShown, () => scope.set(pendingGiftChestProvider, undefined))
  return isShown && <div className={styles.chest}><ComingView /></div>
}
