import { versionAtLeast, versionDigitGroups } from '../../core/formats.ts'
import type { ReleaseUpdateState } from '../../core/kinds.ts'
import { type InstalledAppVersion, isPackageInstalled, readInstalledVersion } from '../../platform/device.ts'

export interface ReleaseUpdateCheck {
  state: ReleaseUpdateState
  /** What the phone says about the installed app. */
  installed: InstalledAppVersion | undefined
}

const announcedLate = 10 * 60_000

/**
 * Whether an installed version is the announced release. Owners name releases freely, so one sign is enough:
 * a version as high as the announced one, or an update since the announcement.
 */
export function releaseUpdateStateOf(
  { versionName, versionCode, lastUpdateTime }: InstalledAppVersion, version: string | undefined, releasedAt: Date | undefined,
): ReleaseUpdateState {
  const announced = versionDigitGroups(version)
  const installed = versionDigitGroups(versionName)
  const signs: boolean[] = []
  const [single] = announced
  if (announced.length === 1 && single !== undefined) {
    if (versionCode !== undefined) signs.push(versionCode >= single)
    if (installed.length === 1) signs.push((installed[0] ?? 0) >= single)
  }
  if (announced.length > 1 && installed.length > 0) signs.push(versionAtLeast(installed, announced))
  if (lastUpdateTime && releasedAt) signs.push(lastUpdateTime.getTime() > releasedAt.getTime() - announcedLate)
  if (signs.length === 0) return 'unknown'
  return signs.includes(true) ? 'updated' : 'outdated'
}

export async function checkReleaseUpdate(
  version: string | undefined, packageName: string, releasedAt: Date | undefined,
): Promise<ReleaseUpdateCheck> {
  const installed = await readInstalledVersion(packageName)
  if (installed) return { state: releaseUpdateStateOf(installed, version, releasedAt), installed }
  return { state: (await isPackageInstalled(packageName)) === false ? 'notInstalled' : 'unknown', installed }
}
