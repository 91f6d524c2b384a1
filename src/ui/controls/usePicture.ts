import { useEffect, useState, type RefObject } from 'react'
import { whenNear } from '../sight.ts'
import { keptPicture, keyOf, loadPicture } from './pictures.ts'
import type { PictureTarget } from './pictureSizes.ts'

interface PictureState {
  key: string | undefined
  /** Its place has come near the screen. */
  isLoading?: boolean
  url?: string
  error?: unknown
}

/** Loads the picture once its place comes near the screen. */
export function usePicture(target: PictureTarget | undefined, place: RefObject<Element | null>): Omit<PictureState, 'key'> {
  const key = target && keyOf(target)
  const [state, setState] = useState<PictureState>(() => ({ key, url: key && keptPicture(key) }))
  const current = state.key === key ? state : { key, url: key && keptPicture(key) }
  const isSettled = current.url !== undefined || current.error !== undefined
  useEffect(() => {
    const element = place.current
    if (!target || !element || isSettled) return
    let isWanted = true
    const stop = whenNear(element, () => {
      setState({ key, isLoading: true })
      loadPicture(target).then(
        (url) => isWanted && setState({ key, url }),
        (error: unknown) => isWanted && setState({ key, error }),
      )
    })
    return () => {
      isWanted = false
      stop()
    }
    // The key says all there is to know about the target.
    // oxlint-disable-next-line react/exhaustive-deps
  }, [key, isSettled, place])
  return current
}
