import { runPictureJob } from '../platform/pictures/pool.ts'

/**
 * Cuts the icon out of a screenshot of the app's store page: a PNG of 512 x 512 pixels with round corners.
 * Throws `IconCropException`, and nothing else for a picture without a usable icon.
 */
export const cropIconFromScreenshot = (screenshot: Uint8Array): Promise<Uint8Array<ArrayBuffer>> =>
  runPictureJob('cutStoreIcon', screenshot)
