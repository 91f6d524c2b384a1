/** Two or more parts, each beginning with a letter. */
const packageIdPattern = /^[a-zA-Z][a-zA-Z0-9_]*(\.[a-zA-Z][a-zA-Z0-9_]*)+$/

export const isPackageId = (text: string): boolean => packageIdPattern.test(text)

/** The store's public page of a package. */
export const storeDetailsUrl = (webHost: string, packageName: string): string =>
  `https://${webHost}/store/apps/details?id=${encodeURIComponent(packageName)}`

export interface StorePageRequest {
  packageName: string
  address: string
  headers: Record<string, string>
}

export interface StorePageAnswer {
  status: number
  html: string
}

/** Always the page that a phone in Vietnam gets, so that its title ends in a known way. */
export const storePageRequest = (detailsUrl: string, packageName: string): StorePageRequest => ({
  packageName,
  address: `${detailsUrl}&hl=vi&gl=VN`,
  headers: {
    'User-Agent': 'Mozilla/5.0 (Linux; Android 13) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0 Mobile Safari/537.36',
    'Accept-Language': 'vi,en',
  },
})
