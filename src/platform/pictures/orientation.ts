import ExifReader from 'exifreader'

/** How a file wants its picture to be turned: 1, as it lies there, to 8. */
export function readOrientation(file: ArrayBuffer): number {
  try {
    const { exif } = ExifReader.load(file, { expanded: true, includeTags: { exif: ['Orientation'] } })
    const value = Number(exif?.Orientation?.value)
    return value in transforms ? value : 1
  } catch {
    return 1
  }
}

type Transform = [a: number, b: number, c: number, d: number, e: number, f: number]

const transforms: Record<number, (width: number, height: number) => Transform> = {
  1: () => [1, 0, 0, 1, 0, 0],
  2: (width) => [-1, 0, 0, 1, width, 0],
  3: (width, height) => [-1, 0, 0, -1, width, height],
  4: (_width, height) => [1, 0, 0, -1, 0, height],
  5: () => [0, 1, 1, 0, 0, 0],
  6: (_width, height) => [0, 1, -1, 0, height, 0],
  7: (width, height) => [0, -1, -1, 0, height, width],
  8: (width) => [0, -1, 1, 0, 0, width],
}

/** Brings a stored picture of this size upright on a canvas. */
export const uprightTransform = (orientation: number, width: number, height: number): Transform =>
  transforms[orientation]?.(width, height) ?? [1, 0, 0, 1, 0, 0]
