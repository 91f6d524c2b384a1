import { measurePicture } from './canvas.ts'
import { compressPicture } from './compress.ts'
import { summarizeExif } from './exif.ts'
import { fingerprintScreenshot } from './fingerprint.ts'
import { readQrCodes } from './qrCodes.ts'
import { cutSquareIcon } from './squareIcon.ts'
import { cutStoreIcon } from './storeIcon.ts'

/** All that workers do with pictures: each job takes a file and, some, options. */
export const pictureJobs = {
  compressPicture,
  cutSquareIcon,
  cutStoreIcon,
  fingerprintScreenshot,
  measurePicture,
  readQrCodes,
  summarizeExif,
}

export type PictureJobs = typeof pictureJobs
