/*
 * Saves the app form in a fixed order: wait for a running icon, drop values that belong to an
 * earlier link, save the app, then save its test account with the id that came back. The two saves
 * can fail separately: a failure of the first ends in the catch, while a failure of the second is
 * returned as a value, because the app exists by then. The form's state is read anew after each
 * wait, so changes made meanwhile are included.
 */
import { callProcedure } from '../../backend/client.ts'
import { callTwiceAtMost } from '../../backend/lostAnswer.ts'
import { refreshSections } from '../../backend/refresh.ts'
import { isGuestProvider } from '../../backend/session.ts'
import { trimToNull } from '../../core/formats.ts'
import { asObject } from '../../core/json.ts'
import { type AppListing, parseAppListing } from '../../records/appListing.ts'
import { appPagePath } from '../../records/appRules.ts'
import type { AppForm } from './appForm.ts'
import { upsertParameters, withoutAutomaticValues } from './appFormState.ts'

const upsertApp = async (parameters: ReturnType<typeof upsertParameters>): Promise<AppListing> =>
  parseAppListing(asObject(await callTwiceAtMost('upsert_app', parameters), 'upsert_app'))

const setAppTestAccount = (appId: string, username: string, password: string): Promise<unknown> =>
  callProcedure('set_app_test_account', { p_app: appId, p_username: trimToNull(username), p_password: trimToNull(password) })

/** Registers or changes the app. Whatever fails, the form keeps what was typed. */
export async function saveAppForm(form: AppForm): Promise<void> {
  // Nothing is awaited between this check and setting isSaving, so a second tap can't start a
  // second save. The guest check comes before the flag is set and so needs no reset.
  if (form.state.get().isSaving) return
  if (form.scope.get(isGuestProvider)) return form.screen.askToSignIn()
  form.change({ isSaving: true })
  try {
    await iconSettled(form)
    // Has to follow the wait for the icon: the link may have changed during it, which starts a new
    // lookup timer.
    dropWhatAnotherAppLeft(form)
    const saved = await upsertApp(upsertParameters(form.appId, form.state.get()))
    const accountError = await saveTestAccount(form, saved.id)
    // Runs before the check of isOpen, since the lists are out of date even when the form was
    // closed during the save.
    refreshSections(form.scope, ['today', 'profile', 'myApps', 'group'], saved.id)
    if (!form.isOpen) return
    // For an existing app the form stays open with the failure shown, and untouched keeps its
    // earlier value. A new app goes on instead, as it has been added already, and tellSaved
    // mentions the account.
    if (form.appId !== undefined && accountError !== undefined) return form.screen.tellFailure(accountError)
    form.untouched = form.state.get()
    tellSaved(form, accountError !== undefined)
    form.screen.leave(form.appId === undefined ? appPagePath(saved.id) : undefined)
  } catch (error) {
    form.screen.tellSaveFailure(error)
  } finally {
    form.change({ isSaving: false })
  }
}

function tellSaved({ appId, screen }: AppForm, isAccountMissing: boolean): void {
  if (appId !== undefined) screen.tell('Đã lưu', 'Saved')
  else if (isAccountMissing) {
    screen.tell(
      'Đã đăng app nhưng chưa lưu được tài khoản test. Bấm Sửa app để nhập lại nha.',
      'App added, but the test account wasn\'t saved. Tap Edit app to enter it again.', { error: true },
    )
  } else {
    screen.tell(
      'Đã đăng app. App đang tạm dừng — tải ảnh xác nhận Google Group để mở nhận tester.',
      'App added. It\'s paused — upload the Google Group screenshot to start accepting testers.',
    )
  }
}

/** An icon that is on its way belongs to the app. */
async function iconSettled({ state }: AppForm): Promise<void> {
  // Resolves as soon as iconWork is gone, whether an icon came or its upload failed. A failed icon
  // therefore doesn't hold up the save.
  if (state.get().iconWork === undefined) return
  await new Promise<void>((resolve) => {
    const stop = state.subscribe(({ iconWork }) => {
      if (iconWork !== undefined) return
      stop()
      resolve()
    })
  })
}

/** Saved in the moment between a new link and its lookup: the name and icon on the form are still the earlier app's. */
function dropWhatAnotherAppLeft(form: AppForm): void {
  // The timer is set only during the pause after a new link; lookUpStorePage clears the field when
  // it starts. A lookup that is already running is not handled here.
  if (form.lookupTimer === undefined) return
  clearTimeout(form.lookupTimer)
  form.lookupTimer = undefined
  form.change(withoutAutomaticValues(form.state.get()))
}

/** Gives the failure: the app itself is saved by now. */
async function saveTestAccount(form: AppForm, appId: string): Promise<unknown> {
  const state = form.state.get()
  const username = state.testUsername.trim()
  const password = state.testPassword.trim()
  if (username === state.savedTestUsername && password === state.savedTestPassword) return undefined
  try {
    await setAppTestAccount(appId, username, password)
    // Remembers the trimmed values, so that saving again with the same account makes no further
    // call.
    form.change({ savedTestUsername: username, savedTestPassword: password })
    return undefined
  } catch (error) {
    // The caller takes undefined for success, so a thrown value that is undefined or null is
    // replaced by an error.
    return error ?? new Error('set_app_test_account')
  }
}
