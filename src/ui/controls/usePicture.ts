import { useEffect, useState, type RefObject } from 'react'
import { whenNear } from '../sight.ts'
import { keptInAnySize, keptPicture, keyOf, loadPicture } from './pictures.ts'
import type { PictureTarget } from './pictureSizes.ts'

interface PictureState {
  key: string | undefined
  /** Its place has come near the screen. */
  isLoading?: boolean
  url?: string
  /** The picture as another view shows it, until it is there in the wanted size. */
  preview?: string
  error?: unknown
}

function stateAtFirst(target: PictureTarget | undefined, key: string | undefined): PictureState {
  const url = key && keptPicture(key)
  return target && url === undefined ? { key, preview: keptInAnySize(target.address) } : { key, url }
}

/** Loads the picture once its place comes near the screen. */
export function usePicture(target: PictureTarget | undefined, place: RefObject<Element | null>): Omit<PictureState, 'key'> {
  const key = target && keyOf(target)
  const [state, setState] = useState(() => stateAtFirst(target, key))
  const current = state.key === key ? state : stateAtFirst(target, key)
  const { preview } = current
  const isSettled = current.url !== undefined || current.error !== undefined
  useEffect(() => {
    const element = place.current
    if (!target || !element || isSettled) return
    let isWanted = true
    const stop = whenNear(element, () => {
      setState({ key, preview, isLoading: true })
      loadPicture(target).then(
        (url) => isWanted && setState({ key, preview, url }),
        (error: unknown) => isWanted && setState({ key, preview, error }),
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
