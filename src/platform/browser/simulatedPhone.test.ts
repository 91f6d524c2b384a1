/*
 * Plays both sides of the browser's phone: the tests act as its user through the simulator's hook
 * and picker, and check through `phone` what the application gets to know. Both sides work on the
 * same module state, which outlives a single test and is therefore reset before each. The last
 * test stands apart: it writes EXIF fields into a picture and reads them back with a separate
 * library.
 */
import ExifReader from 'exifreader'
import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from './phone.ts'
import { withExif } from './simulator/exif.ts'
import { simulatedPhone } from './simulator/hook.ts'
import { answerPicker } from './simulator/picker.ts'
import { screen } from './simulator/state.ts'

const notes = { package: 'com.example.notes' }

// Replacing the phone removes installed packages; going back closes a screen that the test before
// may have left open.
beforeEach(() => {
  simulatedPhone.replace()
  simulatedPhone.back()
})

test('an app is installed, launched, updated and removed; meanwhile the application is in the background', async () => {
  const foreground: boolean[] = []
  const stop = phone.onForegroundChange((isForeground) => foreground.push(isForeground))
  expect(await phone.callDevice('isInstalled', notes)).toBe(false)
  expect(await phone.callDevice('launchApp', notes)).toBe(false)
  expect(await phone.callDevice('uninstallApp', notes)).toBe(false)
  // A refused launch or removal must not open a screen, so the application never left the
  // foreground.
  expect(foreground).toEqual([])

  simulatedPhone.install(notes.package, 4)
  expect(await phone.callDevice('launchApp', notes)).toBe(true)
  expect(phone.isForeground()).toBe(false)
  simulatedPhone.back()
  // Exactly one change for leaving and one for coming back.
  expect(foreground).toEqual([false, true])

  // Without a version the installed 4 goes up by one, hence the 5 below.
  simulatedPhone.install(notes.package)
  expect(await phone.callDevice('installedVersion', notes)).toMatchObject({ versionCode: 5, lastUpdateTime: expect.any(Number) })
  simulatedPhone.uninstall(notes.package)
  expect(await phone.callDevice('isInstalled', notes)).toBe(false)
  stop()
})

test('another phone has another identifier and nothing installed', async () => {
  simulatedPhone.install(notes.package)
  const before = await phone.callDevice('androidId')
  expect(before).toMatch(/^[0-9a-f]{16}$/)
  // Asking again must not draw a new identifier; only replacing the phone does.
  expect(await phone.callDevice('androidId')).toBe(before)
  simulatedPhone.replace()
  expect(await phone.callDevice('androidId')).not.toBe(before)
  expect(await phone.callDevice('isInstalled', notes)).toBe(false)
})

test('store links open the store of the phone', async () => {
  // Returning null plays a browser that blocks the tab. That is why the ordinary address at the
  // end gives false, while store links must not get as far as `window.open`.
  const openTab = vi.spyOn(window, 'open').mockReturnValue(null)
  for (const link of ['market://details?id=com.example.notes', 'https://shop.example/store/apps/details?id=com.example.notes&hl=vi']) {
    // Closes the store from the round before, so that the second link has to open it by itself.
    simulatedPhone.back()
    expect(await phone.openExternally(link)).toBe(true)
    expect(screen.get()).toEqual({ kind: 'store', packageName: 'com.example.notes' })
  }
  expect(openTab).not.toHaveBeenCalled()
  expect(await phone.openExternally('https://example.com/')).toBe(false)
})

test('the picker answers with what was chosen, and with nothing when it is left', async () => {
  // Not awaited yet: the promise stays pending until the picker is answered.
  const chosen = phone.pickPictures({ source: 'gallery' })
  expect(phone.isForeground()).toBe(false)
  answerPicker([{ name: 'a.jpg', bytes: new Uint8Array([1]) }])
  expect(await chosen).toHaveLength(1)
  expect(phone.isForeground()).toBe(true)

  const left = phone.pickPictures({ source: 'camera' })
  simulatedPhone.back()
  // Leaving the picker is no error: the promise resolves to an empty list.
  expect(await left).toEqual([])
})

test('a share reaches a running application, or waits for its start', async () => {
  simulatedPhone.share({ text: 'early' })
  expect(await phone.callDevice('takeSharedText')).toEqual({ text: 'early' })
  // Taking a share removes it, so it can't be handled twice.
  expect(await phone.callDevice('takeSharedText')).toBeUndefined()

  const received: unknown[] = []
  const stop = phone.onSharedText((share) => received.push(share))
  simulatedPhone.share({ text: 'later' })
  stop()
  expect(received).toEqual([{ text: 'later' }])
  // What a listener received must not wait for `takeSharedText` as well.
  expect(await phone.callDevice('takeSharedText')).toBeUndefined()
})

test('pictures carry the EXIF fields that reports are checked by', () => {
  const emptyJpeg = new Uint8Array([0xff, 0xd8, 0xff, 0xd9])
  // Months count from 0, so 4 is May and the text below says 05.
  const takenAt = new Date(2026, 4, 1, 14, 3, 22)
  const plain = ExifReader.load(withExif(emptyJpeg, { takenAt, software: 'S1' }).buffer)
  expect(plain.DateTimeOriginal?.description).toBe('2026:05:01 14:03:22')
  // Without `changedAt` both dates are the time of taking.
  expect(plain.DateTime?.description).toBe('2026:05:01 14:03:22')
  expect(plain.Software?.description).toBe('S1')

  const edited = ExifReader.load(
    withExif(emptyJpeg, { takenAt, changedAt: new Date(2026, 4, 1, 15, 0, 0), software: 'Photo Editor 3.1' }).buffer)
  // A later change moves only `DateTime`; `DateTimeOriginal` keeps the time of taking, so the two
  // differ in an edited picture.
  expect(edited.DateTime?.description).toBe('2026:05:01 15:00:00')
  expect(edited.DateTimeOriginal?.description).toBe('2026:05:01 14:03:22')
  expect(edited.Software?.description).toBe('Photo Editor 3.1')
})
