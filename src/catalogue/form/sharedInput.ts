import { wait } from '../../core/concurrency.ts'
import { isPackageId } from '../../core/storePage.ts'
import { playDetailsUrl } from '../../platform/device.ts'
import type { AppForm } from './appForm.ts'
import { fieldsOfCapture } from './appFormState.ts'
import { fillIconFromScreenshot } from './iconSteps.ts'
import { clearPendingCapture, type PendingCapture } from './pendingCapture.ts'
import { consumePendingShare, type PendingShare } from './pendingShare.ts'
import { extractPackageId } from './playListing.ts'
import { autofillOnResume, onStoreLinkChanged } from './storeLookup.ts'

/** Takes a share once, when it is meant for this form. Gives whether it did. */
export function applyPendingShare(form: AppForm, share: PendingShare | undefined): boolean {
  if (share === undefined || !form.isOpen) return false
  followAwaitedIcon(form, share)
  const { capture, packageName, title } = share
  // Texts and pictures only fill the form of a new app, a restored form only its own.
  if (share.consumed || capture?.appId !== form.appId) return false
  consumePendingShare(form.scope, share)
  if (capture) restorePendingCapture(form, capture)
  else if (packageName !== undefined && isPackageId(packageName)) {
    if (title !== undefined) form.change({ name: title.trim() })
    if (extractPackageId(form.state.get().link) !== packageName) onStoreLinkChanged(form, playDetailsUrl(packageName))
  }
  if (share.iconUpload) {
    form.awaitedShare = share.id
    form.change({ iconWork: 'share' })
    form.screen.tell('Đang tải icon lên…', 'Uploading icon…')
  } else if (!receiveIcon(form, share) && capture) {
    form.screen.tell(
      'Đã khôi phục form. Chọn ảnh vừa chụp Play Store.', 'Form restored. Pick the Play Store screenshot you just took.',
    )
    void pickScreenshotAfterReturn(form)
  }
  return true
}

/** The picture of a share that this form has taken comes later than its text. */
function followAwaitedIcon(form: AppForm, share: PendingShare): void {
  if (form.awaitedShare === undefined || (share.id === form.awaitedShare && share.iconUpload)) return
  const isHere = share.id === form.awaitedShare
  form.awaitedShare = undefined
  form.change({ iconWork: undefined })
  if (isHere) receiveIcon(form, share)
}

function receiveIcon(form: AppForm, { iconUrl, iconSource, iconError }: PendingShare): boolean {
  if (iconError !== undefined) {
    form.screen.tellFailure(iconError)
    return true
  }
  if (iconUrl === undefined) return false
  const isScreenshot = iconSource === 'screenshot'
  form.change({ iconLink: iconUrl, ...(isScreenshot && { screenshotIconLink: iconUrl }) })
  if (isScreenshot) form.screen.tell('Đã cắt icon từ ảnh chụp (icon tạm)', 'Icon cropped from the screenshot (temporary icon)')
  else form.screen.tell('Đã nhận icon từ Chia sẻ', 'Icon received via Share')
  return true
}

/** The form that the owner had left for the store when the system ended the application. */
function restorePendingCapture(form: AppForm, capture: PendingCapture): void {
  const isNewSearch = form.appId === undefined && form.state.get().lookupState === 'idle'
  form.change({ ...fieldsOfCapture(capture), ...(isNewSearch && { lookupState: 'notPublic' }) })
}

const shortestTrip = 3_000
/** A share that brings the owner back arrives a little after the return itself. */
const shareDelay = 300

/** The application is in front again. */
export async function onAppFormResumed(form: AppForm): Promise<void> {
  const started = form.captureTripStarted
  if (started === undefined) return autofillOnResume(form)
  form.captureTripStarted = undefined
  void clearPendingCapture()
  if (Date.now() - started >= shortestTrip) await pickScreenshotAfterReturn(form)
}

async function pickScreenshotAfterReturn(form: AppForm): Promise<void> {
  await wait(shareDelay)
  if (!form.isOpen || form.state.get().iconWork) return
  const canOpenGallery = navigator.userActivation?.isActive ?? false
  if (canOpenGallery || await form.screen.askToPickScreenshot()) await fillIconFromScreenshot(form)
}
