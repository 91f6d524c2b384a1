export type ImageMimeType = 'image/png' | 'image/jpeg' | 'image/webp'

/** The type of a picture by its first bytes. */
export function sniffImageMimeType(bytes: Uint8Array): ImageMimeType | undefined {
  const startsWith = (signature: readonly number[], at = 0) => signature.every((byte, index) => bytes[at + index] === byte)
  if (bytes.length >= 8 && startsWith([0x89, 0x50, 0x4e, 0x47])) return 'image/png'
  if (startsWith([0xff, 0xd8, 0xff])) return 'image/jpeg'
  if (startsWith(RIFF) && startsWith(WEBP, 8)) return 'image/webp'
  return undefined
}

const RIFF = [0x52, 0x49, 0x46, 0x46]
const WEBP = [0x57, 0x45, 0x42, 0x50]
