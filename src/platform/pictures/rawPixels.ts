/** Shared by all pictures of a worker: getting fresh memory takes longer than filling it. */
let memory = new ArrayBuffer(0)

const BYTES = 4

/**
 * The pixels straight from the decoder's memory, many times faster than by a canvas. They last until the next picture is
 * read. None for a picture with translucent parts, and where the browser keeps it in another form.
 */
export async function copyOpaquePixels(picture: ImageBitmap): Promise<Uint32Array<ArrayBuffer> | undefined> {
  const size = picture.width * picture.height * BYTES
  if (memory.byteLength < size) memory = new ArrayBuffer(size)
  const format = await copyFrame(picture, new Uint8Array(memory, 0, size)).catch(() => undefined)
  if (!format || !/^(RGB|BGR)[AX]$/.test(format)) return undefined
  const pixels = new Uint32Array(memory, 0, size / BYTES)
  return areOpaqueInOrder(pixels, format) ? pixels : undefined
}

async function copyFrame(picture: ImageBitmap, target: Uint8Array<ArrayBuffer>): Promise<VideoPixelFormat | null> {
  const frame = new VideoFrame(picture, { timestamp: 0 })
  try {
    await frame.copyTo(target)
    return frame.format
  } finally {
    frame.close()
  }
}

/** Puts red first where blue is, in place, and tells whether nothing shows through. */
function areOpaqueInOrder(pixels: Uint32Array, format: VideoPixelFormat): boolean {
  const startsWithBlue = format.startsWith('BGR')
  const unusedAlpha = format.endsWith('X') ? 0xff000000 : 0
  let common = 0xffffffff
  for (let at = 0; at < pixels.length; at++) {
    const pixel = (pixels[at] as number) | unusedAlpha
    common &= pixel
    pixels[at] = startsWithBlue ? (pixel & 0xff00ff00) | ((pixel & 255) << 16) | ((pixel >>> 16) & 255) : pixel
  }
  return common >>> 24 === 255
}
