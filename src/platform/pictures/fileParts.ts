import { type ImageMimeType, sniffImageMimeType } from './sniff.ts'

interface Part {
  readonly name: string
  readonly start: number
  readonly end: number
}

const nameAt = (view: DataView, at: number): string =>
  String.fromCharCode(...[0, 1, 2, 3].map((letter) => view.getUint8(at + letter)))

/** Where the parts of a file begin, and the name and length of the one at a place. */
const layouts: Record<ImageMimeType, { first: number; read: (view: DataView, at: number) => [name: string, length: number] }> = {
  'image/png': { first: 8, read: (view, at) => [nameAt(view, at + 4), 12 + view.getUint32(at)] },
  'image/webp': {
    first: 12,
    read(view, at) {
      const size = view.getUint32(at + 4, true)
      return [nameAt(view, at), 8 + size + (size % 2)]
    },
  },
  'image/jpeg': { first: 2, read: (view, at) => [view.getUint16(at).toString(16), 2 + view.getUint16(at + 2)] },
}

const JPEG_PIXELS = 'ffda'

/** Of a JPEG those before its pixels. */
function partsOf(file: ArrayBuffer, type: ImageMimeType): Part[] {
  const view = new DataView(file)
  const { first, read } = layouts[type]
  const parts: Part[] = []
  for (let start = first; start + 8 <= file.byteLength;) {
    const [name, length] = read(view, start)
    const end = Math.min(file.byteLength, start + length)
    if (name === JPEG_PIXELS) break
    parts.push({ name, start, end })
    start = end
  }
  return parts
}

/** What a file tells beside its pixels, by type. */
const notes = {
  colours: ['iCCP', 'gAMA', 'cHRM', 'cICP', 'sRGB', 'ICCP', 'ffe2'],
  orientation: ['eXIf', 'EXIF', 'ffe1'],
}

const RIFF_HEADER = 8

/** The same picture in a file that says nothing of these. */
export function fileWithout(file: ArrayBuffer, ...silent: (keyof typeof notes)[]): Blob {
  const type = sniffImageMimeType(new Uint8Array(file))
  if (type === undefined) return new Blob([file])
  const names = silent.flatMap((note) => notes[note])
  const kept: BlobPart[] = []
  let last = 0
  for (const { name, start, end } of partsOf(file, type)) {
    if (!names.includes(name)) continue
    // A WebP file counts its bytes: there the part stays, empty.
    const header = type === 'image/webp' ? RIFF_HEADER : 0
    kept.push(new Uint8Array(file, last, start + header - last), new Uint8Array(header === 0 ? 0 : end - start - header))
    last = end
  }
  return new Blob([...kept, new Uint8Array(file, last)])
}
