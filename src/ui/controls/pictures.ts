import { useEffect, useState, type RefObject } from 'react'
import type { PictureTarget } from './pictureSizes.ts'
import type { PictureAnswer, PictureRequest } from './pictureWorker.ts'

/** The server has no such picture, or not any more. */
export class PictureError extends Error {
  override name = 'PictureError'
  readonly status: number

  constructor(status: number) {
    super(`statusCode: ${status}`)
    this.status = status
  }
}

const mostKept = 400
/** Addresses of shrunk pictures, the least recently used first. */
const kept = new Map<string, string>()
const loading = new Map<string, Promise<string>>()

const keyOf = ({ address, width, height, cover }: PictureTarget): string => `${width}|${height}|${cover}|${address}`

let worker: Worker | undefined
let requestCount = 0
const waiting = new Map<number, (answer: PictureAnswer) => void>()

function askWorker(target: PictureTarget): Promise<PictureAnswer> {
  if (!worker) {
    worker = new Worker(new URL('./pictureWorker.ts', import.meta.url), { type: 'module' })
    worker.addEventListener('message', ({ data }: MessageEvent<PictureAnswer>) => {
      waiting.get(data.id)?.(data)
      waiting.delete(data.id)
    })
  }
  const request: PictureRequest = { ...target, id: requestCount++ }
  worker.postMessage(request)
  return new Promise((resolve) => { waiting.set(request.id, resolve) })
}

async function download(target: PictureTarget, key: string): Promise<string> {
  const answer = await askWorker(target)
  if ('status' in answer) throw new PictureError(answer.status)
  // The view still can show what scripts may not read.
  if (!('picture' in answer)) return target.address
  const url = URL.createObjectURL(answer.picture)
  kept.set(key, url)
  const [oldest] = kept
  if (kept.size > mostKept && oldest) {
    kept.delete(oldest[0])
    URL.revokeObjectURL(oldest[1])
  }
  return url
}

/** An address under which the picture is no larger than asked for. A failure isn't remembered. */
export function loadPicture(target: PictureTarget): Promise<string> {
  if (typeof Worker === 'undefined') return Promise.resolve(target.address)
  const key = keyOf(target)
  const url = keptPicture(key)
  if (url !== undefined) return Promise.resolve(url)
  const running = loading.get(key) ?? download(target, key).finally(() => loading.delete(key))
  loading.set(key, running)
  return running
}

function keptPicture(key: string): string | undefined {
  const url = kept.get(key)
  if (url !== undefined) {
    kept.delete(key)
    kept.set(key, url)
  }
  return url
}

const nearCallbacks = new WeakMap<Element, () => void>()
let nearObserver: IntersectionObserver | undefined

/** Runs once when the element is on the screen or about to scroll into it. */
function whenNear(element: Element, callback: () => void): () => void {
  const margins = { rootMargin: '400px', scrollMargin: '400px' }
  nearObserver ??= new IntersectionObserver((entries, observer) => {
    for (const { isIntersecting, target } of entries) {
      if (!isIntersecting) continue
      observer.unobserve(target)
      nearCallbacks.get(target)?.()
    }
  }, margins)
  const observer = nearObserver
  nearCallbacks.set(element, callback)
  observer.observe(element)
  return () => observer.unobserve(element)
}

interface PictureState {
  key: string | undefined
  url?: string
  error?: unknown
}

/** Loads the picture once its place comes near the screen. */
export function usePicture(target: PictureTarget | undefined, place: RefObject<Element | null>): Omit<PictureState, 'key'> {
  const key = target && keyOf(target)
  const [state, setState] = useState<PictureState>(() => ({ key, url: key && kept.get(key) }))
  const current = state.key === key ? state : { key, url: key && kept.get(key) }
  const isSettled = current.url !== undefined || current.error !== undefined
  useEffect(() => {
    const element = place.current
    if (!target || !element || isSettled) return
    let isWanted = true
    const stop = whenNear(element, () => {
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
