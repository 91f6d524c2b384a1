/*
 * Turns shares from the phone, and a form saved before the application ended, into one pending
 * share and opens the form for it. Both go through add, which stores the addition, marks a form as
 * wanted and asks for it to be opened. A picture is announced first and gets its icon later,
 * through finishIconUpload. Without a session, the wanted form and prepared uploads wait, and the
 * subscription to signedInUser sets them going.
 */
import { phone } from '#phone'
import { measureImage, prepareSquareIcon } from '../../backend/compression.ts'
import type { Scope } from '../../backend/scope.ts'
import { signedInUser } from '../../backend/session.ts'
import { uploadAppIcon } from '../../backend/uploads.ts'
import { logFailure } from '../../core/backendErrors.ts'
import { isObject } from '../../core/json.ts'
import { takeSharedText } from '../../platform/device.ts'
import type { Unsubscribe } from '../../platform/phone.ts'
import { sniffImageMimeType } from '../../platform/pictures/sniff.ts'
import { appEditPath } from '../../records/appRules.ts'
import { cropIconFromScreenshot } from '../iconCrop.ts'
import { clearPendingCapture, loadPendingCapture } from './pendingCapture.ts'
import { finishIconUpload, pendingShareProvider, updatePendingShare } from './pendingShare.ts'
import { parseSharedPlayListing } from './playListing.ts'

type Bytes = Uint8Array<ArrayBuffer>

/**
 * Takes what members share from the store, a text or a picture, and brings back a form that was left for the store.
 * Opens the app form for it, or waits with that until somebody is signed in.
 */
export function startShareIntents(scope: Scope, push: (path: string) => unknown): Unsubscribe {
  let isStopped = false
  // Stays true while nobody is signed in, which is how the subscription knows that a form is still
  // owed. Several additions before one frame open a single form, because the first callback resets
  // it.
  let isFormWanted = false
  let waitingForSession: (() => void)[] = []

  function openForm(): void {
    if (signedInUser.get() === undefined) return
    // After the next frame: a form that is already open has taken the share by then.
    requestAnimationFrame(() => {
      // Checked again inside the frame, as the listener may have stopped or an earlier callback
      // may have opened the form since.
      if (isStopped || !isFormWanted) return
      isFormWanted = false
      const share = scope.get(pendingShareProvider)
      if (share === undefined || share.consumed) return
      push(share.capture?.appId === undefined ? '/apps/new' : appEditPath(share.capture.appId))
    })
  }

  function add(addition: Parameters<typeof updatePendingShare>[1]): void {
    updatePendingShare(scope, addition)
    isFormWanted = true
    openForm()
  }

  async function shareIcon(picture: Bytes, packageName: string | undefined): Promise<void> {
    // A new symbol for each picture. If another picture replaces this one during the upload, the
    // symbols differ and the late outcome is ignored.
    const iconUpload = Symbol('icon')
    // Added before any work on the picture, so the form can open at once and show that an icon is
    // coming.
    add({ iconUpload, packageName })
    try {
      const { icon, iconSource } = await iconOf(picture)
      // The icon is prepared first, and only the upload waits for a member. After the wait
      // isStopped is checked, so nothing is uploaded for a scope that has ended.
      if (signedInUser.get() === undefined) await new Promise<void>((go) => { waitingForSession.push(go) })
      if (isStopped) return
      const { url } = await uploadAppIcon(icon)
      finishIconUpload(scope, iconUpload, { iconUrl: url, iconSource })
    } catch (iconError) {
      logFailure('Upload icon chia sẻ', iconError)
      finishIconUpload(scope, iconUpload, { iconError })
    }
  }

  function handleSharePayload(payload: unknown): void {
    if (isStopped || !isObject(payload)) return
    const text = typeof payload.text === 'string' ? payload.text : ''
    const subject = typeof payload.subject === 'string' ? payload.subject : undefined
    // Anything but bytes becomes an empty picture, which counts as none below.
    const picture = payload.image instanceof Uint8Array ? new Uint8Array(payload.image) : new Uint8Array()
    console.debug(`share intent: subject=${subject} text=${text} image=${picture.length}`)
    const listing = parseSharedPlayListing(text, subject)
    // With a picture, just the package name is used from the text. An icon address in the same
    // text would compete with the picture.
    if (picture.length > 0) void shareIcon(picture, listing?.packageName)
    else if (listing) add({ ...listing })
  }

  async function restoreCapture(): Promise<void> {
    const capture = await loadPendingCapture()
    if (isStopped || capture === undefined) return
    console.debug(`pending capture: ${capture.packageName} (${capture.appId ?? 'new'})`)
    // Removed as soon as it is taken, so that the next start doesn't restore the same form again.
    void clearPendingCapture()
    add({ capture, packageName: capture.packageName })
  }

  const stopFollowing = signedInUser.subscribe((user) => {
    if (user === undefined) return
    if (isFormWanted) openForm()
    // The list is swapped before the calls, so each waiting upload is released once, even if
    // another begins to wait meanwhile.
    const waiting = waitingForSession
    waitingForSession = []
    for (const go of waiting) go()
  })
  const stopListening = phone.onSharedText(handleSharePayload)
  // The share that started the application comes first. A capture of the same app, or one joining
  // a picture without a package name, is then added to that share instead of being replaced by it.
  void takeSharedText().then(handleSharePayload).then(restoreCapture)
  return () => {
    isStopped = true
    stopFollowing()
    stopListening()
  }
}

const largestIcon = 2_097_152

async function iconOf(picture: Bytes): Promise<{ icon: Bytes; iconSource: 'user' | 'screenshot' }> {
  if (await isPhoneScreenshot(picture)) return { icon: await cropIconFromScreenshot(picture), iconSource: 'screenshot' }
  // A picture stays as it is when its format is recognised and it has at most 2 MiB; any other is
  // made into a square icon.
  const canStay = sniffImageMimeType(picture) !== undefined && picture.length <= largestIcon
  return { icon: canStay ? picture : await prepareSquareIcon(picture), iconSource: 'user' }
}

/** As long as a phone's screen, and as slender. */
async function isPhoneScreenshot(picture: Bytes): Promise<boolean> {
  const { width, height } = await measureImage(picture)
  const longer = Math.max(width, height)
  const ratio = longer / Math.min(width, height)
  // 1080 x 2400 gives 2.22 and is cut. A square icon of 1024 pixels gives 1 and is kept.
  return longer >= 1000 && ratio >= 1.7 && ratio <= 2.5
}
