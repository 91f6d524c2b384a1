import { isScrolling } from '../sight.ts'
import type { PictureTarget } from './pictureSizes.ts'
import type { PictureAnswer, PictureRelease, PictureRequest } from './pictureWorker.ts'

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
/** Addresses of shrunk pictures, and the own ones of those that scripts may not read, the least recently used first. */
const kept = new Map<string, string>()
/** By the address of each picture, the size that came last. */
const latest = new Map<string, string>()
const loading = new Map<string, Promise<string>>()

export const keyOf = ({ address, width, height, cover }: PictureTarget): string => `${width}|${height}|${cover}|${address}`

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
    // its code couldn't be loaded, as happens when the network is gone: the views show the pictures as they are
    worker.addEventListener('error', () => {
      worker = undefined
      for (const [id, settle] of waiting) settle({ id, unreadable: true })
      waiting.clear()
    })
  }
  const request: PictureRequest = { ...target, id: requestCount++ }
  worker.postMessage(request)
  return new Promise((resolve) => { waiting.set(request.id, resolve) })
}

const atOnce = 6
let running = 0
const queue: (() => void)[] = []

/** The latest request comes first: after a long scroll, what is on the screen doesn't wait for what went by. */
async function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
  if (running >= atOnce) await new Promise<void>((start) => { queue.push(start) })
  running++
  try {
    return await work()
  } finally {
    running--
    queue.pop()?.()
  }
}

let showing: Promise<void> | undefined

/** Each change makes the browser paint: pictures that come one after the other while a list scrolls appear together. */
const inStep = (): Promise<void> => showing ??= new Promise((resolve) => {
  setTimeout(() => {
    showing = undefined
    resolve()
  }, isScrolling() ? 250 : 50)
})

/** Decodes it before a view shows it. */
async function decode(url: string): Promise<boolean> {
  const image = new Image()
  image.src = url
  return image.decode().then(() => true, () => false)
}

async function download(target: PictureTarget, key: string): Promise<string> {
  const answer = await inTurn(() => askWorker(target))
  if ('status' in answer) throw new PictureError(answer.status)
  // The view still can show what scripts may not read.
  const url = 'url' in answer ? answer.url : target.address
  // One that can't be decoded is the view's to report. If it didn't arrive at all, the next view asks for it again.
  if (await decode(url) || 'url' in answer) keep(target.address, key, url)
  await inStep()
  return url
}

function keep(address: string, key: string, url: string): void {
  kept.set(key, url)
  latest.set(address, key)
  const [oldest] = kept
  if (kept.size <= mostKept || !oldest) return
  const [oldKey, oldUrl] = oldest
  kept.delete(oldKey)
  const oldAddress = oldKey.replace(/^([^|]*\|){3}/, '')
  if (latest.get(oldAddress) === oldKey) latest.delete(oldAddress)
  if (oldUrl === oldAddress) return
  const request: PictureRelease = { release: oldUrl }
  worker?.postMessage(request)
}

/** An address under which the picture is no larger than asked for. A failure isn't remembered. */
export function loadPicture(target: PictureTarget): Promise<string> {
  if (typeof Worker === 'undefined') return Promise.resolve(target.address)
  const key = keyOf(target)
  const url = keptPicture(key)
  if (url !== undefined) return Promise.resolve(url)
  const promise = loading.get(key) ?? download(target, key).finally(() => loading.delete(key))
  loading.set(key, promise)
  return promise
}

/** Without waiting, when it is there already. */
export function keptPicture(key: string): string | undefined {
  const url = kept.get(key)
  if (url !== undefined) {
    kept.delete(key)
    kept.set(key, url)
  }
  return url
}

export const keptInAnySize = (address: string): string | undefined => kept.get(latest.get(address) ?? '')
