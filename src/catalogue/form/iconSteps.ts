/*
 * Puts an icon into the form from a gallery picture, either cut out of a store page screenshot or
 * prepared from the picture itself. Both ways go through one guarded run that marks iconWork in
 * the form's state while the picture is worked on, then upload the result and write its link to
 * the form. A screenshot that the owner turns down leads back to the store for another.
 */
import { phone } from '#phone'
import { prepareSquareIcon } from '../../backend/compression.ts'
import { uploadAppIcon } from '../../backend/uploads.ts'
import { openPlayStore } from '../../platform/device.ts'
import { cropIconFromScreenshot } from '../iconCrop.ts'
import type { AppForm } from './appForm.ts'
import { type AppFormState, pendingCaptureFromForm } from './appFormState.ts'
import { savePendingCapture } from './pendingCapture.ts'
import { requirePackage } from './storeLookup.ts'

/** Sends the owner to the app's store page, which shows the icon of an app in closed testing. */
export async function openStoreForCapture(form: AppForm): Promise<void> {
  const packageName = requirePackage(form)
  if (packageName === undefined) return
  const isOpened = await openPlayStore(packageName)
  if (!form.isOpen) return
  if (!isOpened) return form.screen.tell('Không mở được Play Store', 'Could not open the Play Store', { error: true })
  // Set only once the store has opened: it makes the clean-up in startAppForm clear the stored
  // capture when the form closes.
  form.captureTripStarted = Date.now()
  await savePendingCapture(pendingCaptureFromForm(form.appId, form.state.get()))
  form.screen.tell(
    'Khi Play hiện tên + icon app: chụp màn hình (nút nguồn + giảm âm) rồi quay lại app này.',
    'When Play shows the app name + icon: take a screenshot (power + volume down), then come back to this app.',
  )
}

type Picture = Uint8Array<ArrayBuffer>

/** Lets the owner pick a picture and makes an icon of it. One at a time; a failure is shown and changes nothing. */
async function pickIcon(
  form: AppForm, iconWork: AppFormState['iconWork'], makeIcon: (picture: Picture) => Promise<void>,
): Promise<void> {
  if (form.state.get().iconWork || !form.isOpen) return
  try {
    const [picked] = await phone.pickPictures({ source: 'gallery' })
    // Asked again because iconWork stays unset while the gallery is open, so a shared icon may
    // have begun meanwhile.
    if (!picked || !form.isOpen || form.state.get().iconWork) return
    form.change({ iconWork })
    await makeIcon(picked.bytes)
  } catch (error) {
    form.screen.tellFailure(error)
  } finally {
    // Compared first, so that a 'share' begun while the gallery was open keeps its mark.
    if (form.state.get().iconWork === iconWork) form.change({ iconWork: undefined })
  }
}

/** The icon is cut out of a screenshot of the app's store page. */
export async function fillIconFromScreenshot(form: AppForm): Promise<void> {
  let isRetaken = false
  await pickIcon(form, 'screenshot', async (screenshot) => {
    const icon = await cropIconFromScreenshot(screenshot)
    const isWanted = form.isOpen ? await form.screen.confirmCroppedIcon(icon) : undefined
    isRetaken = isWanted === false
    if (isWanted !== true || !form.isOpen) return
    const { url } = await uploadAppIcon(icon)
    // Equal links make isScreenshotIcon true, so a save sends 'screenshot'; automaticIconLink lets
    // a later lookup replace the icon.
    form.change({ iconLink: url, automaticIconLink: url, screenshotIconLink: url })
    form.screen.tell('Đã điền icon tạm từ ảnh chụp', 'Temporary icon filled from the screenshot')
  })
  // Runs after pickIcon has ended, when iconWork no longer blocks the next pick.
  if (isRetaken && form.isOpen) await openStoreForCapture(form)
}

export const uploadIconFromPhone = (form: AppForm): Promise<void> =>
  pickIcon(form, 'phone', async (picture) => {
    const { url } = await uploadAppIcon(await prepareSquareIcon(picture))
    // With no automaticIconLink, applyLookupAutofill leaves this icon alone.
    form.change({ iconLink: url, automaticIconLink: undefined, screenshotIconLink: undefined })
    form.screen.tell('Đã tải icon lên', 'Icon uploaded')
  })
