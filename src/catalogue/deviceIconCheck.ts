import type { AppListing } from '../records/appListing.ts'

/** Apps whose icon was already looked for on this phone since the application started. */
export const iconSyncTriedApps = new Set<string>()

export const iconNeedsReplacing = ({ iconUrl, iconSource }: Pick<AppListing, 'iconUrl' | 'iconSource'>): boolean =>
  iconUrl === undefined || iconSource === 'screenshot'

/** An app without a name of its own shows its package name. */
export function nameNeedsReplacing({ name, packageName }: Pick<AppListing, 'name' | 'packageName'>): boolean {
  const shown = name.trim().toLowerCase()
  return shown === '' || shown === packageName.trim().toLowerCase()
}

/** Whether this phone, which has the app, may know a better icon or name than the server. */
export const needsDeviceIconSync = (app: AppListing): boolean =>
  (iconNeedsReplacing(app) || nameNeedsReplacing(app)) && (app.installedByMe || app.isOwner) && !iconSyncTriedApps.has(app.id)
