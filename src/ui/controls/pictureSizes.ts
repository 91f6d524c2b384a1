export interface Size {
  width: number
  height: number
}

/** A picture from the network and the size in device pixels that its view needs; without one, its full size. */
export interface PictureTarget {
  address: string
  width?: number
  height?: number
  /** True: must still cover the size. False: must fit into it. */
  cover: boolean
}

const deviceRatio = (): number => (typeof devicePixelRatio === 'number' ? devicePixelRatio : 3)

/** Rounded up in steps, so that views of nearly the same size share one picture. */
export const devicePixels = (length: number, ratio = deviceRatio()): number => Math.ceil((length * ratio) / 32) * 32

/** The picture of an avatar or an icon; none without an address, where the caller shows its fallback. */
export function sizedNetworkImage(address: string | null | undefined, size: number): PictureTarget | undefined {
  if (address === undefined || address === null || address === '') return undefined
  const side = devicePixels(size)
  return { address, width: side, height: side, cover: true }
}

/** Keeps the proportions and never enlarges. */
export function decodedSize(natural: Size, { width, height, cover }: Omit<PictureTarget, 'address'>): Size {
  const ratios = [
    ...(width === undefined ? [] : [width / natural.width]),
    ...(height === undefined ? [] : [height / natural.height]),
  ]
  const ratio = ratios.length === 0 ? 1 : cover ? Math.max(...ratios) : Math.min(...ratios)
  if (ratio >= 1) return natural
  return {
    width: Math.max(1, Math.ceil(natural.width * ratio)),
    height: Math.max(1, Math.ceil(natural.height * ratio)),
  }
}
