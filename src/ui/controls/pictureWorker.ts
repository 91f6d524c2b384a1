import { decodedSize, type PictureTarget } from './pictureSizes.ts'

export interface PictureRequest extends PictureTarget {
  id: number
}

/** An address from an earlier answer that nothing shows any more. */
export interface PictureRelease {
  release: string
}

export type PictureAnswer = { id: number } & (
  | { url: string }
  /** The server refused. */
  | { status: number }
  /** Its host doesn't let scripts read it, or it isn't a picture that scripts can decode. */
  | { unreadable: true }
)

/** Downloads, decodes and shrinks away from the thread that scrolls; there even an address for the result would take time. */
addEventListener('message', async ({ data }: MessageEvent<PictureRequest | PictureRelease>) => {
  if ('release' in data) return URL.revokeObjectURL(data.release)
  const { id, ...target } = data
  const answer = (fields: object) => postMessage({ id, ...fields })
  try {
    const response = await fetch(target.address)
    if (!response.ok) return answer({ status: response.status })
    answer({ url: URL.createObjectURL(await shrink(await response.blob(), target)) })
  } catch {
    answer({ unreadable: true })
  }
})

async function shrink(picture: Blob, target: PictureTarget): Promise<Blob> {
  if (target.width === undefined && target.height === undefined) return picture
  const decoded = await createImageBitmap(picture)
  const { width, height } = decodedSize(decoded, target)
  if (width === decoded.width && height === decoded.height) return picture
  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d')
  if (!context) return picture
  context.imageSmoothingQuality = 'high'
  context.drawImage(decoded, 0, 0, width, height)
  decoded.close()
  return canvas.convertToBlob({ type: 'image/webp', quality: 0.92 })
}
