import { atom } from 'jotai'
import { installStateProvider } from './appSources.ts'
import { cleanupListProvider } from './todayBundle.ts'

export interface CleanupBadge {
  count: number
  /** False when no app is left on the phone: only the server still counts them as installed. */
  stillInstalled: boolean
}

/** How many apps of others the user should remove. An app counts as installed until the phone says that it isn't. */
export const cleanupBadgeProvider = atom((get): CleanupBadge => {
  const apps = get(cleanupListProvider).data?.items.filter((app) => app.installedByMe && !app.isOwner) ?? []
  const installed = apps.filter((app) => get(installStateProvider(app.packageName)).data !== false)
  return installed.length > 0
    ? { count: installed.length, stillInstalled: true }
    : { count: apps.length, stillInstalled: false }
})
