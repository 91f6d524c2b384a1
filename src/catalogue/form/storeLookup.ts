/*
 * Fills an app's name and icon from its store page or, failing that, from the copy installed on
 * this phone. A new link starts a short timer, the timer starts the lookup, and the lookup moves
 * lookupState from "loading" to its result. Answers may arrive late, so each search places a
 * question object on the form and checks after every wait that it is still there. The form also
 * holds the timer, which saveAppForm reads to see whether a lookup is still due.
 */
import { uploadAppIcon } from '../../backend/uploads.ts'
import { logFailure } from '../../core/backendErrors.ts'
import { isPackageId } from '../../core/storePage.ts'
import { lookupInstalledApp, playDetailsUrl } from '../../platform/device.ts'
import type { AppForm } from './appForm.ts'
import { applyLookupAutofill, packageInForm, withoutAutomaticValues } from './appFormState.ts'
import { extractPackageId, fetchPlayListing, type PlayListingMeta } from './playListing.ts'

const pauseInTyping = 600

/** Gives a test whether the answer still counts: no later question was asked, and the form still speaks of the app. */
function ask(form: AppForm, packageName: string): () => boolean {
  // A new object each time, compared by identity: asking again about the same package also makes
  // the earlier answer void.
  const question = { packageName }
  form.question = question
  return () => form.isOpen && form.question === question
}

function dropLookups(form: AppForm, packageName: string | undefined): void {
  clearTimeout(form.lookupTimer)
  form.lookupTimer = undefined
  // A question about the same package goes on, so editing other parts of the link doesn't
  // interrupt its lookup.
  if (form.question === undefined || form.question.packageName === packageName) return
  form.question = undefined
  // Nobody will finish the dropped lookup, so "loading" would stay forever. Results that are
  // already there are left alone.
  if (form.state.get().lookupState === 'loading') form.change({ lookupState: 'idle' })
}

/** The owner, or a share, gave the form another link. */
export function onStoreLinkChanged(form: AppForm, link: string): void {
  const packageName = extractPackageId(link)
  form.change({ link, ...(packageName !== undefined && { packageName }) })
  // Must come before the state is read: it may turn "loading" into "idle", and with the old value
  // the new link would get no lookup.
  dropLookups(form, packageName)
  const { lookedUpPackage, lookupState } = form.state.get()
  // "loading" at this point means that a search for this same package is running. A package the
  // store has already answered for isn't asked about again.
  if (packageName === undefined || packageName === lookedUpPackage || lookupState === 'loading') return
  form.lookupTimer = setTimeout(() => void lookUpStorePage(form, packageName), pauseInTyping)
}

/** The link follows a package name that is typed; that starts no lookup. */
export function onPackageChanged(form: AppForm, packageName: string): void {
  const typed = packageName.trim()
  // With a link to com.example.a, typing com.example.b gives a new link. An unfinished name such
  // as "com" leaves the link as it is.
  const isNewLink = isPackageId(typed) && extractPackageId(form.state.get().link) !== typed
  form.change({ packageName, ...(isNewLink && { link: playDetailsUrl(typed) }) })
  if (isNewLink) dropLookups(form, typed)
}

/**
 * Skips the pause and the check of lookedUpPackage, so it asks again even when the store has
 * answered before.
 */
export async function retryStoreLookup(form: AppForm): Promise<void> {
  const packageName = extractPackageId(form.state.get().link)
  if (packageName !== undefined) await lookUpStorePage(form, packageName)
}

/** Looks for the app's name and icon on its public store page, then on this phone. */
export async function lookUpStorePage(form: AppForm, packageName: string): Promise<void> {
  form.lookupTimer = undefined
  const isCurrent = ask(form, packageName)
  // Removes what an earlier lookup filled in, so that the name and icon of another app don't
  // remain if this one finds nothing.
  form.change({ ...withoutAutomaticValues(form.state.get()), lookedUpPackage: undefined, lookupState: 'loading' })
  let page: PlayListingMeta | undefined
  try {
    page = await fetchPlayListing(packageName)
  } catch (error) {
    // A failure is not the end: page stays undefined, which differs from the empty object for a
    // missing page, and the phone is still searched.
    logFailure('fetchPlayListing', error)
  }
  if (!isCurrent()) return
  // Set only when the store answered, with or without a page. After a failure, giving the same
  // link again starts a new lookup.
  if (page) form.change({ lookedUpPackage: packageName })
  if (page?.title !== undefined || page?.iconUrl !== undefined) {
    const found = applyLookupAutofill(form.state.get(), { name: page.title, iconLink: page.iconUrl })
    form.change({ ...found, lookupState: 'found' })
    return
  }
  const isFilled = await autofillFromInstalledApp(form, packageName, isCurrent)
  // An empty answer becomes "notPublic", no answer becomes "error". Both let autofillOnResume try
  // the phone again later.
  if (!isFilled && isCurrent()) form.change({ lookupState: page ? 'notPublic' : 'error' })
}

/** Gives false when this phone doesn't have the app. */
async function autofillFromInstalledApp(form: AppForm, packageName: string, isCurrent: () => boolean): Promise<boolean> {
  const installed = await lookupInstalledApp(packageName)
  // An outdated question gives false too, so callers check isCurrent themselves before they report
  // that the app isn't installed.
  if (!installed || !isCurrent()) return false
  // The name is shown before the icon is uploaded, so the state says for now that there is no
  // icon.
  form.change({ ...applyLookupAutofill(form.state.get(), { name: installed.label }), lookupState: 'foundLocalNoIcon' })
  const { iconLink, automaticIconLink } = form.state.get()
  // Uploads only when the icon is missing or was filled in automatically. One that the owner chose
  // stays, and the upload is spared.
  if (iconLink.trim() === '' || iconLink === automaticIconLink) {
    const icon = await uploadAppIcon(installed.icon).catch((error: unknown) => logFailure('Upload icon', error))
    if (!isCurrent()) return true
    // The state is read again because the owner may have changed the form during the upload.
    if (icon) form.change(applyLookupAutofill(form.state.get(), { iconLink: icon.url }))
  }
  // Any icon on the form counts here, also the owner's own. After a failed upload with an empty
  // field, the state stays "foundLocalNoIcon".
  if (form.state.get().iconLink.trim() !== '') form.change({ lookupState: 'foundLocal' })
  return true
}

/** An owner who has gone to install the app finds its name and icon filled in on return. */
export async function autofillOnResume(form: AppForm): Promise<void> {
  const state = form.state.get()
  const isMissing = state.name.trim() === '' || state.iconLink.trim() === ''
  const wasSearched = state.lookupState === 'notPublic' || state.lookupState === 'error'
  const packageName = packageInForm(state)
  // Leaves the form alone while it is saving or an icon is on its way, and when there was no
  // fruitless search or nothing is missing.
  if (state.isSaving || state.iconWork || !wasSearched || !isMissing || !isPackageId(packageName)) return
  await autofillFromInstalledApp(form, packageName, ask(form, packageName))
}

export async function fillFromInstalledApp(form: AppForm): Promise<void> {
  const packageName = requirePackage(form)
  if (packageName === undefined) return
  // Kept so that the earlier result can be put back when the app isn't installed.
  const { lookupState } = form.state.get()
  const isCurrent = ask(form, packageName)
  form.change({ lookupState: 'loading' })
  // Ends here when something was filled in, or when a later question has taken over and the state
  // is no longer this call's to change.
  if (await autofillFromInstalledApp(form, packageName, isCurrent) || !isCurrent()) return
  form.change({ lookupState })
  form.screen.tell(
    'Máy này chưa cài app đó. Cài xong quay lại màn này là app tự lấy tên + icon.',
    'This device doesn’t have that app installed. Install it, come back to this screen and the name + icon are filled in automatically.',
    { error: true },
  )
}

/** Of which app the form speaks; without one the owner is told what to enter. */
export function requirePackage(form: AppForm): string | undefined {
  const packageName = packageInForm(form.state.get())
  if (isPackageId(packageName)) return packageName
  form.screen.tell(
    'Dán link Play Store hoặc nhập package trước', 'Paste the Play Store link or enter the package first', { error: true },
  )
  return undefined
}
