/** What a phone writes into a JPEG picture about how it came to be. */
export interface ExifFields {
  /** When the picture was taken, and when the file was last changed: the same unless somebody edited it. */
  takenAt: Date
  changedAt?: Date
  software: string
  make?: string
  model?: string
}

const ascii = 2
const long = 4
const tags = { make: 0x010f, model: 0x0110, software: 0x0131, dateTime: 0x0132, exifDirectory: 0x8769, dateTimeOriginal: 0x9003 }

/** Puts an EXIF segment right behind the start marker, where readers look for it. */
export function withExif(jpeg: Uint8Array, fields: ExifFields): Uint8Array<ArrayBuffer> {
  const segment = exifSegment(fields)
  const result = new Uint8Array(jpeg.length + segment.length)
  result.set(jpeg.subarray(0, 2))
  result.set(segment, 2)
  result.set(jpeg.subarray(2), 2 + segment.length)
  return result
}

function exifSegment(fields: ExifFields): Uint8Array {
  const taken = exifTime(fields.takenAt)
  const main: [number, string | number][] = [
    [tags.make, fields.make ?? 'Quorvel'],
    [tags.model, fields.model ?? 'Simulated phone'],
    [tags.software, fields.software],
    [tags.dateTime, fields.changedAt ? exifTime(fields.changedAt) : taken],
    [tags.exifDirectory, 0],
  ]
  const header = 8
  const exifDirectoryAt = header + directorySize(main)
  main[main.length - 1] = [tags.exifDirectory, exifDirectoryAt]
  const tiff = [
    0x49, 0x49, 0x2a, 0x00, ...uint32(header),
    ...directory(main, header),
    ...directory([[tags.dateTimeOriginal, taken]], exifDirectoryAt),
  ]
  const length = 2 + 6 + tiff.length
  return Uint8Array.from([0xff, 0xe1, length >> 8, length & 0xff, ...text('Exif\0'), 0, ...tiff])
}

/** Entries first, then the texts that don't fit into an entry's four bytes. Little-endian throughout. */
function directory(entries: readonly [number, string | number][], start: number): number[] {
  const head = uint16(entries.length)
  const texts: number[] = []
  const textsAt = start + 2 + 12 * entries.length + 4
  for (const [tag, value] of entries) {
    if (typeof value === 'number') {
      head.push(...uint16(tag), ...uint16(long), ...uint32(1), ...uint32(value))
      continue
    }
    const bytes = text(`${value}\0`)
    head.push(...uint16(tag), ...uint16(ascii), ...uint32(bytes.length))
    if (bytes.length > 4) {
      head.push(...uint32(textsAt + texts.length))
      texts.push(...bytes)
    } else {
      head.push(...bytes, ...Array<number>(4 - bytes.length).fill(0))
    }
  }
  return [...head, ...uint32(0), ...texts]
}

const directorySize = (entries: readonly [number, string | number][]): number => directory(entries, 0).length
const uint16 = (value: number): number[] => [value & 0xff, (value >> 8) & 0xff]
const uint32 = (value: number): number[] => [...uint16(value), ...uint16(value >>> 16)]
const text = (value: string): number[] => [...new TextEncoder().encode(value)]

/** "2026:05:01 14:03:22", the phone's own wall clock. */
function exifTime(time: Date): string {
  const two = (value: number) => String(value).padStart(2, '0')
  return `${time.getFullYear()}:${two(time.getMonth() + 1)}:${two(time.getDate())} `
    + `${two(time.getHours())}:${two(time.getMinutes())}:${two(time.getSeconds())}`
}
