import { useEffect } from 'react'
import { callProcedure } from '../backend/client.ts'
import { refreshSections } from '../backend/refresh.ts'
import { type Scope, useScope } from '../backend/scope.ts'
import { isGuestProvider } from '../backend/session.ts'
import { uploadAppIcon } from '../backend/uploads.ts'
import { logFailure } from '../core/backendErrors.ts'
import { trimToNull } from '../core/formats.ts'
import { asObject, flagOf } from '../core/json.ts'
import { lookupInstalledApp } from '../platform/device.ts'
import type { AppListing } from '../records/appListing.ts'
import { iconNeedsReplacing, iconSyncTriedApps, needsDeviceIconSync } from './deviceIconCheck.ts'

const setAppIconFromDevice = async (appId: string, iconUrl: string | undefined, name: string): Promise<boolean> =>
  flagOf(asObject(await callProcedure('set_app_icon_from_device', {
    p_app: appId, p_icon_url: trimToNull(iconUrl), p_name: trimToNull(name),
  })), 'updated')

/** Gives the server this phone's icon and name of the app. True when it took one of them. */
async function syncAppIconFromDevice(app: AppListing): Promise<boolean> {
  if (!needsDeviceIconSync(app)) return false
  try {
    const installed = await lookupInstalledApp(app.packageName)
    if (!installed || iconSyncTriedApps.has(app.id)) return false
    iconSyncTriedApps.add(app.id)
    const icon = iconNeedsReplacing(app) ? await uploadAppIcon(installed.icon) : undefined
    return await setAppIconFromDevice(app.id, icon?.url, installed.label)
  } catch (error) {
    logFailure(`DeviceIconSync ${app.packageName}`, error)
    return false
  }
}

async function syncIconOnAppLoad(scope: Scope, app: AppListing): Promise<void> {
  if (!scope.get(isGuestProvider) && await syncAppIconFromDevice(app)) refreshSections(scope, ['today'], app.id)
}

/** For the page of an app: members who have the app bring the icon and name that its owner couldn't give. */
export function useDeviceIconSync(app: AppListing | undefined): void {
  const scope = useScope()
  useEffect(() => { if (app) void syncIconOnAppLoad(scope, app) }, [app, scope])
}
