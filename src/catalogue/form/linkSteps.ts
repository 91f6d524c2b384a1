/*
 * Moves the store link through the clipboard in both directions. Pasted text is split into
 * package, title and icon where possible, and the link goes on to the store lookup; copying hands
 * the form's link to a browser.
 */
import { phone } from '#phone'
import { logFailure } from '../../core/backendErrors.ts'
import { playDetailsUrl, requestOpenChrome } from '../../platform/device.ts'
import type { AppForm } from './appForm.ts'
import { parseSharedPlayListing } from './playListing.ts'
import { onStoreLinkChanged } from './storeLookup.ts'

/** What was copied in the store may hold more than the link. */
export async function pasteStoreLink(form: AppForm): Promise<void> {
  let copied: string
  try {
    copied = (await phone.copiedText()).trim()
  } catch (error) {
    logFailure('copiedText', error)
    form.screen.tell(
      'Không đọc được clipboard. Bấm giữ ô link rồi chọn Dán.', 'Could not read the clipboard. Long-press the link field and choose Paste.',
      { error: true },
    )
    return
  }
  if (copied === '') return form.screen.tell('Clipboard trống', 'Clipboard is empty', { error: true })
  const { packageName, title, iconUrl } = parseSharedPlayListing(copied) ?? {}
  // Not recorded as automaticName, so a later lookup doesn't replace this name.
  if (title !== undefined && form.state.get().name.trim() === '') form.change({ name: title })
  if (iconUrl !== undefined) form.change({ iconLink: iconUrl })
  // An icon without a package ends here; going on would put the copied text in place of the store
  // link.
  if (iconUrl !== undefined && packageName === undefined) return
  // Text without a recognised package is passed on whole, so that appFormErrors can judge it as a
  // link.
  onStoreLinkChanged(form, packageName === undefined ? copied : playDetailsUrl(packageName))
}

/** The browser, where the owner is signed in as a tester, may show a page that the store hides from everybody else. */
export async function copyLinkAndOpenChrome(form: AppForm): Promise<void> {
  try {
    await phone.copyText(form.state.get().link.trim())
  } catch (error) {
    return form.screen.tellFailure(error)
  }
  // The link is already copied by now, so a refusal only changes the instructions.
  if (await requestOpenChrome()) {
    form.screen.tell(
      'Đã copy link. Trong Chrome: bấm thanh địa chỉ → chọn "Liên kết bạn đã sao chép".',
      'Link copied. In Chrome: tap the address bar → choose "Link you copied".',
    )
  } else {
    form.screen.tell(
      'Đã copy link. Mở trình duyệt, dán vào thanh địa chỉ.', 'Link copied. Open a browser and paste it into the address bar.',
    )
  }
}
