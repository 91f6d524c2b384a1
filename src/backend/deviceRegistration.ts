/*
 * Reads what the phone tells of itself, judges whether it is an emulator and reports the result to
 * the backend for full members. Readers of the source get the device even when the report fails. A
 * daily marker, keyed by the user and the reported values, spares a repeat of the same report on
 * one quota day.
 */
import { phone } from '#phone'
import { logFailure } from '../core/backendErrors.ts'
import { readAndroidId } from '../platform/device.ts'
import type { BuildInfo } from '../platform/phone.ts'
import { callProcedure } from './client.ts'
import { isDailyMarkerSet, writeDailyMarker } from './dailyMarker.ts'
import { source } from './source.ts'

/** The community allows one account a phone and lets emulators only look, so the server wants to know the device. */
export interface DeviceRegistration {
  deviceId: string
  isEmulator: boolean
  model: string
}

function looksLikeEmulator(build: Omit<BuildInfo, 'isPhysicalDevice' | 'sdkLevel'>): boolean {
  const has = (field: keyof typeof build, ...parts: string[]) =>
    parts.some((part) => build[field].toLowerCase().includes(part))
  const startsGeneric = (field: keyof typeof build) => build[field].toLowerCase().startsWith('generic')
  // Compared in lower case, and one hit is enough, except that a generic brand counts only
  // together with a generic device. A model such as "sdk_gphone64" matches through 'sdk_gphone'.
  return startsGeneric('fingerprint') || has('fingerprint', 'unknown', 'emulator') ||
    has('model', 'google_sdk', 'emulator', 'android sdk built for', 'sdk_gphone') ||
    has('product', 'sdk', 'vbox', 'emulator') ||
    has('hardware', 'goldfish', 'ranchu', 'vbox') ||
    (startsGeneric('brand') && startsGeneric('device'))
}

/** None when the device doesn't tell. */
async function readDeviceRegistration(): Promise<DeviceRegistration | undefined> {
  try {
    const build = await phone.buildInfo()
    const deviceId = await readAndroidId()
    // Without an id there is nothing to register, so an empty one ends like a failed read.
    if (!deviceId) return undefined
    return {
      deviceId,
      isEmulator: looksLikeEmulator(build) || !build.isPhysicalDevice,
      model: `${build.manufacturer} ${build.model} (Android ${build.release})`.trim(),
    }
  } catch (error) {
    logFailure('DeviceInfoService', error)
    return undefined
  }
}

/** Registers the device of a full member once a quota day; a failure never reaches whoever asks. */
export const deviceRegistrationProvider = source<DeviceRegistration | undefined>({
  name: 'register_device',
  lifetime: 'scope',
  async fetch({ user }) {
    if (!user || user.isAnonymous) return undefined
    const device = await readDeviceRegistration()
    if (!device) return undefined
    // Any changed part makes a new signature. The model text holds the Android release, so an
    // update from 14 to 15 registers again on the same day.
    const signature = [user.userId, device.deviceId, device.isEmulator, device.model].join('|')
    if (!(await isDailyMarkerSet('register_device', signature))) {
      try {
        await callProcedure('register_device', {
          p_device_id: device.deviceId, p_is_emulator: device.isEmulator, p_model: device.model,
        })
        // Written only after the call succeeded: a failed one leaves no marker, and the next fetch
        // tries again.
        await writeDailyMarker('register_device', signature)
      } catch (error) {
        logFailure('register_device', error)
      }
    }
    return device
  },
})
