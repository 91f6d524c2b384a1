import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '#phone'
import {
  isOpenableLink, isPackageInstalled, isPhoneSoundOn, launchInstalledApp, lookupInstalledApp, openAppDetailsPage,
  openExternalLink, openPlayStore, readAndroidId, readInstalledVersion, requestOpenChrome, requestUninstallApp,
  saveImageToGallery, takeSharedText,
} from './device.ts'

const callDevice = vi.spyOn(phone, 'callDevice')
const openExternally = vi.spyOn(phone, 'openExternally')
const log = vi.spyOn(console, 'debug').mockImplementation(() => {})

beforeEach(() => {
  for (const spy of [callDevice, openExternally, log]) spy.mockClear()
  openExternally.mockResolvedValue(true)
})

const bytes = new Uint8Array([1])

test.each([
  ['isInstalled', () => isPackageInstalled('a.b'), undefined, undefined],
  ['installedVersion', () => readInstalledVersion('a.b'), undefined, undefined],
  ['InstalledAppLookup', () => lookupInstalledApp('a.b'), undefined, undefined],
  ['launchApp', () => launchInstalledApp('a.b'), false, false],
  ['uninstallApp', () => requestUninstallApp('a.b'), false, false],
  ['openAppDetails', () => openAppDetailsPage('a.b'), false, false],
  ['openChrome', () => requestOpenChrome(), false, false],
  ['saveImage', () => saveImageToGallery(bytes, 'qr.png'), false, false],
  ['phoneSoundOn', () => isPhoneSoundOn(), true, true],
  ['DeviceInfoService', () => readAndroidId(), undefined, undefined],
  ['share intent initial', () => takeSharedText(), undefined, undefined],
])('%s: a failure is logged, and a missing answer counts like one', async (operation, ask, onFailure, onNoAnswer) => {
  callDevice.mockRejectedValueOnce(new Error('no host'))
  expect(await ask()).toBe(onFailure)
  expect(log).toHaveBeenCalledWith(`${operation} lỗi: no host`)
  callDevice.mockResolvedValueOnce(null)
  expect(await ask()).toBe(onNoAnswer)
})

test('no question is asked about an empty package name', async () => {
  expect(await Promise.all([isPackageInstalled(''), readInstalledVersion('')])).toEqual([undefined, undefined])
  expect(await Promise.all([requestUninstallApp(''), openAppDetailsPage(''), openPlayStore('')])).toEqual([false, false, false])
  expect(callDevice).not.toHaveBeenCalled()
})

test('the installed version is read leniently', async () => {
  callDevice.mockResolvedValueOnce({ versionName: ' 1.2 ', versionCode: 7.9, lastUpdateTime: 1_700_000_000_000 })
  expect(await readInstalledVersion('a.b')).toEqual({ versionName: '1.2', versionCode: 7, lastUpdateTime: new Date(1_700_000_000_000) })
  callDevice.mockResolvedValueOnce({ versionCode: 0, lastUpdateTime: 0 })
  expect(await readInstalledVersion('a.b')).toEqual({ versionName: undefined, versionCode: 0, lastUpdateTime: undefined })
})

test('an installed app counts only with a label and an icon', async () => {
  callDevice.mockResolvedValueOnce({ label: ' Notes ', icon: bytes })
  expect(await lookupInstalledApp('a.b')).toEqual({ label: 'Notes', icon: bytes })
  callDevice.mockResolvedValueOnce({ label: '  ', icon: bytes })
  expect(await lookupInstalledApp('a.b')).toBeUndefined()
  callDevice.mockResolvedValueOnce({ label: 'Notes', icon: new Uint8Array() })
  expect(await lookupInstalledApp('a.b')).toBeUndefined()
})

test('the store opens by the host, else by its link, else on the web', async () => {
  callDevice.mockResolvedValueOnce(true)
  expect(await openPlayStore('a.b')).toBe(true)
  expect(openExternally).not.toHaveBeenCalled()

  callDevice.mockResolvedValueOnce(false)
  openExternally.mockRejectedValueOnce(new Error('no store')).mockResolvedValueOnce(false)
  expect(await openPlayStore('a.b')).toBe(false)
  expect(openExternally.mock.calls.map(([address]) => address)).toEqual([
    'market://details?id=a.b', expect.stringMatching(/^https:\/\/[^/]+\/store\/apps\/details\?id=a\.b$/),
  ])
})

test.each([
  ['https://example.com/a', true],
  [' http://example.com ', true],
  ['MARKET://details?id=a.b', true],
  ['javascript:alert(1)', false],
  ['java\nscript:alert(1)', false],
  ['data:text/html,x', false],
  ['intent://x#Intent;end', false],
  ['file:///etc/passwd', false],
  ['quorvel://app/1', false],
  ['/relative', false],
  ['', false],
])('%j may be opened: %s', async (link, isOpenable) => {
  expect(isOpenableLink(link)).toBe(isOpenable)
  expect(await openExternalLink(link)).toBe(isOpenable)
  expect(openExternally).toHaveBeenCalledTimes(isOpenable ? 1 : 0)
})
