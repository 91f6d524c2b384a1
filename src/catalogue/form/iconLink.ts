import { backendUrl } from '../../backend/config.ts'

/**
 * A picture that every phone may load. Besides secure links those count that a backend without a certificate gives out
 * itself, as one on the developer's own computer does, and pictures that the link itself holds.
 */
export const isIconLink = (link: string): boolean =>
  ['https://', `${backendUrl}/`, 'data:image/'].some((start) => link.startsWith(start))
