import { phone } from '#phone'
import { signedInUser } from '../../backend/session.ts'
import type { AppForm } from './appForm.ts'
import { fieldsOfCapture, hasSameFields, pendingCaptureFromForm } from './appFormState.ts'
import { clearPendingCapture, dropFormDraft, keepFormDraft, loadFormDraft } from './pendingCapture.ts'
import { pendingShareProvider } from './pendingShare.ts'
import { applyPendingShare, onAppFormResumed } from './sharedInput.ts'
import { onStoreLinkChanged } from './storeLookup.ts'

/** From the form's first moment to its last: what reaches it from outside, and what is kept of it. */
export function startAppForm(form: AppForm): () => void {
  const { scope } = form
  let userId = signedInUser.get()?.userId
  function remember() {
    // A guest may have signed in on the way; after a sign-out the form still belongs to who was there.
    userId = signedInUser.get()?.userId ?? userId
    if (userId !== undefined) rememberForm(form, userId)
  }
  const takeShare = () => applyPendingShare(form, scope.get(pendingShareProvider))

  form.isOpen = true
  if (!takeShare() && userId !== undefined) void restoreDraft(form, userId)
  const stopShares = scope.store.sub(pendingShareProvider, takeShare)
  const stopForeground = phone.onForegroundChange((isForeground) => {
    if (isForeground) void onAppFormResumed(form)
    else remember()
  })
  return () => {
    stopShares()
    stopForeground()
    remember()
    form.isOpen = false
    clearTimeout(form.lookupTimer)
    if (form.captureTripStarted !== undefined) void clearPendingCapture()
  }
}

const isTouched = (form: AppForm): boolean => !hasSameFields(form.state.get(), form.untouched)

/** When the form closes, or the application goes to the background and may not come back. */
function rememberForm(form: AppForm, userId: string): void {
  if (isTouched(form)) void keepFormDraft(userId, pendingCaptureFromForm(form.appId, form.state.get()))
  else void dropFormDraft(userId, form.appId)
}

/** What was typed and not saved when this form was last left. */
async function restoreDraft(form: AppForm, userId: string): Promise<void> {
  const draft = await loadFormDraft(userId, form.appId)
  if (!draft || !form.isOpen || isTouched(form)) return
  form.change(fieldsOfCapture(draft))
  if (!isTouched(form)) return
  if (draft.name.trim() === '' || draft.iconUrl === '') {
    form.change({ lookedUpPackage: undefined })
    onStoreLinkChanged(form, form.state.get().link)
  }
  form.screen.tellRestored(() => {
    onStoreLinkChanged(form, '')
    form.change(form.untouched)
  })
}
