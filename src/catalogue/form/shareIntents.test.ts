/*
 * Runs startShareIntents against a simulated phone and looks at two results: the paths it opened
 * and the share held in the scope. Measuring, cropping, shrinking and uploading are mocked, so the
 * tests decide what size a picture has and how each step ends. The store link parsing and the
 * pending share are the real ones. As forms open in an animation frame, the tests wait some frames
 * before they look at the paths.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { phone } from '#phone'
import { measureImage, prepareSquareIcon } from '../../backend/compression.ts'
import { createScope, type Scope } from '../../backend/scope.ts'
import { signedInUser } from '../../backend/session.ts'
import { uploadAppIcon } from '../../backend/uploads.ts'
import { IconCropException } from '../../core/appErrors.ts'
import { openPreferences } from '../../platform/preferences.ts'
import { cropIconFromScreenshot } from '../iconCrop.ts'
import { consumePendingShare, pendingShareProvider } from './pendingShare.ts'
import { startShareIntents } from './shareIntents.ts'

vi.mock('../../backend/uploads.ts')
vi.mock('../../backend/compression.ts')
vi.mock('../iconCrop.ts')

const member = { userId: 'u1', isAnonymous: false }
/**
 * Recognising the format isn't mocked, so these bytes must pass as an image. Otherwise the "kept"
 * pictures would go through prepareSquareIcon.
 */
const png = Uint8Array.from([0x89, 0x50, 0x4e, 0x47, 0, 0, 0, 0])
const link = (name: string) => `https://play.google.com/store/apps/details?id=com.example.${name}`
const share = (payload: object) => window.simulatedPhone?.share(payload)
/**
 * One frame is what openForm waits for; the others leave time for the promises that run before it.
 */
const frames = async () => { for (const _ of [1, 2, 3]) await new Promise((resolve) => requestAnimationFrame(resolve)) }

let scope: Scope
let opened: string[]
let stop: () => void
const start = () => { stop = startShareIntents(scope, (path) => opened.push(path)) }
const held = () => scope.get(pendingShareProvider)

beforeEach(() => {
  // The user lives outside the scope and outlasts a test, so it is set again here after the test
  // that signs out.
  signedInUser.set(member)
  scope = createScope()
  opened = []
  vi.mocked(measureImage).mockResolvedValue({ width: 512, height: 512 })
  vi.mocked(uploadAppIcon).mockResolvedValue({ key: 'k', url: 'https://icons.example/1.png' })
  vi.mocked(cropIconFromScreenshot).mockResolvedValue(png)
  vi.mocked(prepareSquareIcon).mockResolvedValue(png)
})

afterEach(() => {
  stop()
  scope.close()
  // Clears the recorded calls, which the tests count from zero. The answers are given again in
  // beforeEach.
  vi.clearAllMocks()
})

test('a shared store page opens the form, unless an open one has taken it', async () => {
  start()
  await frames()
  share({ text: 'nothing of use' })
  share({ text: `"Anna" ${link('a')}` })
  await frames()
  expect(opened).toEqual(['/apps/new'])
  expect(held()).toMatchObject({ packageName: 'com.example.a', title: 'Anna', consumed: false })
  share({ text: link('b') })
  // Takes the share before the frame comes, as an open form would. The callback then finds it
  // consumed and opens nothing, so the list still has one path.
  consumePendingShare(scope, held()!)
  await frames()
  expect(opened).toEqual(['/apps/new'])
})

test('what is shared while signed out waits for a session, the upload of its picture too', async () => {
  signedInUser.set(undefined)
  start()
  await frames()
  share({ image: png, text: link('a') })
  await frames()
  expect(opened).toEqual([])
  // Measuring the picture needs no session, so it may already be done; the upload has to wait for
  // the member.
  expect(uploadAppIcon).not.toHaveBeenCalled()
  signedInUser.set(member)
  await vi.waitFor(() => expect(held()).toMatchObject({ iconUrl: 'https://icons.example/1.png', iconSource: 'user' }))
  await frames()
  expect(opened).toEqual(['/apps/new'])
})

test('a form left for the store comes back with the picture that was shared meanwhile, and only when it is fresh', async () => {
  const preferences = await openPreferences()
  const leave = (minutesAgo: number) => preferences.set('pending_play_capture', {
    app_id: 'id1', package: 'com.example.a', name: 'Half', saved_at: new Date(Date.now() - minutesAgo * 60_000).toISOString(),
  })
  // 14 minutes is still fresh and 16, further down, is too old, so the limit lies between them.
  await leave(14)
  // The picture comes as the share that started the application. It is handled before the capture
  // is restored, and both end in one share.
  vi.spyOn(phone, 'callDevice').mockResolvedValueOnce({ image: png })
  start()
  await vi.waitFor(() => expect(held()?.iconUrl).toBeDefined())
  await frames()
  expect(held()?.capture).toMatchObject({ appId: 'id1', name: 'Half', playUrl: '' })
  expect(opened).toEqual(['/apps/id1/edit'])
  expect(preferences.get('pending_play_capture')).toBeUndefined()
  consumePendingShare(scope, held()!)
  expect(held()?.capture).toBeUndefined()

  stop()
  await leave(16)
  start()
  await frames()
  expect(opened).toHaveLength(1)
  // A form that is too old is removed as well, not just ignored.
  expect(preferences.get('pending_play_capture')).toBeUndefined()
})

// The sides are compared as longer to shorter: 2400 / 1080 is about 2.2 and counts as a screenshot
// either way round. 480 x 960 has a fitting ratio of 2 but is under 1000 pixels long, and 700 x
// 2100 is too slender with 3. The last row is over the size limit of 2,097,152 bytes.
test.each([
  ['cut', 1080, 2400, png.length, 'screenshot'],
  ['cut', 2400, 1080, png.length, 'screenshot'],
  ['kept', 1024, 1024, png.length, 'user'],
  ['kept', 480, 960, png.length, 'user'],
  ['kept', 700, 2100, png.length, 'user'],
  ['made smaller', 3000, 3000, 3_000_000, 'user'],
])('a picture is %s when it has %i x %i pixels', async (treatment, width, height, size, iconSource) => {
  vi.mocked(measureImage).mockResolvedValue({ width, height })
  start()
  await frames()
  const image = new Uint8Array(size)
  // The known bytes go to the front and zeros fill the rest, so the format is still recognised at
  // any size.
  image.set(png)
  share({ image })
  await vi.waitFor(() => expect(held()?.iconSource).toBe(iconSource))
  expect(cropIconFromScreenshot).toHaveBeenCalledTimes(treatment === 'cut' ? 1 : 0)
  expect(prepareSquareIcon).toHaveBeenCalledTimes(treatment === 'made smaller' ? 1 : 0)
})

test('a picture without an icon leaves its reason; nothing reaches a scope that has ended', async () => {
  const reason = new IconCropException('notFound')
  vi.mocked(measureImage).mockResolvedValue({ width: 1080, height: 2400 })
  vi.mocked(cropIconFromScreenshot).mockRejectedValue(reason)
  start()
  await frames()
  share({ image: png })
  await vi.waitFor(() => expect(held()?.iconError).toBe(reason))
  await frames()
  const before = held()
  // The waiting share has no package name yet, so the link is added to it and the id stays.
  // Stopping before the next frame keeps the form from opening a second time, and the link to "c"
  // is not taken at all.
  share({ text: link('b') })
  stop()
  share({ text: link('c') })
  await frames()
  expect(opened).toHaveLength(1)
  expect(held()).toMatchObject({ id: before?.id, packageName: 'com.example.b' })
})
