import { useAtomValue } from 'jotai'
import { useState } from 'react'
import { useScope } from '../backend/scope.ts'
import { pendingGiftChestProvider } from '../points/pendingGiftChest.ts'
import { useIsVisible } from '../ui/activity.ts'
import { useBackHandler } from '../ui/navigation.ts'
import styles from './HomeShell.module.css'
import { LoadedView } from './LoadedView.tsx'

const loadChest = async () => (await import('../points/giftChest/GiftChestScreen.tsx')).GiftChestScreen

/** Lays a tapped gift chest over the home page, once that page is the one on top. "Back" closes the chest. */
export function GiftChestOverlayHost() {
  const scope = useScope()
  const chest = useAtomValue(pendingGiftChestProvider)
  const isShown = useIsVisible() && chest !== undefined
  // The same chest tapped again is a new one.
  const [tapped, setTapped] = useState({ chest, count: 0 })
  if (tapped.chest !== chest) setTapped({ chest, count: tapped.count + 1 })
  const close = () => scope.set(pendingGiftChestProvider, undefined)
  useBackHandler(isShown, close)
  return isShown && (
    <div className={styles.chest}>
      <LoadedView key={tapped.count} back load={loadChest} props={{ chestId: chest.chestId, onClose: close }} />
    </div>
  )
}
