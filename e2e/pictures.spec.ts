import { expect, test } from './world.ts'

test.beforeEach(async ({ page }) => {
  await page.goto('/e2e/pictures.html')
  await page.waitForFunction(() => window.pictures !== undefined)
})

test('a screenshot gets the fingerprint that the server knows, and a similar one when it was saved again', async ({ page }) => {
  const { known, png, jpeg } = await page.evaluate(async () => {
    const { asJpeg, asPng, computeScreenshotFingerprint, pattern, patternHashes, withGamma } = window.pictures
    return {
      known: { ...patternHashes, width: 486, height: 1080 },
      // The colours count as they are stored, not as this phone would show them.
      png: await computeScreenshotFingerprint(withGamma(await asPng(pattern))),
      jpeg: await computeScreenshotFingerprint(await asJpeg(pattern, 60)),
    }
  })
  expect(png).toMatchObject(known)
  for (const hash of ['phash', 'dhash', 'phash2', 'dhash2'] as const) {
    expect(differentBits(png[hash], jpeg[hash]) / png[hash].length / 4).toBeLessThan(0.1)
  }
})

const differentBits = (a: string, b: string): number =>
  (BigInt(`0x${a}`) ^ BigInt(`0x${b}`)).toString(2).replaceAll('0', '').length

test('pictures leave upright, whichever way the phone was held, and in the size of their use', async ({ page }) => {
  const { corners, sizes } = await page.evaluate(async () => {
    const { asJpeg, asPng, asWebp, coloursAt, compressImageForUpload, drawPicture, measureImage, rgb, withOrientation, ...pictures } =
      window.pictures
    // One corner is bright; the others tell apart by how dark they are.
    const photo = (width: number) =>
      drawPicture(width, width / 2, (x, y) => rgb(x < width / 2 ? 250 : 170, y < width / 4 ? 250 : 90, 0))
    const cornersOf = (file: Uint8Array<ArrayBuffer>) =>
      coloursAt(file, ({ width, pixels }) => [0, width - 1, pixels.length - 1, pixels.length - width])
    const corners: number[][][] = []
    for (const encode of [asJpeg, asPng, asWebp]) {
      const stored = await encode(photo(192))
      for (let orientation = 1; orientation <= 8; orientation++) {
        const turned = withOrientation(stored, orientation)
        corners.push(await cornersOf(await compressImageForUpload(turned, 96, 95)), await cornersOf(turned))
      }
    }
    const sideways = withOrientation(await asJpeg(photo(1800)), 6)
    const sizeOf = async (file: Promise<Uint8Array>) => Object.values(await measureImage(await file))
    const sizes = [
      await sizeOf(Promise.resolve(sideways)),
      await sizeOf(compressImageForUpload(sideways, 1280, 80)),
      await sizeOf(compressImageForUpload(sideways, 256, 85, { square: true })),
      await sizeOf(pictures.prepareProofImage(sideways)),
      await sizeOf(pictures.prepareSquareIcon(sideways)),
    ]
    return { corners, sizes }
  })
  expect(sizes).toEqual([[900, 1800], [640, 1280], [256, 256], [800, 1600], [512, 512]])
  // Which stored corner stands at the top left, top right, bottom right and bottom left.
  const stored = [[250, 250], [170, 250], [170, 90], [250, 90]]
  const nearest = ([red = 0, green = 0]: number[]) =>
    stored.findIndex(([r = 0, g = 0]) => Math.abs(r - red) < 30 && Math.abs(g - green) < 30)
  const upright = ['0123', '1032', '2301', '3210', '0321', '3012', '2103', '1230'].flatMap((order) => [order, order])
  expect(corners.map((colours) => colours.map(nearest).join(''))).toEqual([...upright, ...upright, ...upright])
})

test('transparent parts become white in a photo and stay clean in an icon; the square is cut from the centre', async ({ page }) => {
  const { photo, icon, centre } = await page.evaluate(async () => {
    const { asPng, coloursAt, compressImageForUpload, drawPicture, prepareSquareIcon, rgb } = window.pictures
    const half = await asPng(drawPicture(1024, 1024, (x) => (x < 301 ? rgb(0, 0, 0, 0) : rgb(200, 100, 50))))
    const wide = await asPng(drawPicture(91, 40, (x) => (x >= 25 && x < 65 ? rgb(1, 2, 3) : rgb(255, 0, 0))))
    return {
      photo: await coloursAt(await compressImageForUpload(half, 1600, 90), () => [0]),
      icon: await coloursAt(await prepareSquareIcon(half), () => [100, 150, 200]),
      centre: await coloursAt(await prepareSquareIcon(wide), ({ pixels }) => [...pixels.keys()]),
    }
  })
  expect(photo).toEqual([[255, 255, 255, 255]])
  expect([icon[0], icon[2]]).toEqual([[0, 0, 0, 0], [200, 100, 50, 255]])
  const [red = 0, green = 0, blue = 0, alpha = 0] = icon[1] ?? []
  expect([red, green, blue].map((value, at) => Math.abs(value - [200, 100, 50][at]!) < 4)).toEqual([true, true, true])
  expect(alpha).toBeGreaterThan(60)
  expect(alpha).toBeLessThan(200)
  expect(centre).toEqual(Array(1600).fill([1, 2, 3, 255]))
})

test('a picture too large for the upload loses quality first, then size', async ({ page }) => {
  const results = await page.evaluate(async () => {
    const { asJpeg, drawPicture, drawPixels, encodeJpegUnderLimit } = window.pictures
    const noise = (x: number, y: number) => (Math.imul(x * 7919 + y * 104729 + 1, 2654435761) | 0xff000000) >>> 0
    const picture = drawPicture(40, 800, noise)
    const sizeAt = async (quality: number) => (await asJpeg(picture, quality)).length
    const under = async (limit: number, drawn = picture) => {
      const { bytes, width, height } = await encodeJpegUnderLimit(drawPixels(drawn), 82, limit)
      return { size: bytes.length, width, height }
    }
    return {
      lower: [await sizeAt(67), await sizeAt(52), await sizeAt(40)],
      found: [await under(await sizeAt(67)), await under(await sizeAt(52)), await under(await sizeAt(40))],
      smaller: await under(await sizeAt(40) - 1),
      smallest: await under(100),
      small: await under(100, drawPicture(320, 20, noise)),
    }
  })
  expect(results.found).toEqual(results.lower.map((size) => ({ size, width: 40, height: 800 })))
  expect(results.smaller).toMatchObject({ width: 30, height: 600 })
  expect(results.smallest).toMatchObject({ width: 13, height: 252 }) // 800, 600, 450, 337, 252
  expect(results.small).toMatchObject({ width: 320, height: 20 })
})

test('what is no picture is refused, and the next one is read', async ({ page }) => {
  const outcomes = await page.evaluate(async () => {
    const { asJpeg, asPng, cropIconFromScreenshot, drawPicture, measureImage, prepareProofImage, WHITE } = window.pictures
    const page = drawPicture(48, 80, () => WHITE)
    const files = [
      new Uint8Array(), new TextEncoder().encode('no picture at all'), (await asJpeg(page)).subarray(0, 30),
      (await asPng(page)).subarray(0, 60), await asPng(page),
    ]
    const outcomes: string[][] = []
    for (const file of files) {
      const jobs = [measureImage, prepareProofImage, cropIconFromScreenshot].map((job) => job(file))
      outcomes.push((await Promise.allSettled<unknown>(jobs)).map((job) => (job.status === 'fulfilled' ? 'read' : String(job.reason))))
    }
    return outcomes
  })
  const refused = ['ImageDecodeException: ImageDecodeException', 'ImageDecodeException: ImageDecodeException', 'IconCropException']
  expect(outcomes.slice(0, 4)).toEqual(Array(4).fill(refused.map((text) => expect.stringContaining(text))))
  expect(outcomes[4]).toEqual(['read', 'read', expect.stringContaining('notFound')])
})
