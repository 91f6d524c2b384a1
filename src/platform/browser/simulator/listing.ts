import { observable } from '../../../core/observable.ts'
import { labelOf, renamePackage } from './state.ts'

/** What the store says about a package. */
export interface Listing {
  packageName: string
  label: string
  description: string
  /** None when the store page names no version. */
  release: { versionName: string; versionCode: number } | undefined
  icon: HTMLImageElement | undefined
}

export const backendUrl = (import.meta.env.VITE_BACKEND_URL as string | undefined) ?? 'http://localhost:54321'

/** The local backend asks the store in the browser's place, and has pages of its own for the demo apps. */
export const storePageOf = (packageName: string): string => `${backendUrl}/store/${encodeURIComponent(packageName)}`

export const listings = observable<Readonly<Record<string, Listing>>>({})

export const listingOf = (packageName: string): Listing => listings.get()[packageName] ?? {
  packageName,
  label: labelOf(packageName),
  description: 'A new app that looks for its first testers.',
  release: undefined,
  icon: undefined,
}

/** The local backend has a store page for the apps it knows; others show what their name tells. */
export async function loadListing(packageName: string): Promise<void> {
  try {
    const response = await fetch(storePageOf(packageName))
    if (!response.ok) return
    const page = new DOMParser().parseFromString(await response.text(), 'text/html')
    const meta = (name: string) =>
      page.querySelector(`meta[property="${name}"], meta[name="${name}"]`)?.getAttribute('content')?.trim() || undefined
    const plain = listingOf(packageName)
    const versionCode = Number(meta('version-code'))
    const iconAddress = meta('og:image')
    const icon = iconAddress === undefined ? undefined : await loadIcon(iconAddress)
    const label = meta('og:title')?.replace(/\s+[-–]\s+[^-–]*$/, '') ?? plain.label
    renamePackage(packageName, label)
    listings.set({
      ...listings.get(),
      [packageName]: {
        packageName,
        label,
        description: meta('og:description') ?? plain.description,
        release: versionCode > 0 ? { versionCode, versionName: meta('version-name') ?? String(versionCode) } : undefined,
        icon,
      },
    })
  } catch {
    // Without the backend the store still installs.
  }
}

async function loadIcon(address: string): Promise<HTMLImageElement | undefined> {
  const icon = new Image()
  // Otherwise the browser refuses to save a screenshot that shows it.
  icon.crossOrigin = 'anonymous'
  icon.src = address
  try {
    await icon.decode()
    return icon
  } catch {
    return undefined
  }
}
