import type { Crop } from '../effects/AspectCroppedImage.tsx'

const env = import.meta.env as Record<string, string | undefined>
/** The host from which the image service delivers. */
const deliveryHost = env.VITE_IMAGE_HOST ?? 'res.cloudinary.com'

export interface CloudinaryCrop extends Crop {
  /** Of the picture before the crop. */
  source: string
}

const service = `https://${deliveryHost.replaceAll('.', String.raw`\.`)}/[^/]+/image`
const crop = 'c_crop,g_south,w_([\\d.]+),h_([\\d.]+)/'
const fetchForm = new RegExp(`^${service}/fetch/${crop}(https?://.*)$`, 's')
const uploadForm = new RegExp(`^(${service}/upload/)${crop}(v\\d+/.+)$`, 's')

/**
 * Reads the crop out of an address of the image service, so that the device can download the whole picture once and
 * cut it itself. Parts written with a point are shares of the picture, others are pixels; a mix is no crop.
 */
export function parseCloudinaryCrop(address: string): CloudinaryCrop | undefined {
  const fetched = fetchForm.exec(address)
  if (fetched) return cropOf(fetched[1], fetched[2], fetched[3])
  const uploaded = uploadForm.exec(address)
  return uploaded ? cropOf(uploaded[2], uploaded[3], `${uploaded[1]}${uploaded[4]}`) : undefined
}

function cropOf(widthText = '', heightText = '', source = ''): CloudinaryCrop | undefined {
  const width = Number(widthText)
  const height = Number(heightText)
  if (!(width > 0 && height > 0)) return undefined
  const isFraction = widthText.includes('.') && heightText.includes('.') && width <= 1 && height <= 1
  const isPixels = !widthText.includes('.') && !heightText.includes('.')
  return isFraction || isPixels ? { source, width, height, isFraction } : undefined
}
