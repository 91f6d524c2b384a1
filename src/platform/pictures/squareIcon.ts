import { drawWithin, encode, openPicture } from './canvas.ts'

export const ICON_SIDE = 512

/** The centred square of a picture as a PNG of at most 512 x 512 pixels. */
export async function cutSquareIcon(file: ArrayBuffer): Promise<Uint8Array<ArrayBuffer>> {
  const picture = await openPicture(file)
  const icon = drawWithin(picture, ICON_SIDE, { square: true })
  picture.close()
  return encode(icon, { type: 'image/png' })
}
