import { describe, expect, it, vi } from 'vitest'
import { parseCloudinaryCrop } from './cloudinaryCrop.ts'
import { photoTarget } from './NetworkPhoto.tsx'
import { keptInAnySize, loadPicture } from './pictures.ts'
import { decodedSize, devicePixels } from './pictureSizes.ts'

const address = 'https://example.com/a.jpg'

describe('pictures are decoded no larger than they are drawn', () => {
  // 48 × 2.625 is 126, which rounds up to four steps of 32, so 128. 64 × 2 is already 128 and
  // stays there.
  it.each([
    ['an avatar at an uneven ratio', 48, 2.625, 128],
    ['an exact step', 64, 2, 128],
  ])('%s', (_, length, ratio, pixels) => expect(devicePixels(length, ratio)).toBe(pixels))

  const photo = { width: 4000, height: 3000 }
  // For the square box the ratios are 640 / 4000 = 0.16 and 640 / 3000 ≈ 0.213. Covering takes the
  // larger, and 853.3 rounds up to 854; fitting takes the smaller, which gives 480 for the height.
  // A height of 1 at ratio 0.008 still rounds up to 1.
  it.each([
    ['covers its box', photo, { width: 640, height: 640, cover: true }, { width: 854, height: 640 }],
    ['fits into its box', photo, { width: 640, height: 640, cover: false }, { width: 640, height: 480 }],
    ['follows the only given side', photo, { height: 300, cover: false }, { width: 400, height: 300 }],
    ['is never enlarged', { width: 100, height: 80 }, { width: 128, height: 128, cover: true }, { width: 100, height: 80 }],
    ['keeps at least one pixel', { width: 4000, height: 1 }, { width: 32, cover: false }, { width: 32, height: 1 }],
    ['keeps its size without a box', photo, { cover: true }, photo],
  ])('%s', (_, natural, target, size) => expect(decodedSize(natural, target)).toEqual(size))

  // An infinite side counts as unknown. Covering may then need more than the known height tells,
  // so no size is asked for at all.
  it.each([
    ['cover with one side unknown needs the whole picture', { width: Infinity, height: 180, fit: 'cover' as const }, { cover: true }],
    ['contain needs one side only', { width: Infinity, height: 180, fit: 'contain' as const }, { height: devicePixels(180), cover: false }],
    ['an exact width wins', { width: 48, height: 48, exactDecodeWidth: 96 }, { width: 96, cover: true }],
  ])('%s', (_, measures, target) => expect(photoTarget(address, measures)).toEqual({ address, ...target }))
})

it('shows pictures in their full size when the code that shrinks them is out of reach', async () => {
  // The error comes in a later task because `askWorker` registers its waiter only after
  // `postMessage`; an event raised within the call would find nobody waiting.
  vi.stubGlobal('Worker', class extends EventTarget {
    postMessage() { setTimeout(() => this.dispatchEvent(new Event('error'))) }
  })
  // Both requests go to the same worker before its first error, which settles the two together,
  // and each falls back to its own address.
  const pictures = ['a', 'b'].map((name) => loadPicture({ address: name, cover: true }))
  expect(await Promise.all(pictures)).toEqual(['a', 'b'])
  vi.unstubAllGlobals()
})

it('keeps what scripts may not read, once it came', async () => {
  vi.stubGlobal('Worker', class extends EventTarget {
    postMessage({ id }: { id: number }) {
      setTimeout(() => this.dispatchEvent(new MessageEvent('message', { data: { id, unreadable: true } })))
    }
  })
  // Only the first decode fails; later calls reach the real method again.
  const decode = vi.spyOn(HTMLImageElement.prototype, 'decode').mockRejectedValueOnce(new Error('No network'))
  const icon = { address: 'https://example.com/icon.svg', width: 64, height: 64, cover: true }
  expect(await loadPicture(icon)).toBe(icon.address)
  // The view still gets the address, but an unreadable picture that also failed to decode isn't
  // kept.
  expect(keptInAnySize(icon.address)).toBeUndefined()
  // Nothing was kept and the finished request has left `loading`, so this asks the worker anew.
  // Now the decode succeeds and the address is remembered.
  await loadPicture(icon)
  expect(keptInAnySize(icon.address)).toBe(icon.address)
  decode.mockRestore()
  vi.unstubAllGlobals()
})

describe('parseCloudinaryCrop', () => {
  const uploads = 'https://res.cloudinary.com/pelnora/image/upload/'
  const fetches = 'https://res.cloudinary.com/pelnora/image/fetch/'

  // An upload keeps its address without the crop part, while a fetch gives the address nested in
  // it. `w_1.0` is read as the whole width, not as one pixel.
  it.each([
    ['shares of an upload', `${uploads}c_crop,g_south,w_0.5,h_0.25/v12/a/b.jpg`, [`${uploads}v12/a/b.jpg`, 0.5, 0.25, true]],
    ['pixels of an upload', `${uploads}c_crop,g_south,w_300,h_200/v1/b.jpg`, [`${uploads}v1/b.jpg`, 300, 200, false]],
    ['the whole width, written as a share', `${fetches}c_crop,g_south,w_1.0,h_0.9/${address}`, [address, 1, 0.9, true]],
  ])('reads %s', (_, from, [source, width, height, isFraction]) =>
    expect(parseCloudinaryCrop(from)).toEqual({ source, width, height, isFraction }))

  // One `isFraction` flag covers both sides, so a share beside pixels can't be expressed and gives
  // `undefined`.
  it.each([
    ['a share beside pixels', `${uploads}c_crop,g_south,w_0.5,h_200/v1/b.jpg`],
    ['a share above the whole', `${uploads}c_crop,g_south,w_1.5,h_0.5/v1/b.jpg`],
    ['no height', `${uploads}c_crop,g_south,w_300,h_0/v1/b.jpg`],
    ['an unreadable number', `${uploads}c_crop,g_south,w_0.5.5,h_0.5/v1/b.jpg`],
    ['another scheme inside', `${fetches}c_crop,g_south,w_10,h_10/file:///etc/hosts`],
    ['another host', `https://example.com/pelnora/image/upload/c_crop,g_south,w_10,h_10/v1/b.jpg`],
    ['a plain picture', `${uploads}v1/b.jpg`],
  ])('leaves alone %s', (_, from) => expect(parseCloudinaryCrop(from)).toBeUndefined())
})
